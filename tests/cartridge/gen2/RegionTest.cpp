// The second game's maps as a walker finds them in the imported cache.
#include <gmock/gmock.h>

#include "Imported.h"
#include "base/Lists.h"
#include "core/gen2/WorldNumbers.h"

namespace kirvane::cartridge::gen2 {
namespace {

using kirvane::gen2::COLLISIONS;
using kirvane::gen2::numberNamed;
using Spot = std::pair<int, int>;

constexpr Spot AROUND[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};

Spot spotOf(const Table& event) {
  return {event.get("x"_n).integer(), event.get("y"_n).integer()};
}

class WalkedMap {
 public:
  WalkedMap(const Table& map, const Table& tilesets)
      : map_(map), kinds_(tilesets.table(map.get("tileset"_n)).table("collision"_n)) {}

  int collision(Spot at) const {
    const auto [x, y] = at;
    if (x < 0 || y < 0 || x >= across() || y >= down()) return numberNamed(COLLISIONS, "VOID");
    const int block = map_.table("blocks"_n).get(1 + y / 2 * across() / 2 + x / 2).integer();
    return kinds_.table(1 + block).get(1 + y % 2 * 2 + x % 2).integer();
  }
  bool isWarp(Spot at) const { return collision(at) >> 4 == numberNamed(COLLISIONS, "DOOR") >> 4; }
  bool isLand(Spot at) const {
    return collision(at) == 0 || collision(at) >> 4 == numberNamed(COLLISIONS, "GRASS") >> 4 || isWarp(at);
  }
  int across() const { return 2 * map_.get("width"_n).integer(); }
  int down() const { return 2 * map_.get("height"_n).integer(); }

  // Without hopping, and around everybody who is always there.
  std::set<Spot> reachedFrom(Spot start) const {
    std::set<Spot> taken, reached{start};
    for (const Table& object : recordsOf(map_.table("objects"_n))) {
      if (object.get("eventFlag"_n).absent()) taken.insert(spotOf(object));
    }
    for (std::vector<Spot> open{start}; !open.empty();) {
      const auto [x, y] = open.back();
      open.pop_back();
      for (auto [dx, dy] : AROUND) {
        const Spot next{x + dx, y + dy};
        if (isLand(next) && !taken.contains(next) && reached.insert(next).second) open.push_back(next);
      }
    }
    return reached;
  }

 private:
  Table map_, kinds_;
};

class Region : public EachEdition {};

TEST_P(Region, LetsOneWalkToEveryWarpPersonAndSign) {
  const Table maps = imported.module("maps"), tilesets = imported.module("tilesets");
  for (const auto& [id, value] : maps.entries()) {
    SCOPED_TRACE(id.text());
    const Table map(value);
    const WalkedMap walked(map, tilesets);
    const Table warps = map.table("warps"_n);
    const std::set<Spot> reached =
        walked.reachedFrom(spotOf(warps.length() > 0 ? warps.table(1) : map.table("coordEvents"_n).table(1)));
    for (const Table& warp : recordsOf(warps)) {
      EXPECT_TRUE(walked.isWarp(spotOf(warp)) && reached.contains(spotOf(warp)))
          << testing::PrintToString(spotOf(warp));
      const Table arrival = maps.table(warp.get("destMap"_n)).table("warps"_n).table(warp.get("destWarp"_n));
      EXPECT_EQ(arrival.get("destMap"_n).text(), id.text());
    }
    for (const Name& list : {"objects"_n, "bgEvents"_n}) {
      for (const Table& event : recordsOf(map.table(list))) {
        const auto [x, y] = spotOf(event);
        EXPECT_TRUE(std::ranges::any_of(
            AROUND,
            [&](Spot side) {
              const Spot next{x + side.first, y + side.second};
              const bool counter = walked.collision(next) == numberNamed(COLLISIONS, "COUNTER");
              return reached.contains(counter ? Spot{next.first + side.first, next.second + side.second} : next);
            }))
            << x << " " << y;
      }
    }
  }
}

TEST_P(Region, HasLandOnBothSidesOfEachSeam) {
  const Table maps = imported.module("maps"), tilesets = imported.module("tilesets");
  for (const auto& [id, map] : maps.entries()) {
    const WalkedMap here(Table(map), tilesets);
    for (const auto& [name, value] : Table(map).table("connections"_n).entries()) {
      const std::string side = name.text();
      const WalkedMap there(maps.table(Table(value).get("mapId"_n)), tilesets);
      const int x = Table(value).get("xOffset"_n).integer(), y = Table(value).get("yOffset"_n).integer();
      const bool vertical = side == "north" || side == "south";
      int crossings = 0;
      for (int along = 0; along < (vertical ? here.across() : here.down()); along++) {
        const Spot edge = vertical ? Spot{along, side == "north" ? 0 : here.down() - 1}
                                   : Spot{side == "west" ? 0 : here.across() - 1, along};
        if (!here.isLand(edge)) continue;
        EXPECT_TRUE(there.isLand(vertical ? Spot{along + x, y} : Spot{x, along + y}))
            << id.text() << " " << side << " " << along;
        crossings++;
      }
      EXPECT_GT(crossings, 0) << id.text() << " " << side;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, Region, SECOND_GENERATION);

}  // namespace
}  // namespace kirvane::cartridge::gen2
