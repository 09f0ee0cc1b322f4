// Holds the maps to what players and scripts count on, so that moving a tree cannot shut anyone in.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "art/Art.h"
#include "kirvane/Kirvane.h"
#include "support/Practice.h"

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

  const Tileset& tileset() const { return art().tilesets.at(layout().tileset); }
  int block() const { return layout().blocks[y / 2 * layout().width + x / 2]; }

  // What its block becomes once the tree that stands here is cut.
  std::optional<int> felled() const {
    for (const Tree& tree : tileset().trees)
      if (tree.block == block() && tree.x == x % 2 && tree.y == y % 2) return tree.felled;
    return std::nullopt;
  }
  // To one who can cut trees.
  Role role() const {
    if (!isInside()) return Role::solid;
    const int number = felled().value_or(block());
    return tileset().roles[tileset().blocks[number][(y % 2 * 2 + 1) * 4 + x % 2 * 2]];
  }
  bool isWalkable() const { return std::set{Role::floor, Role::grass, Role::door, Role::stairs}.contains(role()); }
  bool isFree() const {
    return isWalkable() && std::ranges::none_of(layout().objects, [&](const MapObject& object) {
             return object.x == x && object.y == y && !object.hidden && object.movement == "STAY";
           });
  }
  // Sooner or later: one learns to swim, people step aside, and scripts open the blocks that they know.
  bool isPassable() const {
    return isWalkable() || role() == Role::water || (isInside() && tileset().pinned.contains(block()));
  }
  bool isAtTheEdge() const { return x == 0 || y == 0 || x == layout().width * 2 - 1 || y == layout().height * 2 - 1; }

  Place step(int dx, int dy) const {
    Place next{map, x + dx, y + dy};
    for (const Connection& way : layout().connections) {
      const MapLayout& other = art().maps.at(way.map);
      const int shift = way.offset * 2;
      if (way.direction == "north" && next.y < 0) return {way.map, x - shift, other.height * 2 - 1};
      if (way.direction == "south" && next.y == layout().height * 2) return {way.map, x - shift, 0};
      if (way.direction == "west" && next.x < 0) return {way.map, other.width * 2 - 1, y - shift};
      if (way.direction == "east" && next.x == layout().width * 2) return {way.map, 0, y - shift};
    }
    return next;
  }
};

constexpr std::pair<int, int> DIRECTIONS[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};

// To where the arrows of the floor leave one who steps there.
Place carried(Place place) {
  std::set<Place> ridden;
  const auto arrow = [&] {
    return std::ranges::find_if(place.layout().spinners,
                                [&](const Spinner& one) { return one.x == place.x && one.y == place.y; });
  };
  for (auto at = arrow(); at != place.layout().spinners.end() && ridden.insert(place).second; at = arrow()) {
    place.x += at->cells * ((at->direction == "right") - (at->direction == "left"));
    place.y += at->cells * ((at->direction == "down") - (at->direction == "up"));
  }
  return place;
}

std::vector<Place> movesFrom(const Place& place) {
  std::vector<Place> moves;
  for (auto [dx, dy] : DIRECTIONS) {
    Place next = place.step(dx, dy);
    if (dy == 1 && next.role() == Role::ledge) next = next.step(0, 1);
    if (next.isPassable()) moves.push_back(carried(next));
  }
  return moves;
}

std::vector<Place> allWarps() {
  std::vector<Place> places;
  for (const auto& [id, map] : art().maps) {
    for (const Warp& warp : map.warps) places.push_back({id, warp.x, warp.y});
  }
  return places;
}

// From some door, and where one can step from each.
const std::map<Place, std::vector<Place>>& reachable() {
  static const auto found = [] {
    std::map<Place, std::vector<Place>> moves;
    for (std::vector<Place> open = allWarps(); !open.empty();) {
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

// The outdoor maps from which one comes to this one without another between.
std::set<std::string> streetsOf(const std::string& house) {
  std::set<std::string> streets, seen{house};
  for (std::vector<std::string> open{house}; !open.empty();) {
    const std::string inner = open.back();
    open.pop_back();
    for (const auto& [id, map] : art().maps) {
      if (std::ranges::count(map.warps, inner, &Warp::destMap) == 0 || !seen.insert(id).second) continue;
      art().tilesets.at(map.tileset).outdoors ? void(streets.insert(id)) : open.push_back(id);
    }
  }
  return streets;
}

TEST(PracticeWorld, HasOnlyWarpsThatCanBeTaken) {
  for (const Place& warp : allWarps()) {
    const bool isOpenedByScript = warp.tileset().pinned.contains(warp.block());
    const bool isMat = warp.isAtTheEdge() && warp.isWalkable();
    EXPECT_TRUE(isMat || isOpenedByScript || warp.role() == Role::door || warp.role() == Role::stairs)
        << warp.map << " " << warp.x << " " << warp.y;
  }
}

// The engine would hide a wrong number behind the remembered door, but not every save remembers one.
TEST(PracticeWorld, HasOnlyWarpsThatLeadBack) {
  for (const auto& [id, map] : art().maps) {
    for (const Warp& warp : map.warps) {
      if (id.ends_with("_ELEVATOR") || warp.destMap.ends_with("_ELEVATOR")) continue;  // its ride rewrites them
      for (const std::string& there : warp.destMap == "LAST_MAP" ? streetsOf(id) : std::set{warp.destMap}) {
        if (!art().maps.contains(there)) continue;
        SCOPED_TRACE(id + " to " + there);
        const std::vector<Warp>& others = art().maps.at(there).warps;
        ASSERT_LE(warp.destWarp, std::ssize(others));
        const Warp& back = others[warp.destWarp - 1];
        EXPECT_TRUE(back.destMap == id || (back.destMap == "LAST_MAP" && streetsOf(there).contains(id)));
        ASSERT_LE(back.destWarp, std::ssize(map.warps));
        // A mat is two cells wide, and a door may be one.
        const Warp& home = map.warps[back.destWarp - 1];
        EXPECT_LE(std::abs(home.x - warp.x) + std::abs(home.y - warp.y), 1);
      }
    }
  }
}

TEST(PracticeWorld, LetsEveryoneAndEverySignBeReached) {
  for (const auto& [id, map] : art().maps) {
    for (const MapObject& object : map.objects) {
      const bool isAnExhibit = object.name.ends_with("_EXHIBIT");
      EXPECT_TRUE(isAnExhibit || canBeTalkedTo({id, object.x, object.y})) << object.name;
    }
    for (const Sign& sign : map.signs) {
      EXPECT_TRUE(canBeTalkedTo({id, sign.x, sign.y})) << sign.text;
      EXPECT_FALSE(Place(id, sign.x, sign.y).isWalkable()) << sign.text;
    }
    for (const HiddenItem& item : map.hiddenItems) EXPECT_TRUE(canBeTalkedTo({id, item.x, item.y})) << id;
    for (Cell computer : map.computers) EXPECT_TRUE(reachable().contains({id, computer.x, computer.y + 1})) << id;
  }
}

TEST(PracticeWorld, HasAWayToANurseFromEverywhere) {
  std::multimap<Place, Place> cameFrom;
  for (const auto& [place, moves] : reachable()) {
    for (const Place& next : moves) cameFrom.emplace(next, place);
  }
  std::vector<Place> open;
  for (const auto& [id, map] : art().maps) {
    for (const Warp& warp : map.warps) {
      for (const std::string& there : warp.destMap == "LAST_MAP" ? streetsOf(id) : std::set{warp.destMap}) {
        const Warp& arrival = art().maps.at(there).warps.at(warp.destWarp - 1);
        cameFrom.emplace(Place{there, arrival.x, arrival.y}, Place{id, warp.x, warp.y});
      }
    }
    for (const MapObject& object : map.objects)
      if (object.sprite == "SPRITE_NURSE") open.push_back({id, map.warps.front().x, map.warps.front().y});
  }
  std::set<Place> safe(open.begin(), open.end());
  while (!open.empty()) {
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

TEST(PracticeWorld, HangsTogether) {
  std::multimap<std::string, std::string> leadsTo;
  for (const auto& [place, moves] : reachable()) {
    for (const Place& next : moves)
      if (next.map != place.map) leadsTo.emplace(place.map, next.map);
  }
  for (const auto& [id, map] : art().maps) {
    for (const Warp& warp : map.warps)
      if (warp.destMap != "LAST_MAP") leadsTo.emplace(id, warp.destMap);
  }
  std::set<std::string> found{"OXAS_ATTIC", "WISKET_TOWN"}, drawn;
  for (std::vector<std::string> open(found.begin(), found.end()); !open.empty();) {
    auto [first, last] = leadsTo.equal_range(open.back());
    open.pop_back();
    for (; first != last; ++first) {
      if (found.insert(first->second).second) open.push_back(first->second);
    }
  }
  for (const auto& [id, map] : art().maps) drawn.insert(id);
  std::vector<std::string> odd;
  std::ranges::set_symmetric_difference(found, drawn, std::back_inserter(odd));
  EXPECT_EQ(odd, std::vector<std::string>{}) << "nothing leads there, or it is not drawn";
}

// On foot and within one map.
bool leadsAround(const Place& from, Cell to, const std::vector<Cell>& barred) {
  std::set<Place> seen{from};
  for (Cell cell : barred) seen.insert({from.map, cell.x, cell.y});
  for (std::vector<Place> open{from}; !open.empty();) {
    const Place place = open.back();
    open.pop_back();
    if (place.x == to.x && place.y == to.y) return true;
    for (const Place& next : movesFrom(place))
      if (next.map == from.map && next.role() != Role::water && seen.insert(next).second) open.push_back(next);
  }
  return false;
}

TEST(PracticeWorld, HasNoWayAroundThoseWhoBarTheRoad) {
  struct Case {
    Place from;
    Cell to;
    std::vector<Cell> watched;  // where a scene begins, or someone stands
  };
  const Case cases[] = {
      {{"SORVALE_CITY", 19, 12}, {19, 2}, {{18, 9}, {19, 9}}},
      {{"WEST_ROAD", 38, 10}, {18, 3}, {{29, 4}, {29, 5}}},
      {{"BRACKWELL_CITY", 30, 18}, {39, 18}, {{35, 16}, {35, 17}, {36, 17}, {37, 18}, {37, 19}}},
      {{"BRACKWELL_MUSEUM", 9, 7}, {2, 4}, {{9, 4}, {10, 4}}},
      {{"CORRIE_DEEPS", 20, 3}, {3, 13}, {{12, 8}, {13, 8}}},
      {{"MERROW_CITY", 20, 12}, {20, 0}, {{20, 6}, {21, 6}}},
      {{"BRIDGE_ROAD", 10, 17}, {10, 10}, {{10, 15}, {11, 15}}},
      {{"DUNHAVEN_CITY", 18, 20}, {18, 31}, {{18, 30}, {19, 30}}},
      {{"SS_CORVELLE_2F", 21, 12}, {36, 3}, {{36, 8}, {37, 8}}},
      {{"OSTMERE_NORTH_GATE", 3, 0}, {3, 5}, {{3, 3}, {4, 3}}},
      {{"OSTMERE_SOUTH_GATE", 3, 0}, {3, 5}, {{3, 2}, {4, 2}}},
      {{"OSTMERE_WEST_GATE", 0, 3}, {7, 3}, {{3, 3}, {3, 4}}},
      {{"OSTMERE_EAST_GATE", 0, 3}, {7, 3}, {{2, 3}, {2, 4}}},
      {{"PIER_ROAD", 4, 18}, {10, 34}, {{10, 22}}},
      {{"GLOAMWICK_TOWER_2F", 18, 9}, {1, 9}, {{15, 5}, {14, 6}}},
      {{"GLOAMWICK_TOWER_6F", 18, 9}, {9, 16}, {{10, 16}}},
      {{"HIDEOUT_B4F", 24, 15}, {25, 4}, {{24, 14}, {25, 14}}},
      {{"MEADOW_ROAD", 23, 8}, {4, 8}, {{11, 8}}},
      {{"MEADOW_GATE_1F", 7, 8}, {0, 8}, {{4, 7}, {4, 8}, {4, 9}, {4, 10}}},
      {{"CYCLING_GATE_1F", 7, 4}, {0, 4}, {{4, 3}, {4, 4}, {4, 5}, {4, 6}}},
      {{"STELLICO_7F", 5, 3}, {0, 3}, {{3, 2}, {3, 3}}},
      {{"STELLICO_11F", 3, 2}, {7, 5}, {{6, 13}, {7, 12}}},
      {{"PARK_GATE", 3, 5}, {3, 0}, {{3, 2}, {4, 2}}},
      {{"LEAGUE_GATE", 4, 7}, {4, 0}, {{4, 2}, {5, 2}}},
  };
  for (const auto& [from, to, watched] : cases) {
    EXPECT_TRUE(leadsAround(from, to, {})) << from.map;
    EXPECT_FALSE(leadsAround(from, to, watched)) << from.map;
  }
}

// Through doors, but not to where one must cut, swim, push boulders or pay.
std::set<Place> walkedTo(const Place& start) {
  static const std::set<Place> TOLLS{{"OSTMERE_NORTH_GATE", 3, 3}, {"OSTMERE_NORTH_GATE", 4, 3},
                                     {"OSTMERE_SOUTH_GATE", 3, 2}, {"OSTMERE_SOUTH_GATE", 4, 2},
                                     {"OSTMERE_WEST_GATE", 3, 3},  {"OSTMERE_WEST_GATE", 3, 4},
                                     {"OSTMERE_EAST_GATE", 2, 3},  {"OSTMERE_EAST_GATE", 2, 4},
                                     {"PARK_GATE", 3, 2},          {"PARK_GATE", 4, 2}};
  const bool hasPaid = start.map.starts_with("OSTMERE");
  std::set<Place> seen{start};
  for (std::vector<Place> open{start}; !open.empty();) {
    const Place place = open.back();
    open.pop_back();
    std::vector<Place> next;
    for (const Place& to : reachable().at(place)) {
      const bool isBarrier = to.map.starts_with("VICTORY_ROAD") && !to.isWalkable();
      if (to.role() != Role::water && !to.felled() && !isBarrier && (hasPaid || !TOLLS.contains(to)))
        next.push_back(to);
    }
    for (const Warp& warp : place.layout().warps) {
      if (warp.x != place.x || warp.y != place.y) continue;
      for (const std::string& there : warp.destMap == "LAST_MAP" ? streetsOf(place.map) : std::set{warp.destMap}) {
        const Warp& arrival = art().maps.at(there).warps.at(warp.destWarp - 1);
        next.push_back({there, arrival.x, arrival.y});
      }
    }
    for (const Place& to : next)
      if (seen.insert(to).second) open.push_back(to);
  }
  return seen;
}

// "a ball" if a clerk sells one, "coins" if a wild monster scatters them, and the machines' moves that one can learn.
std::set<std::string> findsOn(const std::set<Place>& ground, const Table& data) {
  std::set<std::string> maps, hunted, finds;
  for (const Place& place : ground) {
    maps.insert(place.map);
    if (place.role() == Role::grass || !place.tileset().outdoors) hunted.insert(place.map);
  }
  for (const std::string& id : maps) {
    const Table talks = data.table("text_pointers"_n).table(data.table("maps"_n).table(Value(id)).get("label"_n));
    for (const MapObject& object : art().maps.at(id).objects)
      for (const Value& item : ListOf<Value>(talks.table(Value(object.text)).table("mart"_n)))
        if (item.text().ends_with("_BALL")) finds.insert("a ball");
  }
  for (const std::string& id : hunted) {
    const Table grass = data.table("encounters"_n).table(Value(id)).table("grass"_n);
    for (const Table& slot : ListOf<Table>(grass.table("slots"_n))) {
      const Species species(data.table("kirvane"_n).table(slot.get("species"_n)));
      for (const Value& move : species.machineMoves()) finds.insert(move.text());
      for (const std::string& move : Kirvane::movesAtLevel(species, slot.get("level"_n).integer()))
        if (data.table("moves"_n).table(Value(move)).get("effect"_n).is("PAY_DAY_EFFECT")) finds.insert("coins");
    }
  }
  return finds;
}

// One may sell all, lose all fights and release everybody but one, wherever there is a computer. The coins that a wild
// monster scatters are the winner's, and so pay for balls, drinks and the park again and again.
TEST(PracticeWorld, LeavesNobodyStrandedWithoutMoneyAndMoves) {
  std::map<std::string, std::set<Place>> grounds;
  for (const auto& [id, map] : art().maps)
    for (Cell computer : map.computers) grounds[id].merge(walkedTo({id, computer.x, computer.y + 1}));
  for (const char* edition : {"oxa", "tulm", "corsel"}) {
    const Table data = practice::dataset(edition);
    for (const auto& [id, ground] : grounds) {
      const std::set<std::string> finds = findsOn(ground, data);
      for (const char* needed : {"a ball", "coins", "CUT", "SURF", "STRENGTH"})
        EXPECT_TRUE(finds.contains(needed)) << edition << " " << id << " lacks " << needed;
    }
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
