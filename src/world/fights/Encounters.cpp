/*
 * Decides whether a wild monster attacks after a step, and runs battles with monsters that stand
 * on the map. check() goes from the map's habitats to the terrain under the player, then through
 * the roll and the repel test to attack(), and stops at the first that says no. attack() and
 * challenge() both hand Fights a builder, an origin to resume from, and the callback from
 * ending(), which settles the map once the battle is over.
 */
#include "world/fights/Encounters.h"

#include "base/Random.h"
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Flags.h"
#include "inventory/Bag.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"
#include "world/field/Park.h"
#include "world/fights/WildHook.h"

namespace kirvane {

namespace {

Table wildOne(const Value& species, const Value& level) {
  return Table::make({{"species"_n, species}, {"level"_n, level}});
}

// The battle carries this as its checkpoint origin. Fights::restoreBattleContinuation() later
// compares the map with the current one and chooses the ending by the kind.
Table wildOrigin(const OverworldController& world) {
  return Table::make({{"kind"_n, BattleOrigin::WILD}, {"map"_n, world.map().id()}});
}

Held<BattleState> wildBattle(Game& game, const Table& wild, bool hooked) {
  return BattleState::newWild(game, wild.get("species"_n).shown(), wild.get("level"_n).integer(1), hooked);
}

bool looksLikeGhosts(const OverworldController& world) {
  const Game& game = world.game();
  const Table haunted(FieldDefaults::field(game.data(), "ghostBattles"_n));
  return isListed(haunted.table("tilesets"_n), world.map().def().get("tileset"_n)) &&
         !Bag(game.save(), game.data()).has(haunted.get("unlessItem"_n).text());
}

}  // namespace

// A forest is indoors, but has its grass.
std::string Encounters::terrainUnderPlayer() const {
  // Surfing is settled first, so a surfing player gets "water" or nothing. On foot, a cell without
  // grass still counts as "grass" on an indoor map, except with the FOREST tileset. The empty
  // string means that nothing can attack here.
  const Map map = world_.map();
  const Entity player = world_.player();
  if (player.surfing()) return map.isWaterCell(player.cell()) ? "water" : "";
  if (map.isGrassCell(player.cell())) return "grass";
  return map.isOutside(world_.game().data()) || map.def().get("tileset"_n).is("FOREST") ? "" : "grass";
}

bool Encounters::check() {
  const Table habitats = world_.game().data().table("encounters"_n).table(world_.map().get("id"_n));
  if (habitats.absent() || !world_.fights().canFight()) return false;
  const std::string terrain = terrainUnderPlayer();
  if (terrain.empty()) return false;
  const Table wild = rollEncounter(habitats, terrain);
  return !wild.absent() && !isRepelled(wild) && attack(wild);
}

Table Encounters::rollEncounter(const Table& habitats, const std::string& terrain) const {
  if (const auto answer = world_.byMod<Table>("rollEncounter"_n, habitats, terrain)) return *answer;
  const Table habitat = habitats.table(terrain), slots = habitat.table("slots"_n);
  // With a rate of 25, a draw of 24 passes and one of 25 ends the roll. An empty slot list ends it
  // before anything is drawn.
  if (slots.length() == 0 || gameRandom().below(ODDS) >= habitat.get("rate"_n).integer()) return {};
  const Table buckets(FieldDefaults::constant(world_.game().data(), "encounterBuckets"_n));
  const int drawn = gameRandom().below(ODDS);
  // Buckets are rising upper bounds. With three slots and bounds of 50, 100 and 150, a draw of 99
  // stops at slot 2 and one of 100 at slot 3. A draw beyond the last bound stays on the last slot
  // that both lists have.
  int slot = 1;
  while (slot < std::min(buckets.length(), slots.length()) && drawn >= buckets.get(slot).integer()) slot++;
  return askModsAboutWild(world_.game().data(), slots.table(slot), world_.map().id(), terrain);
}

bool Encounters::isRepelled(const Table& wild) const {
  const Save save(world_.game().save());
  // The test is strict: behind a lead of level 20, a wild 19 stays away and a wild 20 attacks. The
  // lead is the party's first place, whether or not it can fight.
  return save.get("repelSteps"_n).number() > 0 && wild.get("level"_n).integer() < save.party().at(1).level();
}

bool Encounters::attack(const Table& wild, bool hooked) {
  // begin() runs this before it returns, so capturing by reference is enough, and it catches what
  // the build throws. A park visit is asked for before ghosts, so a battle is made one or the
  // other.
  const auto build = [&] {
    const Held<BattleState> battle = wildBattle(world_.game(), wild, hooked);
    if (const Table visit = Park::visit(world_); !visit.absent())
      battle->makeSafari(visit);
    else if (looksLikeGhosts(world_))
      battle->makeGhost();
    return battle;
  };
  return world_.fights().begin(build, wildOrigin(world_), ending({}, {}));
}

void Encounters::challenge(const Entity& npc, const std::string& line, const Function& onDone) {
  world_.play([=, this](Sequence& then) {
    then.say(line);
    const auto build = [&] {
      return wildBattle(then.game(), wildOne(npc.def().get("kirvane"_n), npc.def().get("level"_n)), false);
    };
    // When no battle starts, onDone is called here so that the caller can go on. Once one has
    // begun, that is left to ending().
    Fights& fights = world_.fights();
    if (!fights.canFight() ||
        !fights.begin(build, with(wildOrigin(world_), {{"npcId"_n, npc.id()}}), ending(npc, onDone)))
      callBack(onDone);
  });
}

Function Encounters::ending(const Entity& npc, const Function& onDone) {
  return world_.later([=, this](const Values& end) {
    // Without an npc, as after attack(), there is nothing to flag or hide.
    if (!npc.absent() && !end[0].is(BattleResult::LOSE)) {
      if (const Value event = world_.trainers().headerOf(npc).get("event"_n); event.truthy())
        Flags::set(world_.game().save(), event.text());
      world_.hideObject(world_.map().id(), npc.def().get("name"_n));
    }
    world_.afterBattle(end[0].text(), Table(end[1]));
    callBack(onDone);
    // The visit is looked up again rather than carried over from attack(), so that this sees what
    // the battle has left of it.
    if (!Park::isUsedUp(Park::visit(world_))) return;
    world_.play([this](Sequence& then) {
      then.say(Park::announcement(then.game().data()));
      Park::showOut(world_);
    });
  });
}

}  // namespace kirvane
