// Holds the maps to what players and scripts count on, so that moving a tree cannot shut anyone in.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "art/Art.h"

namespace kirvane::cartridge {
namespace {

const Art& art() {
  static const Art read = readArt(Sources("tools/cartridge"));
  return read;
}

struct Place {
  std::string map;
  int x, y;

  auto operator<=>(const Place&) const = default;
  const MapLayout& layout() const { return art().maps.at(map); }
  bool isInside() const { return x >= 0 && y >= 0 && x < layout().width * 2 && y < layout().height * 2; }

  // To one who can cut trees and shove boulders.
  Role role() const {
    if (!isInside()) return Role::solid;
    const Tileset& tileset = art().tilesets.at(layout().tileset);
    int number = layout().blocks[y / 2 * layout().width + x / 2];
    for (const Tree& tree : tileset.trees) {
      if (tree.block == number && tree.x == x % 2 && tree.y == y % 2) number = tree.felled;
    }
    return tileset.roles[tileset.blocks[number][(y % 2 * 2 + 1) * 4 + x % 2 * 2]];
  }
  bool isWalkable() const { return std::set{Role::floor, Role::grass, Role::door, Role::stairs}.contains(role()); }
  bool isFree() const {
    return isWalkable() && std::ranges::none_of(layout().objects, [&](const MapObject& object) {
             return object.x == x && object.y == y && !object.hidden && object.movement == "STAY" &&
                    object.sprite != "SPRITE_BOULDER";
           });
  }

  Place step(int dx, int dy) const {
    Place next{map, x + dx, y + dy};
    for (const Connection& way : layout().connections) {
      int across = x - way.offset * 2;
      if (way.direction == "north" && next.y < 0) return {way.map, across, art().maps.at(way.map).height * 2 - 1};
      if (way.direction == "south" && next.y == layout().height * 2) return {way.map, across, 0};
    }
    return next;
  }
};

constexpr std::pair<int, int> DIRECTIONS[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
const Place BEDROOM{"OXAS_ATTIC", 3, 6};

// The outdoor map that a house stands on.
std::string streetOf(const std::string& house) {
  for (const auto& [id, map] : art().maps) {
    if (map.tileset == "OVERWORLD" && std::ranges::count(map.warps, house, &Warp::destMap) > 0) return id;
  }
  return "none";
}

Place arrival(const std::string& from, const Warp& warp) {
  std::string map = warp.destMap == "LAST_MAP" ? streetOf(from) : warp.destMap;
  const Warp& other = art().maps.at(map).warps.at(warp.destWarp - 1);
  return {map, other.x, other.y};
}

std::vector<Place> movesFrom(const Place& place) {
  std::vector<Place> moves;
  for (auto [dx, dy] : DIRECTIONS) {
    Place next = place.step(dx, dy);
    if (dy == 1 && next.role() == Role::ledge) next = next.step(0, 1);
    if (next.isFree()) moves.push_back(next);
  }
  for (const Warp& warp : place.layout().warps) {
    if (warp.x == place.x && warp.y == place.y) moves.push_back(arrival(place.map, warp));
  }
  return moves;
}

const std::map<Place, std::vector<Place>>& reachable() {
  static const auto found = [] {
    std::map<Place, std::vector<Place>> moves;
    for (std::vector<Place> open{BEDROOM}; !open.empty();) {
      Place place = open.back();
      open.pop_back();
      if (moves.contains(place)) continue;
      for (const Place& next : moves[place] = movesFrom(place)) open.push_back(next);
    }
    return moves;
  }();
  return found;
}

bool canBeTalkedTo(const Place& place) {
  return std::ranges::any_of(DIRECTIONS, [&](auto direction) {
    Place beside = place.step(direction.first, direction.second);
    if (beside.role() == Role::counter) beside = beside.step(direction.first, direction.second);
    return reachable().contains(beside);
  });
}

TEST(PracticeWorld, HasOnlyWarpsThatCanBeReachedAndLeadBack) {
  for (const auto& [id, map] : art().maps) {
    for (const Warp& warp : map.warps) {
      SCOPED_TRACE(id + " to " + warp.destMap);
      Place here{id, warp.x, warp.y};
      EXPECT_TRUE(reachable().contains(here));
      bool isMat = warp.y == map.height * 2 - 1;
      EXPECT_TRUE(isMat || here.role() == Role::door || here.role() == Role::stairs);
      // A mat is two cells wide, and a door may be one.
      Place there = arrival(id, warp);
      Place back = movesFrom(there).back();
      EXPECT_TRUE(back.map == id && back.y == warp.y && std::abs(back.x - warp.x) <= isMat);
    }
  }
}

TEST(PracticeWorld, LetsEveryoneAndEverySignBeReached) {
  for (const auto& [id, map] : art().maps) {
    for (const MapObject& object : map.objects) EXPECT_TRUE(canBeTalkedTo({id, object.x, object.y})) << object.name;
    for (const Sign& sign : map.signs) {
      EXPECT_TRUE(canBeTalkedTo({id, sign.x, sign.y})) << sign.text;
      EXPECT_FALSE(Place(id, sign.x, sign.y).isWalkable()) << sign.text;
    }
    for (Cell computer : map.computers) EXPECT_TRUE(reachable().contains({id, computer.x, computer.y + 1})) << id;
  }
}

TEST(PracticeWorld, HasAWayHomeFromEverywhere) {
  std::multimap<Place, Place> cameFrom;
  for (const auto& [place, moves] : reachable()) {
    for (const Place& next : moves) cameFrom.emplace(next, place);
  }
  std::set<Place> safe{BEDROOM};
  for (std::vector<Place> open{BEDROOM}; !open.empty();) {
    auto [first, last] = cameFrom.equal_range(open.back());
    open.pop_back();
    for (; first != last; ++first) {
      if (safe.insert(first->second).second) open.push_back(first->second);
    }
  }
  for (const auto& [place, moves] : reachable()) {
    EXPECT_TRUE(safe.contains(place)) << place.map << " " << place.x << " " << place.y;
  }
}

TEST(PracticeWorld, KeepsTheWalksOfTheOpeningClear) {
  struct Case {
    Place start;
    std::string steps;
  };
  for (auto [place, steps] : {Case{{"WISKET_TOWN", 8, 5}, "URURU"}, Case{{"WISKET_TOWN", 8, 5}, "RURURU"},
                              Case{{"WISKET_TOWN", 11, 1}, "LDDDDDDLDDDDDRRRU"},
                              Case{{"TOBRINS_LAB", 5, 11}, "UUUUUUUU"}, Case{{"TOBRINS_LAB", 4, 11}, "UUUUUUURRRR"},
                              Case{{"SORVALE_MART", 8, 7}, "UUL"}, Case{{"SORVALE_CITY", 19, 10}, "UU"}}) {
    for (char step : steps) {
      auto [dx, dy] = DIRECTIONS[std::string_view("UDLR").find(step)];
      place = place.step(dx, dy);
      EXPECT_TRUE(place.isFree()) << place.map << " " << place.x << " " << place.y;
    }
  }
}

}  // namespace
}  // namespace kirvane::cartridge
