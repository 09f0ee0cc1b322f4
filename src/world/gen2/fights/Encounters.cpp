/*
 * Decides whether a wild monster appears, which one, and with what item and DVs, and hands it on
 * as BattleOptions. A step goes from the terrain to its rate and a roll, then to `met`, which
 * tries the roamers before the ordinary slots. Rod, tree and rock make picks of their own and join
 * the same path at `foeOf`, which has `make` build the monster. Picks from grass, water and rods
 * go past the mods first; those from trees and rocks do not.
 */
#include "world/gen2/fights/Encounters.h"

#include "core/Game.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Glyphid.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/wild/Encounter.h"
#include "systems/gen2/wild/Roamers.h"
#include "systems/gen2/wild/Swarm.h"
#include "world/fights/WildHook.h"
#include "world/gen2/fights/Battles.h"

namespace kirvane::gen2 {

namespace {

Table recordOfPick(const WildPick& pick) {
  return Table::make({{"species"_n, pick.species}, {"level"_n, pick.level}});
}

// One in four holds something: mostly the first of its species' two items.
std::optional<std::string> itemHeldBy(const Species& species, bool always, const Dice& dice) {
  // A byte below 192 means no item, which leaves 64 of 256, or one in four. Of those holders 20 in
  // 256 get the second item, about 2% of all that are met.
  constexpr int EMPTY_HANDED = 192, RARER_ITEM = 20;  // of 256
  const Table items = species.table("items"_n);
  // With `always` neither byte is drawn, and the first item is the one taken.
  if (items.empty() || (!always && dice.byte() < EMPTY_HANDED)) return std::nullopt;
  const std::string item = items.get(!always && dice.byte() < RARER_ITEM ? 2 : 1).text();
  return item.empty() || item == "NO_ITEM" ? std::nullopt : std::optional(item);
}

}  // namespace

// Surfable ground is settled before the cave test, so water in a cave never counts as land. Cave
// floor is land everywhere but on ice and warps, which would have to pass as grass.
Encounters::Terrain Encounters::terrain() const {
  const Map map = world_.map();
  const int ground = map.cellCollision(world_.player().cell());
  if (!allowed_) return Terrain::none;
  if (Permissions::surfable(ground)) return world_.isSurfing() ? Terrain::water : Terrain::none;
  const bool caveFloor = map.def().isCave() && ground != collision("ICE") && !Permissions::isWarp(ground);
  return caveFloor || Permissions::isGrass(ground) ? Terrain::land : Terrain::none;
}

// Both `rate` and `pickOn` read these, so the odds and the slots come from the same tables. Rods,
// trees, rocks and `rareWildMon` go to the dataset directly.
Table Encounters::tables() const {
  return Swarm(world_.save()).tables(world_.data().encounters(), world_.map().id());
}

// A running contest changes the rate on land alone, since water has returned before the contest is
// asked. In the contest the time of day has no say.
int Encounters::rate(Terrain on) const {
  const Map map = world_.map();
  if (on == Terrain::none) return 0;
  if (on == Terrain::water) return Encounter(tables()).waterRate(map.id());
  if (!BugContest(world_.save()).isActive()) return Encounter(tables()).grassRate(map.id(), world_.timeOfDay());
  return map.cellCollision(world_.player().cell()) == collision("LONG_GRASS") ? BugContest::ENCOUNTER_RATE_SUPER_TALL
                                                                              : BugContest::ENCOUNTER_RATE_GRASS;
}

// Whatever is not water is picked as grass, even `none`, so the caller must have settled the
// terrain. Mods hear "grass" for caves too.
std::optional<WildPick> Encounters::pickOn(Terrain on) {
  const std::string map = world_.map().id();
  const Table data = world_.game().data();
  const auto pick = on == Terrain::water ? Encounter(tables()).waterSlot(map, dice)
                    : BugContest(world_.save()).isActive()
                        ? BugContest::chooseWild(data, dice)
                        : Encounter(tables()).grassSlot(map, world_.timeOfDay(), dice);
  return asModsHaveIt(pick, on == Terrain::water ? "water" : "grass");
}

// The answer replaces both species and level, so the repel test in `met` judges the level that the
// mods gave. Without a pick they are not asked.
std::optional<WildPick> Encounters::asModsHaveIt(const std::optional<WildPick>& pick, const char* terrain) const {
  if (!pick) return std::nullopt;
  const Table asked = askModsAboutWild(world_.game().data(), recordOfPick(*pick), world_.map().id(), terrain);
  return WildPick{asked.get("species"_n).text(), asked.get("level"_n).integer()};
}

// With a first healthy monster of level 20, a wild one of level 19 stays away and one of level 20
// still comes.
bool Encounters::isRepelled(int level) const {
  const Party party = world_.save().party();
  return world_.save().repelSteps() > 0 && level < party.at(Battle::firstHealthy(party).value_or(1)).level();
}

Encounters::Foe Encounters::met(Terrain on, bool repellable) {
  if (!canFight()) return std::nullopt;
  Roamers roamers(world_.save(), world_.game().data());
  if (const auto hit = roamers.checkEncounter(world_.map().id(), on == Terrain::water, dice)) {
    // A repelled roamer ends the encounter; no ordinary monster takes its place. This stands
    // before `beginBattle`, so that no battle is begun for a roamer that is not met.
    if (repellable && isRepelled(hit->level)) return std::nullopt;
    const Monster roamer = roamers.beginBattle(hit->index);
    return roamer.absent() ? Foe() : BattleOptions{.wild = roamer, .roaming = hit->index};
  }
  const auto pick = pickOn(on);
  return pick && repellable && isRepelled(pick->level) ? std::nullopt : foeOf(pick);
}

// Asks `canFight` again because rods, trees and rocks do not come through `met`.
Encounters::Foe Encounters::foeOf(const std::optional<WildPick>& pick, const Value& battleType) const {
  if (!pick || !canFight()) return std::nullopt;
  // While no letter is unlocked, a pick of this species counts as meeting nobody.
  if (pick->species == Glyphid::SPECIES && !Glyphid::anyUnlocked(world_.save().engineFlags())) return std::nullopt;
  const Monster wild = make(*pick);
  return wild.absent() ? Foe() : BattleOptions{.wild = wild, .battleType = battleType};
}

Monster Encounters::make(const WildPick& pick, int battleType) const {
  constexpr int SHINY_BYTES[] = {0xEA, 0xAA};
  const Table data = world_.game().data(), letters = world_.save().engineFlags();
  MonOptions options{.item = itemHeldBy(Species::of(data, pick.species), battleType == BATTLETYPE_FORCEITEM, dice)};
  // The forced shiny comes first, so its fixed DVs win over those that the unlocked letters would
  // give.
  if (battleType == Battle::BATTLETYPE_FORCESHINY)
    options.dvs = Mon::dvsOfBytes(SHINY_BYTES[0], SHINY_BYTES[1]);
  else if (pick.species == Glyphid::SPECIES && Glyphid::anyUnlocked(letters))
    options.dvs = Glyphid::wildDVs(letters, Mon::randomDVs);
  return Mon::make(data, pick.species, pick.level, options);
}

bool Encounters::onStep() {
  // Calm steps are used up on any ground and roll no dice. After `calmDown` four steps pass this
  // way, and the fifth can roll again.
  if (calm_ > 0) return calm_--, false;
  const Terrain on = terrain();
  return Encounter::triggers(rate(on), dice) && world_.battles().meet(met(on, true));
}

// The rate serves only as a test that something lives here. Calm steps are neither asked about nor
// used up.
Encounters::Foe Encounters::lured() {
  const Terrain on = terrain();
  return rate(on) > 0 ? met(on, false) : std::nullopt;
}

Encounters::Foe Encounters::hooked(const std::string& rod) {
  const MapDef map = world_.map().def();
  const Table all = world_.data().encounters();
  const Encounter waters(all);
  const int swarm = Swarm(world_.save()).fishing();
  const std::string group = waters.fishGroupFor(map.fishGroup().text("FISHGROUP_POND"), swarm);
  // The bite is rolled first, with the chance of the group that the map and the swarm lead to;
  // only then is a slot drawn for the rod.
  if (!Encounter::triggers(all.table("fishGroups"_n).table(Value(group)).get("chance"_n).integer(), dice))
    return std::nullopt;
  return foeOf(asModsHaveIt(waters.fishSlot(map, rod, swarm, world_.timeOfDay(), dice), "fishing"), "fish");
}

Encounters::Foe Encounters::inTree(Cell tree) {
  return foeOf(Encounter(world_.data().encounters()).treeSlot(world_.map().id(), tree.x, tree.y, dice),
               BATTLETYPE_TREE);
}

// Rocks have the sets of trees, of which only the common list counts.
std::optional<WildPick> Encounters::pickUnderRock() {
  constexpr int INHABITED = 4;  // of 10
  constexpr Cell COMMON_TREE{1, 0};
  const Table all = world_.data().encounters();
  // Of the rolls 0 to 9, 0 to 3 go on to a monster and 4 to 9 find nothing.
  if (dice.below(10) >= INHABITED) return std::nullopt;
  // `treeSlot` looks under "trees", so the rocks' table is passed under that name. The fixed cell
  // makes each rock alike, wherever it lies.
  const Encounter rocks(Table::make({{"trees"_n, all.get("rocks"_n)}, {"treeSets"_n, all.get("treeSets"_n)}}));
  return rocks.treeSlot(world_.map().id(), COMMON_TREE.x, COMMON_TREE.y, dice);
}

Encounters::Foe Encounters::underRock() {
  return foeOf(pickUnderRock());
}

Table Encounters::rollWild() {
  // Emptying `prepared_` here gives a rock's monster out once only. With none prepared the pick is
  // rolled at once, without asking the rate or `allowed_`.
  auto pick = std::exchange(prepared_, std::nullopt);
  if (!pick) pick = pickOn(world_.isSurfing() ? Terrain::water : Terrain::land);
  return pick ? recordOfPick(*pick) : Table();
}

std::optional<std::string> Encounters::rareWildMon() const {
  constexpr int COMMON_SLOTS = 4, RARE_SLOTS = 3;
  const Table byTime = world_.data().encounters().table("grass"_n).table(Value(world_.map().id())).table("slots"_n);
  Table slots = byTime.table(Value(daytimeWord(Clock::daytime(world_.save()))));
  if (slots.absent()) slots = byTime.table("DAY"_n);
  if (slots.absent()) return std::nullopt;
  // Draws slot 5, 6 or 7. If its species also stands in slots 1 to 4 the answer is nothing,
  // without a second draw.
  const Value rare = slots.table(COMMON_SLOTS + dice.oneTo(RARE_SLOTS)).get("species"_n);
  for (int slot = 1; slot <= COMMON_SLOTS; slot++)
    if (slots.table(slot).get("species"_n).is(rare)) return std::nullopt;
  return rare.absent() ? std::nullopt : std::optional(rare.text());
}

}  // namespace kirvane::gen2
