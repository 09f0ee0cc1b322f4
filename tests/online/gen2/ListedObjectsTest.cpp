#include "online/gen2/world/ListedObjects.h"

#include <gtest/gtest.h>

#include "import/Gen2Dataset.h"
#include "support/Practice.h"
#include "support/Raised.h"

namespace kirvane::gen2::wire {
namespace {

struct Listed : testing::Test {
  Listed() { practice::mount("orvo"); }
  bool knows(const std::string& map, const std::function<void(Snapshot&, const ObjectDef&)>& list, int event) const {
    Snapshot snapshot;
    snapshot.zone = map;
    list(snapshot, MapDef(Gen2Dataset::loadGenerated("maps").get(Value(map))).objects().at(event));
    return raised([&] { ListedObjects::ofCache().check(snapshot); }).empty();
  }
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
  EXPECT_FALSE(knowsWalker("HERON_WAY", 4, false, 1));
}

TEST_F(Listed, ThingsAreOfTheirKind) {
  using Kind = FieldObject::Kind;
  EXPECT_TRUE(knowsThing("ALDER_WAY", 6, Kind::itemBall));
  EXPECT_FALSE(knowsThing("ALDER_WAY", 6, Kind::smashRock));
  EXPECT_FALSE(knowsThing("ALDER_WAY", 1, Kind::itemBall));
  EXPECT_TRUE(knowsThing("PARK_WAY", 1, Kind::storyNpc));
  ListedObjects::ofCache().checkStarterTable();
}

}  // namespace
}  // namespace kirvane::gen2::wire
