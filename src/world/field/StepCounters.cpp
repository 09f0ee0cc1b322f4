#include "world/field/StepCounters.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Lists.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/RomText.h"
#include "kirvane/BramblitFollower.h"
#include "save/Save.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

constexpr int POISON_FLASH_FRAMES = 12;

// {stepMaps, exit = {map, x, y}}: where steps are counted, and the counter at the gate.
Table safariPark(const Game& game) {
  return Data(game.data()).field().table("safari"_n);
}

}  // namespace

StepCounters::StepCounters(OverworldController& world) : world_(world) {
  BramblitFollower::countStep(world.game().save());
  countDayCare();
  countSafari();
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
  Table visit = world_.game().save().table("safari"_n);
  if (visit.absent() || !isListed(safariPark(world_.game()).table("stepMaps"_n), world_.map().id())) return;
  const double left = std::max(0.0, visit.get("steps"_n).number() - 1);
  visit.set("steps"_n, left);
  safariOver_ = left == 0 || visit.get("balls"_n).number() <= 0;
  if (safariOver_)
    notice(romText(world_.game().data(), "_ParkClosesText", "A whistle blows.\fYour time in the\npark is over!"));
}

void StepCounters::countPoison() {
  const Table data = world_.game().data();
  Save save(world_.game().save());
  const double steps = save.get("poisonSteps"_n).number() + 1;
  const bool due = steps >= constant("poisonStepInterval"_n);
  save.set("poisonSteps"_n, due ? 0 : steps);
  if (!due) return;
  bool hurt = false;
  for (Monster member : save.party()) {
    if (member.status() != "PSN" || member.isFainted()) continue;
    hurt = true;
    member.hp(std::max(0, member.hp() - std::max(0, constant("poisonDamage"_n))));
    if (!member.isFainted()) continue;
    member.cure();
    BramblitFollower::modifyHappiness(save, BramblitFollower::Reason::poisonFaint, member);
    notice(romText(data, "_WornOutByPoisonText", "%s\ncan't go on!", {member.displayName(data)}));
  }
  if (!hurt) return;
  Sound::play(data, "Poison_Step");
  world_.face().set("poisonFlash"_n, POISON_FLASH_FRAMES);
  blackedOut_ = !save.party().firstHealthy();
  if (blackedOut_) notice(romText(data, "_RanForHelpText", "{PLAYER} ran\nfor help!"));
}

void StepCounters::countRepel() {
  Table save = world_.game().save();
  const int left = save.get("repelSteps"_n).integer();
  if (left <= 0) return;
  save.set("repelSteps"_n, left - 1);
  if (left == 1) notice(romText(world_.game().data(), "_SprayFadedText", "The smell of the\nspray has faded."));
}

bool StepCounters::takePlayerAway() const {
  if (blackedOut_) world_.fights().blackOut();
  if (!safariOver_) return blackedOut_;
  world_.game().save().set("safari"_n, {});
  const Spot gate = Spot::of(safariPark(world_.game()).table("exit"_n));
  if (!gate.map.empty()) world_.startWarpTo(gate.map, {gate.x, gate.y}, Direction::down);
  return true;
}

}  // namespace kirvane
