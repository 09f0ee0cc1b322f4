/*
 * Does what a finished step brings: it counts the step for repel, eggs, happiness and poison, and
 * then begins at most one event. Counting only sets flags and gathers the fainted; startWaiting
 * goes through them in a fixed order, clears each flag as it tests it and returns at the first
 * thing that begins. What it has not reached stays due for a later call, so one step may lead to
 * several events in turn. While the world is busy at the end of a step, they all wait.
 */
#include "world/gen2/Steps.h"

#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Breeding.h"
#include "world/gen2/Calls.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/StoneTable.h"
#include "world/gen2/Trainers.h"
#include "world/gen2/Warps.h"
#include "world/gen2/fights/Battles.h"
#include "world/gen2/fights/Encounters.h"

namespace kirvane::gen2 {

void Steps::finish() {
  world_.calls().askForSpecialCall();
  count();
  arrived_ = sightDue_ = true;
  if (Runtime::wants("world.stepped"_n)) {
    const Cell cell = world_.player().cell();
    Runtime::emit("world.stepped"_n, Table::make({{"mapId"_n, world_.map().id()}, {"x"_n, cell.x}, {"y"_n, cell.y}}));
  }
  world_.calls().askForRandomCall();
  if (!world_.isBusy()) startWaiting();
}

void Steps::count() {
  Save save = world_.save();
  // With 1 step left the save goes to 0 and the message falls due. At 0 the counter is left alone,
  // so the message is not repeated.
  if (const int left = save.repelSteps(); left > 0) {
    save.repelSteps(left - 1);
    repelEnded_ = left == 1;
  }
  // The `|=` keeps a hatching that is still due from an earlier step, and it doesn't
  // short-circuit, so the eggs are counted at every step.
  hatchDue_ |= Breeding::step(world_.game().data(), save);
  Happiness::step(save);
  // With an interval of 4, the counts 4, 8 and 12 go on to the poison, while 5, 6 and 7 return
  // here.
  if (save.stepCount() % POISON_STEP_INTERVAL != 0) return;
  const auto fainted = poisonStep(save.party());
  // An empty list is not the same as none: somebody was hurt but nobody fainted, and the sound
  // still plays.
  if (!fainted) return;
  world_.routines().run("PlayPoisonSFX");
  // Added to the end, as those of an earlier step may still wait to be told of.
  fainted_.insert(fainted_.end(), fainted->begin(), fainted->end());
}

std::optional<std::vector<Monster>> Steps::poisonStep(const Party& party) {
  std::optional<std::vector<Monster>> fainted;
  for (Monster monster : party) {
    // The fainted are passed over, so no HP is taken from them again. Both kinds of poison cost
    // the same single point.
    if (monster.isFainted() || (monster.status() != "poison" && monster.status() != "toxic")) continue;
    if (!fainted) fainted.emplace();
    monster.hp(monster.hp() - 1);
    // From 2 HP to 1 nothing more happens. From 1 to 0 the monster has fainted: it is cured, its
    // happiness changes and it joins the list.
    if (!monster.isFainted()) continue;
    monster.cure();
    Happiness::change(monster, Happiness::POISONFAINT);
    fainted->push_back(monster);
  }
  return fainted;
}

bool Steps::anyWaiting() const {
  return arrived_ || repelEnded_ || hatchDue_ || !fainted_.empty() || world_.calls().anyWaiting() ||
         world_.entry().sceneDue() || world_.scripts().anyQueued() || world_.battles().anyWaiting();
}

// Poison comes first, as nobody may be left to fight whatever else this step leads to.
bool Steps::startWaiting() {
  if (tellOfPoison() || world_.battles().startWaiting() || world_.warps().takeArmed() || world_.entry().startScene() ||
      world_.scripts().startQueued() || world_.stoneTable().poll())
    return true;
  // The flag is spent here, but its old value is kept for the wild encounter at the end. If a
  // trainer, the repel message or a hatching begins in between, this step brings no encounter.
  const bool arrived = std::exchange(arrived_, false);
  if (arrived) {
    const int ground = world_.map().cellCollision(world_.player().cell());
    if (Permissions::isEntrance(ground) && world_.warps().takeUnderfoot()) return true;
    if (startCoordEvent()) return true;
  }
  // Not tied to an arrival: lookAround also makes this due when the player has stood still.
  if (std::exchange(sightDue_, false) && world_.trainers().checkTrainerBattle()) return true;
  if (std::exchange(repelEnded_, false)) {
    world_.play([](Sequence& then) { then.say(Strings::get("REPEL's effect\nwore off.")); });
    return true;
  }
  if (std::exchange(hatchDue_, false)) {
    hatchEggs();
    return true;
  }
  return world_.calls().startWaiting() || (arrived && world_.encounters().onStep());
}

bool Steps::tellOfPoison() {
  if (fainted_.empty()) return false;
  // The list moves into the scene, which leaves the member empty, so nobody is told of twice and
  // later steps can gather anew.
  world_.play([this, fainted = std::exchange(fainted_, {})](Sequence& then) {
    world_.waitUntil(then, [this] { return !world_.effects().poisonFlashing(); });
    for (const Monster& monster : fainted) then.say(Strings::get("%s\nfainted!", Mon::displayName(monster)));
    // Checked only after every name has been told, so the player reads who fainted before being
    // taken away.
    if (world_.save().party().healthyCount() == 0) world_.warps().whiteout(then);
  });
  return true;
}

bool Steps::startCoordEvent() {
  const Map map = world_.map();
  const Cell cell = world_.player().cell();
  // Several events may share a cell. The first whose scene fits and whose script starts ends the
  // search; one that is refused lets the next be tried.
  for (const CoordEvent& event : map.def().coordEvents()) {
    if (event.cell() != cell) continue;
    const bool inScene = event.sceneId() == CoordEvent::ANY_SCENE || event.sceneId() == world_.entry().scene(map.id());
    if (inScene && world_.scripts().start(event.script())) return true;
  }
  return false;
}

void Steps::hatchEggs() {
  world_.play([this](Sequence& then) {
    // The slots are read when the scene runs, and once for the whole loop, so the eggs hatch one
    // after another in a single scene.
    for (const int index : Breeding::readyToHatch(world_.save())) hatch(then, index);
  });
}

void Steps::hatch(Sequence& then, int index) {
  then.say(Strings::get("Huh?"));
  const Save save = world_.save();
  const auto hatched = Breeding::hatch(world_.game().data(), save, index, std::nullopt, world_.catchSite());
  // "Huh?" has been shown by now, but without a hatched monster there is no animation, event or
  // change of music.
  if (!hatched) return;
  if (const auto flag = world_.engineFlags().names().event("EVENT_STORY_EGG_HATCHED"); flag && hatched->ofStorySpecies)
    world_.events().set(*flag);
  world_.visit(then, "Gen2EggHatchAnim", Table::make({{"mon"_n, hatched->mon}}), {"onDone"_n});
  if (Runtime::wants("egg.hatched"_n))
    Runtime::emit("egg.hatched"_n, Table::make({{"mon"_n, hatched->mon},
                                                {"egg"_n, hatched->egg},
                                                {"slot"_n, index},
                                                {"species"_n, hatched->mon.species()},
                                                {"nickname"_n, orAbsent(hatched->mon.nickname())}}));
  world_.playMapMusic();
}

}  // namespace kirvane::gen2
