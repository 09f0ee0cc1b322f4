/*
 * Casts a rod and, on a bite, starts a fight. The catch is drawn before the pose begins, and the
 * wait is equally long whether or not something is hooked. A mod may replace the whole cast, or be
 * asked about the monster that was drawn.
 */
#include "world/field/Fishing.h"

#include "base/Random.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/RomText.h"
#include "world/OverworldController.h"
#include "world/field/FieldAnimation.h"
#include "world/fights/WildHook.h"

namespace kirvane {

bool Fishing::facesWater() const {
  if (const auto answer = world_.byMod<bool>("facingIsShoreOrWater"_n)) return *answer;
  return world_.map().isWaterCell(world_.player().facingCell());
}

Table Fishing::drawCatch(const std::string& rod) const {
  const Table luck = Table(FieldDefaults::field(world_.game().data(), "rods"_n)).table(rod);
  const Table here = luck.table("byMap"_n).table(world_.map().id());
  // A list for this map replaces the rod's general one; the two are not joined.
  const Table catches = here.absent() ? luck.table("catches"_n) : here;
  if (catches.length() == 0 || !world_.fights().canFight()) return {};
  // The draw runs from 0 to ODDS - 1, and one below the rate is a bite. A rod without a rate gets
  // ODDS, which no draw reaches, so it passes.
  if (gameRandom().below(Encounters::ODDS) >= luck.get("rate"_n).integer(Encounters::ODDS)) return {};
  return askModsAboutWild(world_.game().data(), catches.table(gameRandom().between(1, catches.length())),
                          world_.map().id(), "fishing");
}

void Fishing::cast(const std::string& rod) {
  constexpr int WAIT_FRAMES = 100, TUG_FRAMES = 30, BUBBLE_FRAMES = 60;
  if (world_.byMod("goFishing"_n, rod)) return;
  world_.play([this, rod](Sequence& then) {
    const Table data = then.game().data();
    then.say(romText(data, "_RodCastText", "{PLAYER} used\n%s!", {Data(data).itemName(rod)}));
    const Table hooked = drawCatch(rod);
    {
      // Lives until the end of this block, so the pose stays up through either text and is gone
      // before the fight starts.
      Showing pose(world_.face(), FieldAnimation::FISH);
      pose.play(then, WAIT_FRAMES);
      if (hooked.absent()) return then.say(romText(data, "_NoBiteText", "Nothing bites."));
      pose.play(then, TUG_FRAMES, FieldAnimation::BITE);
      then.await([&](const Function& done) { world_.showBubble(world_.player(), BUBBLE_FRAMES, done); });
      then.say(romText(data, "_BiteText", "Something tugs\nat the line!"));
    }
    world_.encounters().attack(hooked, true);
  });
}

}  // namespace kirvane
