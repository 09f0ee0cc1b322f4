// The second game's maps as a walker finds them in the imported cache.
#include <gmock/gmock.h>

#include <ranges>

#include "Imported.h"
#include "base/Tables.h"
#include "kirvane/gen2/Mon.h"
#include "map/gen2/Permissions.h"

namespace kirvane::cartridge::gen2 {
namespace {

using kirvane::gen2::collision;
using kirvane::gen2::Permissions;
using Spot = std::pair<int, int>;

// South is the greater y. SIDES runs in the same order and the index is cast to Direction, so the
// two lists can only be reordered together, and only along with the numbers of Direction.
constexpr Spot AROUND[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};  // as the directions are numbered
constexpr const char* SIDES[] = {"south", "north", "west", "east"};
// Single bits, so that a walk can be given any mixture. ALL_MOVES - CUTS is 14, everything but
// cutting; taking away works only while the bit is set.
enum Moves { CUTS = 1, SURFS = 2, STIRS = 4, CLIMBS = 8, ALL_MOVES = 15 };

Spot spotOf(const Table& event) {
  return {event.get("x"_n).integer(), event.get("y"_n).integer()};
}

Spot beside(Spot at, int way) {
  return {at.first + AROUND[way].first, at.second + AROUND[way].second};
}

// The blocks in the cache are not the last word for such a map, so a warp that looks walled up
// there may still open.
bool changesTiles(const Table& map) {
  return std::ranges::any_of(recordsOf(map.table("callbacks"_n)),
                             [](const Table& callback) { return callback.get("callback"_n).is("MAPCALLBACK_TILES"); });
}

// One map as a grid of cells, two to a block each way, with the people who stand in it. lets
// judges a single cell, step goes on from there to where the walker comes to rest, and reachedFrom
// floods the map with such steps. After construction only move changes anything.
class WalkedMap {
 public:
  WalkedMap(const Table& map, const Table& tilesets)
      : map_(map), kinds_(tilesets.table(map.get("tileset"_n)).table("collision"_n)) {
    for (const Table& object : recordsOf(map.table("objects"_n))) {
      const int movement = object.get("movement"_n).integer();
      // A ROCK does not block, nor does anybody with an event flag, who may be absent. Everybody
      // else does, even one who keeps hours, since those are not looked at.
      const bool breaks = movement == numberNamed(kirvane::gen2::MOVEMENT_TYPES, "ROCK");
      if (object.get("eventFlag"_n).absent() && !breaks) taken_.insert(spotOf(object));
    }
  }

  int kind(Spot at) const {
    const auto [x, y] = at;
    // Has to come before the lookup, which a negative cell would take outside the block list.
    // explore counts on VOID beyond the edge to find the seams.
    if (x < 0 || y < 0 || x >= across() || y >= down()) return collision("VOID");
    // Tables count from one. In a map 10 blocks wide across() is 20, and cell (5, 3) lies in block
    // 1 + 1 * 20 / 2 + 2 = 13, quarter 1 + 1 * 2 + 1 = 4. y / 2 must be rounded before it is
    // multiplied: 3 * 20 / 4 would give 15 in place of 10.
    const int block = map_.table("blocks"_n).get(1 + y / 2 * across() / 2 + x / 2).integer();
    return kinds_.table(1 + block).get(1 + y % 2 * 2 + x % 2).integer();
  }
  bool isLand(Spot at) const { return Permissions::isLand(kind(at)); }
  int across() const { return 2 * map_.get("width"_n).integer(); }
  int down() const { return 2 * map_.get("height"_n).integer(); }

  // Erasing a spot that nobody holds does nothing, so this also works for somebody with an event
  // flag, who was never in taken_.
  void move(Spot from, Spot to) {
    taken_.erase(from);
    taken_.insert(to);
  }

  // Where a step ends, once ledges, ice and moving floors have had their say.
  Spot step(Spot at, int way, int moves) const {
    // A ledge counts only when it is met in its own direction. Its cell is entered without asking
    // lets, and the loop then tries the cell behind it.
    if (Permissions::ledge(kind(beside(at, way))) == Direction(way)) at = beside(at, way);
    // Goes round again only on ice, which keeps the direction, or on a floor that carries, which
    // may turn it. Ordinary ground ends it after one cell. Without a ledge, a barred first cell
    // leaves the walker where he was.
    while (lets(beside(at, way), way, moves)) {
      at = beside(at, way);
      const auto carried = Permissions::push(kind(at)) ? Permissions::push(kind(at)) : Permissions::current(kind(at));
      if (!carried && kind(at) != collision("ICE")) break;
      if (carried) way = static_cast<int>(*carried);
    }
    return at;
  }

  // Around everybody who is always there.
  std::set<Spot> reachedFrom(std::vector<Spot> open, int moves) const {
    // The starting spots count as reached whatever lies on them, so a door need not be land
    // itself.
    std::set<Spot> reached(open.begin(), open.end());
    while (!open.empty()) {
      const Spot from = open.back();
      open.pop_back();
      for (int way = 0; way < 4; way++) {
        // insert tells whether the spot is new, so each is opened once and the flood ends even
        // where paths run in a circle. A blocked step gives back its own start, which is already
        // in. Cells that one merely slides over are not recorded.
        if (const Spot next = step(from, way, moves); reached.insert(next).second) open.push_back(next);
      }
    }
    return reached;
  }

 private:
  bool lets(Spot at, int way, int moves) const {
    const int byte = kind(at);
    // A mask of which every bit must be held: a whirlpool wants 2 | 4 = 6, a waterfall 2 on the
    // way down and 2 | 8 = 10 on the way up. Both are named ahead of the surfable test, so that it
    // cannot settle them with SURFS alone.
    const int needed = byte == collision("SAPLING")     ? CUTS
                       : byte == collision("WHIRLPOOL") ? SURFS | STIRS
                       : byte == collision("WATERFALL") ? SURFS | (Direction(way) == Direction::up ? CLIMBS : 0)
                       : Permissions::surfable(byte)    ? SURFS
                                                        : 0;
    // Where a move is needed isLand is not asked, and where none is it decides alone. Somebody
    // standing there bars both.
    return !taken_.contains(at) && (needed ? (moves & needed) == needed : isLand(at));
  }

  Table map_, kinds_;
  std::set<Spot> taken_;
};

// explore floods one map from one spot, then calls itself for whatever lies behind the warps and
// seams it came to. All of it is gathered by map id in a single Reached.
class Region : public EachEdition {
 protected:
  using Reached = std::map<std::string, std::set<Spot>>;

  // Through warps and over seams.
  void explore(Reached& reached, const std::string& id, Spot start, int moves) const {
    // This ends the recursion: found always holds start, so each call that gets past here adds a
    // spot. Nothing is lost by returning, since what a reached spot leads to is explored in the
    // same run with the same moves.
    if (reached[id].contains(start)) return;
    const Table map = maps.table(Value(id));
    const WalkedMap walked(map, tilesets);
    const std::set<Spot> found = walked.reachedFrom({start}, moves);
    reached[id].insert(found.begin(), found.end());
    for (const Table& warp : recordsOf(map.table("warps"_n))) {
      const Table arrival = arrivalOf(warp);
      if (found.contains(spotOf(warp)) && !arrival.absent())
        explore(reached, warp.get("destMap"_n).text(), spotOf(arrival), moves);
    }
    for (int way = 0; way < 4; way++) {
      const Table seam = map.table("connections"_n).table(Value(SIDES[way]));
      const int x = seam.get("xOffset"_n).integer(), y = seam.get("yOffset"_n).integer();
      // An empty set stands in when the map has no neighbour on this side.
      for (const Spot& at : seam.absent() ? std::set<Spot>() : found) {
        if (walked.kind(beside(at, way)) != collision("VOID")) continue;
        // The outermost row or column on the side in question: down() - 1 for south, across() - 1
        // for east, 0 for north and west.
        const bool vertical = way < 2,
                   atTheEdge = (vertical ? at.second : at.first) == (way == 0   ? walked.down() - 1
                                                                     : way == 3 ? walked.across() - 1
                                                                                : 0);
        // Along the seam the offset is added, across it the offset is the row or column of
        // arrival. Leaving south at x = 6 with offsets -4 and 0 leads to (2, 0). The landing is
        // not judged here; HasLandOnBothSidesOfEachSeam does that for land.
        if (atTheEdge)
          explore(reached, seam.get("mapId"_n).text(), vertical ? Spot{at.first + x, y} : Spot{x, at.second + y},
                  moves);
      }
    }
  }

  // The spawns share one result, the union of their walks, so a later one stops at once where an
  // earlier has been.
  Reached reachedFrom(std::initializer_list<const char*> spawns, int moves) {
    const Table all = imported.module("landmarks").table("spawns"_n);
    Reached reached;
    for (const char* spawn : spawns)
      explore(reached, all.table(Value(spawn)).get("map"_n).text(), spotOf(all.table(Value(spawn))), moves);
    return reached;
  }

  // None for the way out of a lift.
  Table arrivalOf(const Table& warp) const {
    return maps.table(warp.get("destMap"_n)).table("warps"_n).table(warp.get("destWarp"_n));
  }

  const Table maps = imported.module("maps"), tilesets = imported.module("tilesets");
};

TEST_P(Region, LetsOneWalkToEveryWarpPersonAndSign) {
  const Reached fromTheRoad = reachedFrom({"SPAWN_HOME", "SPAWN_SALTREACH"}, ALL_MOVES);
  for (const auto& [id, value] : maps.entries()) {
    SCOPED_TRACE(id.text());
    const Table map(value), warps = map.table("warps"_n);
    const WalkedMap walked(map, tilesets);
    // Into the others a script leads, or somebody who steps aside.
    std::vector<Spot> doors;
    for (const Table& warp : recordsOf(warps)) doors.push_back(spotOf(warp));
    // A map without warps is entered from the cell below its first person.
    if (doors.empty()) doors.push_back(beside(spotOf(map.table("objects"_n).table(1)), 0));
    const std::set<Spot> reached =
        fromTheRoad.contains(id.text()) ? fromTheRoad.at(id.text()) : walked.reachedFrom(doors, ALL_MOVES);
    // Whether one can stand on some side of the spot, or across a counter from it: a clerk at (5,
    // 3) behind a counter at (5, 4) is faced from (5, 5).
    const auto isFaced = [&](Spot at) {
      return std::ranges::any_of(std::views::iota(0, 4), [&](int way) {
        const Spot next = beside(at, way);
        return reached.contains(walked.kind(next) == collision("COUNTER") ? beside(next, way) : next);
      });
    };
    for (const Table& warp : recordsOf(warps)) {
      // A wall that a script opens.
      if (walked.kind(spotOf(warp)) == collision("SOLID") && changesTiles(map) && isFaced(spotOf(warp))) continue;
      const Table arrival = arrivalOf(warp);
      const Table there = maps.table(warp.get("destMap"_n));
      // A warp whose other end is a hole is where the fall ends. Its own cell need not be a warp.
      const bool isLanding = !arrival.absent() && WalkedMap(there, tilesets).kind(spotOf(arrival)) == collision("HOLE");
      EXPECT_TRUE(isLanding || Permissions::isWarp(walked.kind(spotOf(warp)))) << testing::PrintToString(spotOf(warp));
      // Somebody right below a door may keep it shut, and then it is enough that one can walk up
      // to that person.
      const bool isGuarded = std::ranges::any_of(recordsOf(map.table("objects"_n)), [&](const Table& object) {
        return spotOf(object) == beside(spotOf(warp), 0) && isFaced(spotOf(object));
      });
      EXPECT_TRUE(reached.contains(spotOf(warp)) || isGuarded) << testing::PrintToString(spotOf(warp));
      // Only the map is compared, not which of its warps one comes back by. An arrival that leads
      // to no warp itself is exempt.
      if (!arrival.absent() && !arrivalOf(arrival).absent()) {
        EXPECT_EQ(arrival.get("destMap"_n).text(), id.text());
      }
    }
    for (const Name& list : {"objects"_n, "bgEvents"_n}) {
      for (const Table& event : recordsOf(map.table(list)))
        EXPECT_TRUE(isFaced(spotOf(event))) << testing::PrintToString(spotOf(event));
    }
  }
}

// One who has walked up to the player stays there, and may cut off a nook at most.
TEST_P(Region, HasNoTrainerWhoEndsUpInTheOnlyWay) {
  constexpr int FACE_DOWN = numberNamed(kirvane::gen2::MOVEMENT_TYPES, "FACE_DOWN");
  constexpr size_t NOOK = 3;
  for (const auto& [id, map] : maps.entries()) {
    for (const Table& object : recordsOf(Table(map).table("objects"_n))) {
      // The four facing movements are numbered in the order of AROUND, so the difference is the
      // way looked, and any other movement falls outside 0 to 3.
      const int way = object.get("movement"_n).integer() - FACE_DOWN;
      if (object.table("trainer"_n).absent() || way < 0 || way > 3) continue;
      const WalkedMap before(Table(map), tilesets);
      Spot stop = beside(spotOf(object), way);
      // With a sight of 3 the trainer may walk 1 or 2 cells, to a player 2 or 3 away. With a sight
      // of 1 the player is already next to the trainer and nothing is tried.
      for (int left = object.get("sight"_n).integer(); left > 1; left--, stop = beside(stop, way)) {
        const Spot player = beside(stop, way);
        if (!before.isLand(stop) || !before.isLand(player)) break;
        // A fresh copy for each stop, or the earlier stops would stay taken as well.
        WalkedMap after = before;
        after.move(spotOf(object), stop);
        // Counted from where the player stands, with nothing but CUTS. If 120 cells were open
        // before, 117 still pass and 116 do not.
        EXPECT_GE(after.reachedFrom({player}, CUTS).size() + NOOK, before.reachedFrom({player}, CUTS).size())
            << id.text() << " " << testing::PrintToString(stop);
      }
    }
  }
}

// Each walk must reach last as well as miss barred, or one that got stuck at its spawn would pass
// for a barrier. FLY and the battle are given ALL_MOVES, since Moves has no bit for what they
// want.
TEST_P(Region, HasNoWayAroundWhatWantsAMove) {
  const struct {
    const char *wanted, *from;
    int moves;
    const char *last, *barred;
  } CASES[] = {{"CUT", "SPAWN_HOME", ALL_MOVES - CUTS, "MILL_WAY", "WHISPER_CAVE"},
               {"STRENGTH", "SPAWN_HOME", CUTS, "WHISPER_CAVE_B1F", "TUSKWELL_TOWN"},
               {"FLY", "SPAWN_HOME", ALL_MOVES, "CROSS_WAY", "SALTREACH_LAKE"},
               {"SURF", "SPAWN_SALTREACH", ALL_MOVES - SURFS, "TUSKWELL_GYM", "LEAGUE_ROAD"},
               {"WHIRLPOOL", "SPAWN_SALTREACH", ALL_MOVES - STIRS, "OSMIRAS_CHAMBER", "LEAGUE_ROAD"},
               {"WATERFALL", "SPAWN_SALTREACH", ALL_MOVES - CLIMBS, "OSMIRAS_CHAMBER", "LEAGUE_ROAD"},
               {"a battle", "SPAWN_SALTREACH", ALL_MOVES, "LEAGUE_ROOM", "CHAMPIONS_ROOM"}};
  for (const auto& one : CASES) {
    const Reached reached = reachedFrom({one.from}, one.moves);
    EXPECT_TRUE(reached.contains(one.last) && !reached.contains(one.barred)) << one.wanted;
  }
}

// One may sell all, lose all fights and release everybody but one. The coins that a wild monster scatters are the
// winner's, and so pay for balls again and again.
TEST_P(Region, LeavesNobodyStrandedWithoutMoneyAndMoves) {
  const Table species = imported.module("kirvane"), moves = imported.module("moves");
  const Table grass = imported.module("encounters").table("grass"_n);
  for (const char* spawn :
       {"SPAWN_HOME", "SPAWN_ARDMOOR", "SPAWN_TUSKWELL", "SPAWN_MERRICK", "SPAWN_SALTREACH", "SPAWN_VALDRA"}) {
    // Begun anew for each spawn, so that none is helped by what another can reach.
    std::set<std::string> found;
    for (const auto& [id, cells] : reachedFrom({spawn}, 0)) {
      if (id.ends_with("_MART")) found.insert("a shop");
      for (const auto& [time, slots] : grass.table(Value(id)).table("slots"_n).entries()) {
        for (const Table& slot : recordsOf(Table(slots))) {
          const kirvane::gen2::Species kind(species.table(slot.get("species"_n)));
          for (const Value& move : ListOf<Value>(kind.get("tmhm"_n))) found.insert(move.text());
          // Coins want more than a species that could learn the move: it has to come with the
          // level at which the slot has it.
          for (const auto& move : kirvane::gen2::Mon::movesAtLevel(kind, slot.get("level"_n).integer(), moves))
            if (moves.table(Value(move.id())).get("effect"_n).is("EFFECT_PAY_DAY")) found.insert("coins");
        }
      }
    }
    for (const char* needed : {"a shop", "coins", "CUT", "STRENGTH", "FLY", "SURF", "WHIRLPOOL", "WATERFALL"})
      EXPECT_TRUE(found.contains(needed)) << spawn << " lacks " << needed;
  }
}

TEST_P(Region, HasLandOnBothSidesOfEachSeam) {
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
        // Cells that are not land on this side are passed over. One that is land only over there
        // shows up when the other map's own connection, if it has one, has its turn.
        if (!here.isLand(edge)) continue;
        EXPECT_TRUE(there.isLand(vertical ? Spot{along + x, y} : Spot{x, along + y}))
            << id.text() << " " << side << " " << along;
        crossings++;
      }
      // Without this a seam of nothing but walls and water would pass untested.
      EXPECT_GT(crossings, 0) << id.text() << " " << side;
    }
  }
}

// The bodies of TEST_P run only for the parameters given here.
INSTANTIATE_TEST_SUITE_P(, Region, SECOND_GENERATION);

}  // namespace
}  // namespace kirvane::cartridge::gen2
