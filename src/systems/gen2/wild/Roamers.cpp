/*
 * Moves the roaming monsters from route to route and carries their state in and out of battles.
 * The save holds one row for each, and a row's position is its number. Each move goes through
 * `moveAll`, which asks a route net built from the encounter data for the destination and then
 * records the player's map. A battle begins from the slot's HP and DVs, and its end either clears
 * the slot or stores the HP and moves everybody on.
 */
#include "systems/gen2/wild/Roamers.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Roles.h"

namespace kirvane::gen2 {

namespace {

// Rolls that can't be used are drawn again. These limits end the loop where no roll can succeed,
// as on a net whose only route is the player's map.
constexpr int MOST_MOVE_TRIES = 64, MOST_JUMP_TRIES = 32;

// For a cache without routes and roamers of its own. Routes are named by their row, from 1.
constexpr struct {
  const char* map;
  // Rows of `MAPS` counted from 1; unused places are 0 and are skipped.
  int to[4];
} MAPS[] = {
    {"HERON_WAY", {2, 16}},       {"ALDER_WAY", {1, 3}},        {"MILL_WAY", {2, 4, 8}}, {"BRACKEN_WAY", {8, 3, 5}},
    {"TUSK_WAY", {4, 6}},         {"HIVE_WAY", {5, 7}},         {"PARK_WAY", {6, 8}},    {"CROSS_WAY", {7, 3, 4, 9}},
    {"LANTERN_WAY", {8, 10, 12}}, {"PASTURE_WAY", {9, 11, 12}}, {"SALT_WAY", {10}},      {"ANVIL_WAY", {13, 14, 9, 10}},
    {"TARN_WAY", {12, 14}},       {"RIME_WAY", {12, 13, 15}},   {"CREST_WAY", {14, 16}}, {"SCREE_WAY", {15, 1}}};
// The number is the starting route, again as a row from 1: 12 is ANVIL_WAY.
constexpr std::pair<const char*, int> SPECIES[] = {
    {roles::ROAMERS[0], 12}, {roles::ROAMERS[1], 9}, {roles::ROAMERS[2], 10}};

// The order of the routes, and of the ways out of each, decides what a roll means.
class RouteNet {
 public:
  explicit RouteNet(const Table& encounters) {
    for (const Table& row : recordsOf(encounters.table("roamMaps"_n))) {
      Route& route = routes_.emplace_back(Route{row.get("map"_n).text()});
      for (const Value& map : ListOf<Value>(row.get("to"_n))) route.to.push_back(map.text());
    }
    // The built-in routes serve only when the data has none, and the two are never mixed. Either
    // way the net isn't empty, which `jumpOne` needs for its draw.
    if (!routes_.empty()) return;
    for (const auto& [map, to] : MAPS) {
      Route& route = routes_.emplace_back(Route{map});
      for (int row : to)
        if (row) route.to.push_back(MAPS[row - 1].map);
    }
  }

  // The player's map is ruled out, but not the route it comes from, so a jump can end where it
  // began.
  std::string jumpOne(const std::string& from, const std::string& playerMap, const Dice& dice) const {
    for (int tries = 0; tries < MOST_JUMP_TRIES; tries++)
      if (const Route& route = routes_.at(dice.below(routes_.size())); route.map != playerMap) return route.map;
    return from;
  }

  // One draw tells whether it jumps, and if not which way it goes.
  std::string moveOne(const std::string& from, const std::string& barred, const std::string& playerMap,
                      const Dice& dice) const {
    // On a route that the net doesn't know, the roamer stays and nothing is drawn.
    const auto route = std::ranges::find(routes_, from, &Route::map);
    for (int tries = 0; route != routes_.end() && tries < MOST_MOVE_TRIES; tries++) {
      // Of 32 results, 0 is a jump and the lowest two bits of the others name the way: 5 gives way
      // 1, the second. A way that doesn't exist or is barred costs another draw, and that draw may
      // be a jump as well. The player's own map is not ruled out for a step.
      const size_t roll = dice.byte() % 32, way = roll % 4;
      if (roll == 0) return jumpOne(from, playerMap, dice);
      if (way < route->to.size() && route->to[way] != barred) return route->to[way];
    }
    return from;
  }

 private:
  struct Route {
    std::string map;
    std::vector<std::string> to{};
  };
  std::vector<Route> routes_;
};

// The player's map at the last move of the roamers, and at the one before.
class MapMarks : public Record {
 public:
  using Record::Record;
  static constexpr Name KEY = "roamerMaps"_n;
  std::string last() const { return get("last"_n).text(); }
  // The old current map must be moved to `last` before it is overwritten.
  void shift(const std::string& playerMap) {
    set("last"_n, get("current"_n));
    set("current"_n, playerMap);
  }
};

// Only a known species without a map gets a starting route; another one without a map stays
// without, and so isn't active. HP of 0 marks it as not yet met.
Table unmetRoamer(const std::string& species, int level, std::string map) {
  for (const auto& [known, row] : SPECIES)
    if (map.empty() && species == known) map = MAPS[row - 1].map;
  return Table::make({{"species"_n, orAbsent(species)}, {"level"_n, level}, {"map"_n, orAbsent(map)}, {"hp"_n, 0}});
}

}  // namespace

void Roamers::Slot::hp(int left) {
  set("hp"_n, std::clamp(left, 0, MAX_STORED_HP));
}

// The row stays in the list, only emptied, so that the other roamers keep their numbers.
void Roamers::Slot::retire() {
  set("species"_n, {});
  set("map"_n, {});
  hp(0);
}

// Without force an existing list is left alone, which makes repeated calls harmless to it. With
// force all rows are replaced, and the HP and DVs of roamers still at large are lost too.
ListOf<Roamers::Slot> Roamers::init(bool force) {
  if (save_.absent() || (!force && !list().absent())) return list();
  Table slots = Table::make();
  for (const Slot& row : recordsOf<Slot>(Data(data_).encounters().table("roamMons"_n)))
    slots.append(unmetRoamer(row.species(), row.level(), row.map()));
  if (slots.empty())
    for (const auto& [species, row] : SPECIES) slots.append(unmetRoamer(species, LEVEL, ""));
  save_.set("roamers"_n, slots);
  return list();
}

bool Roamers::moveAll(const std::string& playerMap, const char* reason,
                      const std::function<std::string(const std::string&)>& destination) {
  const ListOf<Slot> slots = list();
  if (slots.absent()) return false;
  // Inactive slots are passed over but still counted. The destination is asked once for each
  // active slot, in order, so the slots share one sequence of draws.
  for (int index = 1; index <= slots.length(); index++) {
    Slot slot = slots.at(index);
    if (!slot.active()) continue;
    const std::string from = slot.map(), to = destination(from);
    // The map is stored before the event goes out, so a listener finds the slot on its new route.
    // One that stayed where it was sends no event.
    slot.map(to);
    if (to != from && Runtime::wants("roamer.moved"_n))
      Runtime::emit("roamer.moved"_n, Table::make({{"index"_n, index},
                                                   {"slot"_n, slot},
                                                   {"species"_n, slot.species()},
                                                   {"from"_n, from},
                                                   {"to"_n, to},
                                                   {"reason"_n, reason}}));
  }
  // The marks move on once for each call, even if no roamer changed its route, and only after all
  // destinations are settled.
  MapMarks(save_.block(MapMarks::KEY)).shift(playerMap);
  return true;
}

bool Roamers::update(const std::string& playerMap, const Dice& dice) {
  const RouteNet net(Data(data_).encounters());
  // Read before `moveAll` shifts the marks, so it is the map of two moves back: after moves on A
  // and B, a move on C bars A.
  const std::string barred = MapMarks(save_.get(MapMarks::KEY)).last();
  return moveAll(playerMap, "connection",
                 [&](const std::string& from) { return net.moveOne(from, barred, playerMap, dice); });
}

// A jump heeds only the player's present map, not the barred one, but it shifts the marks like a
// step.
bool Roamers::jumpAll(const std::string& playerMap, const Dice& dice) {
  const RouteNet net(Data(data_).encounters());
  return moveAll(playerMap, "jump", [&](const std::string& from) { return net.jumpOne(from, playerMap, dice); });
}

std::optional<Roamers::Hit> Roamers::checkEncounter(const std::string& map, bool onWater, const Dice& dice) const {
  if (onWater || list().absent()) return std::nullopt;
  // One byte decides both whether there is a meeting and with whom. A roll of 6 means slot 2,
  // while 8 has index 0 and 101 is too high, so both mean nobody. That leaves 75 rolls of 256, and
  // slots after the third are never met here. The roll is spent even if the chosen roamer is on
  // another map.
  const int roll = dice.byte(), index = roll % 4;
  const Slot slot = roll < 100 && index != 0 ? list().at(index) : Slot();
  if (!slot.active() || slot.map() != map) return std::nullopt;
  const Hit hit{index, slot.species(), slot.level()};
  if (Runtime::wants("roamer.encountered"_n))
    Runtime::emit("roamer.encountered"_n, Table::make({{"index"_n, index},
                                                       {"slot"_n, slot},
                                                       {"species"_n, hit.species},
                                                       {"level"_n, hit.level},
                                                       {"mapId"_n, map}}));
  return hit;
}

// The slot has a copy of the DVs, so that nothing in a battle can change what it remembers.
Monster Roamers::beginBattle(int index) {
  Slot slot = list().at(index);
  if (!slot.active()) return {};
  // Stored HP is the only sign of an earlier meeting. It decides whether the remembered DVs are
  // used again or an empty table is passed on.
  const bool met = slot.hp() > 0;
  Monster monster =
      Mon::make(data_, slot.species(), slot.level(), {.dvs = StatBlock(met ? Merge::deepCopy(slot.dvs()) : Table())});
  if (monster.absent()) return {};
  slot.dvs(Merge::deepCopy(Table(monster.dvs())));
  // At a later meeting the monster takes the stored HP, but no more than its maximum. At the first
  // one the slot takes the monster's maximum, which the setter caps at 255.
  met ? monster.hp(std::min(slot.hp(), monster.maxHp())) : slot.hp(monster.maxHp());
  return monster;
}

// A win or a catch retires the slot and moves nobody. After any other outcome the HP is kept and
// all roamers take a step, this one included. If the HP passed in is 0, the slot stays active but
// its next meeting counts as the first.
bool Roamers::endBattle(int index, std::string_view outcome, int hp, const std::string& playerMap, const Dice& dice) {
  Slot slot = list().at(index);
  if (!slot.active()) return false;
  if (outcome == "win" || outcome == "caught") {
    slot.retire();
    return true;
  }
  slot.hp(hp);
  return update(playerMap, dice);
}

// The list is checked first, so that no byte is drawn when there are no roamers. Otherwise one
// roll in 16 moves them.
bool Roamers::afterWildBattle(const std::string& playerMap, const Dice& dice) {
  return !list().absent() && dice.byte() % 16 == 0 && update(playerMap, dice);
}

}  // namespace kirvane::gen2
