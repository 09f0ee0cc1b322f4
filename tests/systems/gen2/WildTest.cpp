/*
 * Checks what is met in grass, on water, by rod and in trees, and the roamers, swarms and nests
 * around it, on a few made-up maps. Encounter only reads tables; a swarm hands out others of the
 * same shape, from which a new Encounter is built. Roamers and swarms keep their state in the
 * save, and nests look for roamers there. Roamers have to be started with init() before they can
 * move or be met. In the scripted rolls, an empty comment parts one roamer's rolls from the next
 * one's.
 */
#include "support/Overheard.h"
#include "support/Rolls.h"
#include "support/TestGame.h"
#include "systems/gen2/Daily.h"
#include "systems/gen2/wild/Encounter.h"
#include "systems/gen2/wild/Nests.h"
#include "systems/gen2/wild/Roamers.h"
#include "systems/gen2/wild/Shyness.h"
#include "systems/gen2/wild/Swarm.h"

namespace kirvane::gen2 {
namespace {

using enum Daytime;
using testing::ElementsAre;

// A slot's level is its own number, so a pick tells which slot it came from. The gaps are meant to
// be met: HEATH has rows for the day only and just two slots, PALMS has no set of trees, and
// timeGroup 9 does not exist.
constexpr auto WILD_DATA = R"((function()
  local function slots(species, count)
    local list = {}
    for slot = 1, count do list[slot] = { species = species, level = slot } end
    return list
  end
  return {
    kirvane = { BOLT = { name = 'BOLT', baseStats = { hp = 90 } }, BULK = { name = 'BULK', baseStats = { hp = 255 } } },
    gen2Maps = { MOOR = { landmark = 3 }, HEATH = { landmark = 3 }, COVE = { landmark = 0x2e }, SHIP = { landmark = 0x5e },
                 A = { landmark = 0x2d }, B = { landmark = 1 } },
    gen2Encounters = {
      grass = { MOOR = { rates = { MORN = 10, DAY = 20, NITE = 30 },
                         slots = { MORN = slots('LARK', 7), DAY = slots('HARE', 7), NITE = slots('OWL', 7) } },
                HEATH = { rates = { DAY = 5 }, slots = { DAY = slots('OWL', 2) } } },
      water = { MOOR = { rate = 7, slots = slots('EEL', 3) }, COVE = { rate = 9, slots = slots('OWL', 3) },
                SHIP = { slots = slots('OWL', 3) } },
      swarmGrass = { MOOR = { rates = { DAY = 99 }, slots = { DAY = slots('GNAT', 7) } } },
      swarmWater = { COVE = { rate = 98, slots = slots('JELLY', 3) } },
      fishGroups = {
        FISHGROUP_POND = { old = { { chance = 10, species = 'CARP', level = 5 },
                                   { chance = 20, species = 0, timeGroup = 0, day = { species = 'PIKE', level = 6 } },
                                   { chance = 255, species = 0, timeGroup = 9 } } },
        FISHGROUP_RIVER = { good = { { chance = 255, species = 'TROUT', level = 9 } } },
        FISHGROUP_RIVER_SWARM = { good = { { chance = 255, species = 'SALMON', level = 9 } } } },
      timeFishGroups = { [0] = { day = { species = 'UNSEEN', level = 1 }, nite = { species = 'CATFISH', level = 7 } } },
      trees = { MOOR = 'PINES', COVE = 'PALMS' },
      treeSets = { PINES = { common = { { chance = 50, species = 'WREN', level = 8 }, { chance = 20 },
                                        { chance = 20, species = 'TIT', level = 9 } },
                             rare = { { chance = 100, species = 'MARTEN', level = 10 } } } },
      roamMaps = { { map = 'A', to = { 'B', 'C' } }, { map = 'B', to = { 'A' } }, { map = 'C', to = { 'A', 'B' } } },
      roamMons = { { species = 'BOLT', map = 'A' }, { species = 'BULK', level = 100, map = 'B' } } } }
end)())";

class Wild : public testing::Test {
 protected:
  // The maps in the order of the slots, run together, with a dash for a roamer that is gone.
  std::string roamersAt() const {
    std::string maps;
    for (const Roamers::Slot& slot : roamers.list()) maps += slot.active() ? slot.map() : "-";
    return maps;
  }

  TestGame game;
  // tables is taken out of data, and encounter and roamers are built from the two, so the order of
  // these members matters.
  Table data = literal(WILD_DATA), tables = data.table("gen2Encounters"_n);
  Save save{Table::make()};
  Encounter encounter{tables};
  Roamers roamers{save, data};
  Swarm swarm{save};
};

TEST_F(Wild, GrassGoesByTheTimeOfDay) {
  // Darkness uses the night's rows, and HEATH falls back on its day rows at any hour. The first
  // slot takes rolls 0 to 29, so 30 is the second.
  for (const auto& [daytime, rate, species] :
       {std::tuple{morning, 10, "LARK"}, {day, 20, "HARE"}, {night, 30, "OWL"}, {dark, 30, "OWL"}}) {
    EXPECT_EQ(encounter.grassRate("MOOR", daytime), rate);
    EXPECT_EQ(encounter.grassSlot("MOOR", daytime, Rolls{0}), (WildPick{species, 1, 1}));
    EXPECT_EQ(encounter.grassRate("HEATH", daytime), 5);
    EXPECT_EQ(encounter.grassSlot("HEATH", daytime, Rolls{30}), (WildPick{"OWL", 2, 2}));
  }
  // Roll 60 belongs to the third slot, which HEATH does not have.
  EXPECT_FALSE(encounter.grassSlot("HEATH", day, Rolls{60}));
  EXPECT_FALSE(encounter.grassSlot("COVE", day, Rolls{}) || encounter.waterSlot("HEATH", Rolls{}));
  EXPECT_FALSE(Encounter::triggers(encounter.grassRate("COVE", day), Rolls{}));
  // The roll has to be below the rate, so not even 255 is certain.
  EXPECT_TRUE(Encounter::triggers(7, Rolls{6}) && !Encounter::triggers(255, Rolls{255}));
}

TEST_F(Wild, EachSlotHasItsShareOfAHundred) {
  std::array<int, 7> grass{}, water{};
  for (int roll = 0; roll < 100; roll++) {
    // at() throws on a slot outside the seven, where [] would write past the end.
    grass.at(encounter.grassSlot("MOOR", day, Rolls{roll})->slot - 1)++;
    water.at(encounter.waterSlot("MOOR", Rolls{roll})->slot - 1)++;
  }
  EXPECT_THAT(grass, ElementsAre(30, 30, 20, 10, 5, 4, 1));
  EXPECT_THAT(water, ElementsAre(60, 30, 10, 0, 0, 0, 0));
}

TEST_F(Wild, ARodHooksTheFirstRowAboveItsRoll) {
  // Chances here are limits, not shares: 9 is below 10, and 10 to 19 fall to the second row. That
  // row's own day species comes before the shared group's, and night or dark takes the shared one.
  // A map without a group fishes in the pond, and a miss is turned into an empty name.
  for (const auto& [roll, daytime, species] :
       {std::tuple{9, night, "CARP"}, {10, morning, "PIKE"}, {19, dark, "CATFISH"}, {20, day, ""}, {255, day, ""}})
    EXPECT_EQ(encounter.fishSlot({}, "OLD_ROD", 0, daytime, Rolls{roll}).value_or(WildPick{"", 0}).species, species);
  EXPECT_FALSE(encounter.fishSlot({}, "SUPER_ROD", 0, day, Rolls{}));

  const Table river = literal("{ fishGroup = 'FISHGROUP_RIVER' }");
  // The river's swarm group is used only while the first swarm is running. The second leaves the
  // river as it was.
  for (const auto& [running, species] :
       {std::pair{FISHSWARM_NONE, "TROUT"}, {FISHSWARM_FIRST, "SALMON"}, {FISHSWARM_SECOND, "TROUT"}})
    EXPECT_EQ(encounter.fishSlot(river, "good", running, day, Rolls{0})->species, species);
  EXPECT_EQ(encounter.fishGroupFor("FISHGROUP_LAKE", FISHSWARM_SECOND), "FISHGROUP_LAKE") << "it has no swarm here";
}

TEST_F(Wild, ATreeIsRareOrCommonByWhereItStands) {
  // The roll stays at 49, which is WREN among the common and MARTEN among the rare, so the species
  // shows which list the coordinates chose.
  for (const auto& [x, y, rare] : {std::tuple{0, 0, true},
                                   {2, 0, true},
                                   {0, 10, true},
                                   {1, 5, true},
                                   {-2, 0, true},
                                   {1, 0, false},
                                   {1, 1, false},
                                   {-1, 0, false}})
    EXPECT_EQ(encounter.treeSlot("MOOR", x, y, Rolls{49})->species, rare ? "MARTEN" : "WREN") << x << "," << y;
  // Chances here are shares and add up to 50, 70 and 90, so 89 is still TIT. Roll 50 hits the row
  // without a species and 90 is past them all; both give nothing.
  EXPECT_EQ(encounter.treeSlot("MOOR", 1, 0, Rolls{89}), (WildPick{"TIT", 9}));
  EXPECT_FALSE(encounter.treeSlot("MOOR", 1, 0, Rolls{50}) || encounter.treeSlot("MOOR", 1, 0, Rolls{90}));
  EXPECT_FALSE(encounter.treeSlot("COVE", 1, 0, Rolls{}) || encounter.treeSlot("HEATH", 1, 0, Rolls{}));
}

TEST_F(Wild, NothingRoamsOrIsDrawnUntilTheStoryLetsThemLoose) {
  EXPECT_FALSE(roamers.update("A", Rolls{}) || roamers.jumpAll("A", Rolls{}) || roamers.afterWildBattle("A", Rolls{}) ||
               roamers.checkEncounter("A", false, Rolls{}) || roamers.endBattle(1, "win", 0, "A"));
  // Not even the player's trail is written before the roamers are loose.
  EXPECT_TRUE(save.empty());
  EXPECT_EQ(spelled(roamers.init()), spelled(literal("{ { species = 'BOLT', level = 40, map = 'A', hp = 0 },"
                                                     "  { species = 'BULK', level = 100, map = 'B', hp = 0 } }")));
  EXPECT_TRUE(roamers.endBattle(1, "caught", 9, "A", Rolls{}));
  // A second init() does not bring back the one that was caught; only init(true) starts them all
  // afresh.
  roamers.init();
  EXPECT_EQ(roamersAt(), "-B");
  roamers.init(true);
  EXPECT_EQ(roamersAt(), "AB");

  // With no data the built-in roamers and maps are used: three of them, ending on PASTURE_WAY,
  // CROSS_WAY and SALT_WAY.
  Roamers withoutCache(save, {});
  withoutCache.init(true);
  withoutCache.update("X", Rolls{3, 4, 1});
  EXPECT_EQ(roamersAt(), "PASTURE_WAYCROSS_WAYSALT_WAY");
}

TEST_F(Wild, RoamersNeverWalkToWhereThePlayerWasTwoMovesAgo) {
  roamers.init();
  const Overheard moved(*game.events, "roamer.moved");
  // The last two bits choose the way out. From A there are two, so 2 is refused, and 33 gives way
  // 1, to C. From B, 4 gives way 0, to A.
  roamers.update("B", Rolls{2, 33, /**/ 4});
  EXPECT_EQ(roamersAt(), "CA");
  // 64 is a multiple of 32 and means a jump to a map on the list. Map 2 is C, where the player is,
  // so it is refused, and 0 is A again.
  roamers.update("C", Rolls{1, /**/ 64, 2, 0});
  EXPECT_EQ(roamersAt(), "BA") << "the second jumps, not onto the player, and lands where it was";
  // The player went from B to C to A. BULK's roll of 4 would take it to B, two moves ago, so the
  // next roll sends it to C.
  roamers.update("A", Rolls{4, /**/ 4, 1});
  EXPECT_EQ(roamersAt(), "AC");
  // Three updates of two roamers make six moves, less the jump that ended where it began.
  EXPECT_EQ(moved.payloads().size(), 5u);
  roamers.jumpAll("B", Rolls{1, 0, /**/ 0});
  EXPECT_EQ(moved.payloads().back(),
            spelled(literal("{ index = 2, species = 'BULK', from = 'C', to = 'A', reason = 'jump',"
                            "  slot = { species = 'BULK', level = 100, map = 'A', hp = 0 } }")));
  EXPECT_EQ(spelled(save.get("roamerMaps"_n)), spelled(literal("{ current = 'B', last = 'A' }")));
}

TEST_F(Wild, ARoamerThatFindsNoWayStays) {
  roamers.init().at(1).map("Z");
  // Z is on no list and has no way out. From B there is one way, and a 3 is refused each time
  // until the roamer gives up.
  roamers.update("A", Rolls(std::vector(64, 3)));
  EXPECT_EQ(roamersAt(), "ZB");
  // Map 0 is A, where the player is, so no jump succeeds.
  roamers.jumpAll("A", Rolls(std::vector(64, 0)));
  EXPECT_EQ(roamersAt(), "ZB");
  EXPECT_FALSE(roamers.afterWildBattle("C", Rolls{17}));
  // 32 lets them walk where 17 does not. BOLT has no way to go and takes no roll; for BULK the
  // first 0 means a jump and the second picks A.
  EXPECT_TRUE(roamers.afterWildBattle("C", Rolls{32, 0, 0}));
  EXPECT_EQ(roamersAt(), "ZA");
}

TEST_F(Wild, ARoamerOnThePlayersRouteIsMetOnTwentyFiveBytes) {
  roamers.init();
  const Overheard met(*game.events, "roamer.encountered");
  std::vector<int> hits;
  // A hit is written as the roll's remainder by 4, times ten, plus the index. 22 is therefore
  // remainder 2 with roamer 2, and no other pairing may turn up.
  for (int roll = 0; roll < 256; roll++)
    if (const auto hit = roamers.checkEncounter("B", false, Rolls{roll})) hits.push_back(roll % 4 * 10 + hit->index);
  EXPECT_EQ(hits, std::vector(25, 22));
  EXPECT_EQ(met.payloads().at(24), spelled(literal("{ index = 2, species = 'BULK', level = 100, mapId = 'B',"
                                                   "  slot = { species = 'BULK', level = 100, map = 'B', hp = 0 } }")));
  EXPECT_FALSE(roamers.checkEncounter("B", true, Rolls{}));
}

TEST_F(Wild, ARoamerKeepsItsWoundsAndItsDVs) {
  roamers.init();
  const Monster first = roamers.beginBattle(2);
  const std::string dvs = spelled(first.dvs());
  // The slot keeps at most 255, so a roamer with more comes back with 255 even when it was not
  // hurt.
  EXPECT_GT(first.hp(), 255);
  EXPECT_EQ(roamers.list().at(2).hp(), 255);
  // Writing to the monster in battle must not reach the slot. The text taken above is what the
  // next battles have to show.
  first.dvs().put(Stat::attack, 99);
  for (const auto& [left, next] : {std::pair{first.hp(), 255}, {31, 31}}) {
    EXPECT_TRUE(roamers.endBattle(2, "fled", left, "B"));
    const Monster again = roamers.beginBattle(2);
    EXPECT_EQ(again.hp(), next);
    EXPECT_EQ(spelled(again.dvs()), dvs);
  }
  // A last map appears only with the second step of the trail, so both flights set them walking.
  EXPECT_EQ(save.table("roamerMaps"_n).get("last"_n).text(), "B") << "they have moved";
  roamers.endBattle(2, "win", 0, "B", Rolls{});
  // A beaten roamer, an index without one, and data that does not know the species all give an
  // absent monster.
  EXPECT_TRUE(roamers.beginBattle(2).absent() && roamers.beginBattle(3).absent());
  EXPECT_TRUE(Roamers(save, {}).beginBattle(1).absent());
}

TEST(WildShyness, TheThirdEditionsLastLegendStaysToFight) {
  // NYMBREL changes with the edition: it flees in nuvrin and stays in belmire, where CINDRAKE
  // still flees.
  for (const auto& [species, edition, wanted] : {std::tuple{"NYMBREL", "nuvrin", Shyness::alwaysFlees},
                                                 {"NYMBREL", "belmire", Shyness::stays},
                                                 {"CINDRAKE", "belmire", Shyness::alwaysFlees},
                                                 {"MIMZEL", "orvo", Shyness::oftenFlees},
                                                 {"GUSTREL", "orvo", Shyness::sometimesFlees},
                                                 {"PECKIT", "orvo", Shyness::stays}})
    EXPECT_EQ(shynessOf(species, *GameVersion::info(edition)), wanted) << species;
}

TEST_F(Wild, ASwarmTakesThePlaceOfWhatItHasRowsFor) {
  const std::string before = spelled(tables);
  swarm.set("MOOR", Swarm::kindOf(7));
  swarm.set("COVE", Swarm::kindOf(1));
  const Encounter moor(swarm.tables(tables, "MOOR")), cove(swarm.tables(tables, "COVE"));
  // The swarm's row replaces the map's whole row for grass. It has a day rate only, so the night
  // reads 99 and not the map's own 30. MOOR's water has no swarm row and keeps its 7.
  EXPECT_EQ(moor.grassRate("MOOR", night), 99);
  EXPECT_EQ(moor.waterRate("MOOR"), 7);
  EXPECT_EQ(cove.waterSlot("COVE", Rolls{0})->species, "JELLY");
  // Where no swarm is on, the very same table comes back and not a copy. Where one is, the
  // original must stay as it was.
  EXPECT_TRUE(swarm.tables(tables, "HEATH").is(tables));
  EXPECT_EQ(spelled(tables), before);
  EXPECT_EQ(spelled(save), spelled(literal("{ swarmMaps = { PRIMARY = 'MOOR', SECONDARY = 'COVE' }, swarmMap = 'MOOR',"
                                           "  dailyFlags = { swarm = true } }")));

  // A save with only swarmMap has no swarm on. Once another is set on the same map, the old entry
  // counts too, and PRIMARY is answered first.
  Swarm older(Save(literal("{ swarmMap = 'MOOR' }")));
  EXPECT_FALSE(older.onMap("MOOR"));
  older.set("MOOR", Swarm::SECONDARY);
  EXPECT_EQ(older.onMap("MOOR"), Swarm::PRIMARY);
}

TEST_F(Wild, ASwarmEndsWithEitherDailyReset) {
  swarm.set("MOOR");
  swarm.setFishing(FISHSWARM_SECOND);
  // The first call only notes the day, and the second finds it unchanged.
  EXPECT_FALSE(swarm.timeEvents(9) || swarm.timeEvents(9));
  EXPECT_EQ(swarm.check(), Swarm::STILL_ON);
  EXPECT_EQ(swarm.fishing(), FISHSWARM_SECOND);
  // Any other day ends the swarm, an earlier one too, and the fishing swarm goes with it.
  EXPECT_TRUE(swarm.timeEvents(8));
  EXPECT_EQ(spelled(save), spelled(literal("{ swarmMaps = {}, dailyFlags = {}, dailyResetDay = 8 }")));
  EXPECT_FALSE(swarm.timeEvents(9)) << "there was none";

  swarm.set("MOOR");
  Daily::dailyReset(save);
  EXPECT_TRUE(swarm.tables(tables, "MOOR").is(tables));
  EXPECT_EQ(swarm.check(), Swarm::OVER);
  // A fishing swarm begun after the reset must not bring MOOR back.
  swarm.setFishing(FISHSWARM_FIRST);
  EXPECT_FALSE(swarm.mapId());
}

TEST_F(Wild, NestsAreWhereGrassWaterAndRoamersHaveASpecies) {
  // MOOR and HEATH share landmark 3, which is listed once. OWL is in the SHIP's water too, but
  // landmark 0x5e is left out.
  EXPECT_THAT(Nests::find(data, "OWL"), ElementsAre(3, 0x2e));
  EXPECT_THAT(Nests::find(data, "OWL", Nests::Region::ambrel), ElementsAre(0x2e));
  // Trees, rods and swarms make no nest, and without a save there are no roamers to find.
  for (const char* unlisted : {"WREN", "CARP", "GNAT", "BOLT"}) EXPECT_THAT(Nests::find(data, unlisted), ElementsAre());
  roamers.init();
  // Landmark 0x2d is still in nevra, and 0x2e, the next one, is in ambrel.
  EXPECT_THAT(Nests::find(data, "BOLT", Nests::Region::nevra, save), ElementsAre(0x2d));
  roamers.endBattle(1, "caught", 0, "A");
  EXPECT_THAT(Nests::find(data, "BOLT", {}, save), ElementsAre());
}

TEST(Landmarks, TheCartridgesOwnKeepsItsNumber) {
  const Table data = literal(R"({ gen2Landmarks = { order = { 'NONE', 'TOWN', 'MOVED', 'LISTED' }, landmarks = {
    TOWN = { index = 1, x = 4 }, ANNEX = { index = 1 }, MOVED = { index = 9 }, YARD = { index = 2 }, BARN = { index = 2 } } } })");
  // The order counts from 0, so TOWN is 1 there and wins over ANNEX. MOVED stands at 2 but its own
  // record says 9, which leaves 2 to BARN and YARD, and the first by name is taken. LISTED has no
  // record, so only its place gives it 3.
  for (const auto& [index, id] : {std::pair{1, "TOWN"}, {2, "BARN"}, {3, "LISTED"}, {9, "MOVED"}, {4, ""}})
    EXPECT_EQ(Nests::landmarkId(data, index).value_or(""), id);
  EXPECT_EQ(Nests::landmark(data, 1).get("x"_n).integer(), 4);
  EXPECT_TRUE(Nests::landmark(data, 3).absent() && Nests::landmark({}, 1).absent());
}

}  // namespace
}  // namespace kirvane::gen2
