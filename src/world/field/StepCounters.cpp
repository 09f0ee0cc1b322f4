/*
 * Counts one step for everything that depends on steps, all within the constructor. The counters
 * change the save at once, but what they have to say gathers in `notices_`, and a blackout or the
 * end of a park visit is only noted. The caller shows the notices and then calls `takePlayerAway`,
 * which acts on those two flags.
 */
#include "world/field/StepCounters.h"

#include <algorithm>

#include "audio/Sound.h"
#include "core/FieldDefaults.h"
#include "core/RomText.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Save.h"
#include "kirvane/rules/Status.h"
#include "world/OverworldController.h"
#include "world/field/Park.h"

namespace kirvane {

namespace {

constexpr int POISON_FLASH_FRAMES = 12;

}  // namespace

StepCounters::StepCounters(OverworldController& world) : world_(world) {
  BramblitFollower::countStep(world.game().save());
  countDayCare();
  countSafari();
  // The step that ends a park visit counts for neither poison nor repel, and one that ends in a
  // blackout doesn't use up repel. So at most one of the two flags is ever set.
  if (!safariOver_) countPoison();
  if (!safariOver_ && !blackedOut_) countRepel();
}

int StepCounters::constant(const Name& key) const {
  return FieldDefaults::world(world_.game().data(), key).integer();
}

void StepCounters::countDayCare() {
  Table dayCare = world_.game().save().table("daycare"_n);
  if (dayCare.get("mon"_n).truthy())
    dayCare.set("steps"_n, dayCare.get("steps"_n).number() + constant("daycareExpPerStep"_n));
}

void StepCounters::countSafari() {
  Table visit = Park::visit(world_);
  if (visit.absent()) return;
  visit.set("steps"_n, std::max(0.0, visit.get("steps"_n).number() - 1));
  safariOver_ = Park::isUsedUp(visit);
  if (safariOver_) notice(Park::announcement(world_.game().data()));
}

void StepCounters::countPoison() {
  const Table data = world_.game().data();
  Save save(world_.game().save());
  const double steps = save.get("poisonSteps"_n).number() + 1;
  const bool due = steps >= constant("poisonStepInterval"_n);
  // With an interval of 4, three steps store 1, 2 and 3, and the fourth stores 0 and does the
  // damage.
  save.set("poisonSteps"_n, due ? 0 : steps);
  if (!due) return;
  bool hurt = false;
  for (Monster member : save.party()) {
    if (member.status() != Status::POISON || member.isFainted()) continue;
    hurt = true;
    // The inner `max` keeps a negative setting from healing, the outer one stops at zero: 1 HP
    // less 5 gives 0.
    member.hp(std::max(0, member.hp() - std::max(0, constant("poisonDamage"_n))));
    if (!member.isFainted()) continue;
    member.cure();
    BramblitFollower::modifyHappiness(save, BramblitFollower::Reason::poisonFaint, member);
    notice(romText(data, "_WornOutByPoisonText", "%s\ncan't go on!", {member.displayName(data)}));
  }
  if (!hurt) return;
  Sound::play(data, "Poison_Step");
  world_.face().set("poisonFlash"_n, POISON_FLASH_FRAMES);
  // Reached only when poison has just hurt someone, so a blackout always follows from this step's
  // damage.
  blackedOut_ = !save.party().firstHealthy();
  if (blackedOut_) notice(romText(data, "_RanForHelpText", "{PLAYER} ran\nfor help!"));
}

void StepCounters::countRepel() {
  Table save = world_.game().save();
  const int left = save.get("repelSteps"_n).integer();
  if (left <= 0) return;
  save.set("repelSteps"_n, left - 1);
  // The last step stores 0 and says so; later steps return above, so the notice comes once.
  if (left == 1) notice(romText(world_.game().data(), "_SprayFadedText", "The smell of the\nspray has faded."));
}

bool StepCounters::takePlayerAway() const {
  if (blackedOut_) world_.fights().blackOut();
  if (safariOver_) Park::showOut(world_);
  return blackedOut_ || safariOver_;
}

}  // namespace kirvane
