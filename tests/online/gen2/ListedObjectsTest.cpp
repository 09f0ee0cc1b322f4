/*
 * Checks that objects listed by the server are accepted only when they agree with the cartridge's
 * own tables. Each helper lists one object, mostly copied from the map's definition, and a test
 * then bends a single thing about it. They all end in knows(), which loads the tables, lets
 * `spoil` damage them if it is set, fills the snapshot and runs the check.
 */
#include "online/gen2/world/ListedObjects.h"

#include <gtest/gtest.h>

#include "import/Gen2Dataset.h"
#include "support/Practice.h"
#include "support/Raised.h"

namespace kirvane::gen2::wire {
namespace {

struct Listed : testing::Test {
  Listed() { practice::mount("orvo"); }
  // True when check() raises nothing. The object is looked up outside raised(), so that lookup has
  // to bear "NOWHERE" and event 99; only a failure of check() itself counts as not knowing.
  bool knows(const std::string& map, const std::function<void(Snapshot&, const ObjectDef&)>& list, int event) const {
    Snapshot snapshot;
    snapshot.zone = map;
    const auto load = &Gen2Dataset::loadGenerated;
    const ListedObjects::Tables tables{load("maps"),      load("tilesets"), load("sprites"),
                                       load("constants"), load("icons"),    load("initial_events")};
    // Comes after loading and before anything reads the tables. The test for an empty function is
    // needed, because calling one throws.
    if (spoil) spoil(tables);
    list(snapshot, MapDef(tables.maps.get(Value(map))).objects().at(event));
    return raised([&] { ListedObjects(tables).check(snapshot); }).empty();
  }
  // `aside` shifts the person from the cell in the table: {1, 0} lists them one cell too far
  // right, and the default leaves them in place.
  bool knowsPerson(const std::string& map, int event, Direction facing, Cell aside = {}) const {
    const auto list = [=](Snapshot& snapshot, const ObjectDef& object) {
      const Cell at = object.cell();
      snapshot.staticObjects = {{"one", {at.x + aside.x, at.y + aside.y}, facing, event}};
    };
    return knows(map, list, event);
  }
  bool knowsWalker(const std::string& map, int event, bool isVertical, int further = 0) const {
    const auto list = [=](Snapshot& snapshot, const ObjectDef& object) {
      const Cell reach = object.radius();
      snapshot.movingObjects = {{.objectId = "one",
                                 .home = object.cell(),
                                 .cell = object.cell(),
                                 .isVertical = isVertical,
                                 .radius = std::max(reach.x, reach.y) + further,
                                 .objectEvent = event}};
    };
    return knows(map, list, event);
  }
  bool knowsThing(const std::string& map, int event, FieldObject::Kind kind) const {
    const auto list = [=](Snapshot& snapshot, const ObjectDef&) {
      snapshot.field.objects = {{"one", kind, {1, 1}, event}};  // they may be moved
    };
    return knows(map, list, event);
  }
  std::function<void(const ListedObjects::Tables& tables)> spoil;
};

TEST_F(Listed, APersonStandsWhereTheCartridgeHasThem) {
  EXPECT_TRUE(knowsPerson("ALDER_WAY", 1, Direction::right));
  EXPECT_FALSE(knowsPerson("ALDER_WAY", 1, Direction::left));
  EXPECT_FALSE(knowsPerson("ALDER_WAY", 1, Direction::right, {1, 0}));
  EXPECT_FALSE(knowsPerson("ALDER_WAY", 99, Direction::right));
  EXPECT_FALSE(knowsPerson("NOWHERE", 1, Direction::right));
  EXPECT_FALSE(knowsPerson("ALDER_WAY", 4, Direction::down));  // walks
}

TEST_F(Listed, AWalkerHasItsWholeLaneToItself) {
  EXPECT_TRUE(knowsWalker("ALDER_WAY", 4, true));
  EXPECT_TRUE(knowsWalker("HERON_WAY", 4, false));
  EXPECT_FALSE(knowsWalker("HERON_WAY", 4, true));
  // The axis is right here, so the one extra cell alone makes the difference.
  EXPECT_FALSE(knowsWalker("HERON_WAY", 4, false, 1));
}

TEST_F(Listed, ThingsAreOfTheirKind) {
  using Kind = FieldObject::Kind;
  EXPECT_TRUE(knowsThing("ALDER_WAY", 6, Kind::itemBall));
  EXPECT_FALSE(knowsThing("ALDER_WAY", 6, Kind::smashRock));
  EXPECT_FALSE(knowsThing("ALDER_WAY", 1, Kind::itemBall));
  EXPECT_TRUE(knowsThing("PARK_WAY", 1, Kind::storyNpc));
  // No expectation is put round this call, so an exception out of it is what would fail the test.
  ListedObjects::ofCache().checkStarterTable();
}

TEST_F(Listed, TablesThatContradictThemselvesProveNobody) {
  // Replaces the cartridge that the constructor mounted. It has to come before the questions
  // below, which load their tables when they are asked.
  practice::mount("belmire");
  const auto knowsGuest = [&] { return knowsThing("BATTLE_TOWER_ROOM", 1, FieldObject::Kind::storyNpc); };
  const auto knowsMonster = [&] { return knowsThing("ALDER_WOOD", 4, FieldObject::Kind::storyNpc); };
  EXPECT_TRUE(knowsGuest());
  EXPECT_TRUE(knowsMonster());
  spoil = [](const ListedObjects::Tables& tables) {
    // Two tables are damaged at once: slot 0 gets one more sprite entry, and every icon gets a
    // width of 8. Both figures were known a moment ago by the same questions, so only the damage
    // can make the answers change.
    tables.initialEvents.table("sprites"_n).append(Table::make({{"slot"_n, 0}, {"sprite"_n, 1}}));
    for (const auto& [name, icon] : tables.icons.table("icons"_n).entries()) Table(icon).set("width"_n, 8);
  };
  EXPECT_FALSE(knowsGuest());
  EXPECT_FALSE(knowsMonster());
}

}  // namespace
}  // namespace kirvane::gen2::wire
