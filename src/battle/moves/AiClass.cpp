/*
 * Supplies the built-in records that steer a trainer's choices: a table of classes with their item
 * or switch habits, and three layers that score moves. AiClass::builtIn() turns both into records
 * once and keeps them, and AiClass::in() looks an id up there together with the dataset's own
 * table. A layer starts as a plain function that gives a number to add, and recordOfLayer() wraps
 * it into a function on a ScoringView, a move and a running score. A negative number favours the
 * move.
 */
#include "battle/moves/AiClass.h"

#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/TypeChart.h"

namespace kirvane {

namespace {

// A 0 leaves the field out.
struct ClassRow {
  const char* id;
  // A chance of 64 is thus one in four, and 128 one in two.
  int uses, chance;
  const char* item;  // none: it switches
  int hpBelow = 0, switchBelow = 0, switchChance = 0;
  bool onStatus = false;
};

constexpr ClassRow AI_CLASSES[] = {
    {"OPP_JUGGLER", 3, 64, nullptr},
    {"OPP_BLACKBELT", 2, 32, "X_ATTACK"},
    {"OPP_COOLTRAINER_M", 2, 64, "X_ATTACK"},
    {"OPP_COOLTRAINER_F", 1, 0, "HYPER_POTION", 10, 5},
    // The gyms' leaders.
    {.id = "OPP_ROWDEN", .uses = 5, .item = "FULL_HEAL", .onStatus = true},
    {"OPP_MARISSE", 1, 64, "X_DEFEND"},
    {"OPP_VOLLEN", 1, 64, "X_SPEED"},
    {"OPP_IVERNE", 1, 128, "SUPER_POTION", 10},
    {"OPP_NOXLEY", 2, 64, "X_ATTACK"},
    {"OPP_SEREVA", 1, 64, "HYPER_POTION", 10},
    {"OPP_ASHGAR", 2, 64, "SUPER_POTION"},
    {"OPP_MORDECK", 1, 64, "GUARD_SPEC"},
    // The league, and the rival.
    {"OPP_ISMELDE", 2, 128, "SUPER_POTION", 5},
    {"OPP_BRUGOR", 2, 64, "X_DEFEND"},
    {.id = "OPP_OMBRINE", .uses = 2, .chance = 128, .item = "SUPER_POTION", .hpBelow = 4, .switchChance = 20},
    {"OPP_DRAYVEN", 1, 128, "HYPER_POTION", 5},
    {"OPP_TULM2", 1, 32, "POTION", 5},
    {"OPP_TULM3", 1, 32, "FULL_RESTORE", 5},
};

Table recordOfClass(const ClassRow& row) {
  // Fields are left out, not stored as 0, so that the optional getters of AiClass come back empty
  // for them. A row without an item, such as OPP_JUGGLER, gets a true switch instead. The uses are
  // stored as they are.
  const auto ifSet = [](auto value) { return value ? Value(value) : Value(); };
  return Table::make({{"uses"_n, row.uses},
                      {"chance"_n, ifSet(row.chance)},
                      {"item"_n, ifSet(row.item)},
                      {"switch"_n, ifSet(!row.item)},
                      {"hpBelow"_n, ifSet(row.hpBelow)},
                      {"switchBelow"_n, ifSet(row.switchBelow)},
                      {"switchChance"_n, ifSet(row.switchChance)},
                      {"onStatus"_n, ifSet(row.onStatus)}});
}

constexpr std::string_view STATUS_EFFECTS[] = {"EFFECT_01", "SLEEP_EFFECT", "POISON_EFFECT", "PARALYZE_EFFECT"};
// One of these among the user's moves is enough for knowsBetter(), whatever its type.
constexpr std::string_view TYPE_BLIND_EFFECTS[] = {"SUPER_FANG_EFFECT", "SPECIAL_DAMAGE_EFFECT", "FLY_EFFECT"};
constexpr std::string_view ENCOURAGED_EFFECTS[] = {
    "ATTACK_UP1_EFFECT",     "DEFENSE_UP1_EFFECT",   "SPEED_UP1_EFFECT",    "SPECIAL_UP1_EFFECT",
    "ACCURACY_UP1_EFFECT",   "EVASION_UP1_EFFECT",   "PAY_DAY_EFFECT",      "SWIFT_EFFECT",
    "ATTACK_DOWN1_EFFECT",   "DEFENSE_DOWN1_EFFECT", "SPEED_DOWN1_EFFECT",  "SPECIAL_DOWN1_EFFECT",
    "ACCURACY_DOWN1_EFFECT", "EVASION_DOWN1_EFFECT", "CONVERSION_EFFECT",   "HAZE_EFFECT",
    "ATTACK_UP2_EFFECT",     "DEFENSE_UP2_EFFECT",   "SPEED_UP2_EFFECT",    "SPECIAL_UP2_EFFECT",
    "ACCURACY_UP2_EFFECT",   "EVASION_UP2_EFFECT",   "HEAL_EFFECT",         "TRANSFORM_EFFECT",
    "ATTACK_DOWN2_EFFECT",   "DEFENSE_DOWN2_EFFECT", "SPEED_DOWN2_EFFECT",  "SPECIAL_DOWN2_EFFECT",
    "ACCURACY_DOWN2_EFFECT", "EVASION_DOWN2_EFFECT", "LIGHT_SCREEN_EFFECT", "REFLECT_EFFECT"};

// Each layer gives what it adds to a move's score.

int avoidSecondStatus(const ScoringView& view, const MoveDef& move) {
  // Power must be 0 as well, so a damaging move that shares one of these effects is not held back.
  // Against a target that has a status, a score of 10 becomes 15.
  const bool onlyStatus = move.power() == 0 && std::ranges::count(STATUS_EFFECTS, move.effect()) > 0;
  return onlyStatus && view.target().mon().status() ? 5 : 0;
}

int setUpOnSecondTurn(const ScoringView& view, const MoveDef& move) {
  return view.encourageTurn() && std::ranges::count(ENCOURAGED_EFFECTS, move.effect()) > 0 ? -1 : 0;
}

// Asks only whether there is an alternative, not whether it fares better against this target: a
// damaging move of another type will do. The judged move is among those looked at, but its own
// type can't count for it.
bool knowsBetter(const ScoringView& view, const MoveDef& judged) {
  for (const MoveSlot& slot : view.user().curMoves()) {
    const MoveDef other = MoveDef::in(view.data(), slot.id());
    if (std::ranges::count(TYPE_BLIND_EFFECTS, other.effect()) > 0) return true;
    if (other.power() > 0 && other.type() != judged.type()) return true;
  }
  return false;
}

// As on the cartridge, it looks no further than the first row that fits, and never at the move's power.
int mindTypes(const ScoringView& view, const MoveDef& move) {
  // With two target types, a first row above neutral gives -1 even if the second row is below it.
  // A first row below neutral gives 1 only when knowsBetter() finds something else to use.
  const std::vector<int> rows = TypeChart::rows(move.type(), view.target().curTypes());
  if (rows.empty() || rows[0] == TypeChart::NEUTRAL) return 0;
  return rows[0] > TypeChart::NEUTRAL ? -1 : knowsBetter(view, move) ? 1 : 0;
}

Table recordOfLayer(int (*adds)(const ScoringView&, const MoveDef&)) {
  // The new total is returned, not the addend: a score of 10 and an addend of -1 give 9.
  const Function score([adds](const Values& given) {
    return Values{given[2].number() + adds(ScoringView(given[0]), MoveDef(given[1]))};
  });
  return Table::make({{"kind"_n, "layer"}, {AiClass::SCORE, score}});
}

}  // namespace

const BuiltInRecords& AiClass::builtIn() {
  // Each thread builds its own set at its first call, and the reference stays good until that
  // thread ends.
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made("scoring layer");
    for (const ClassRow& row : AI_CLASSES) made.add(row.id, recordOfClass(row));
    made.add("LAYER_1", recordOfLayer(avoidSecondStatus));
    made.add("LAYER_2", recordOfLayer(setUpOnSecondTurn));
    made.add("LAYER_3", recordOfLayer(mindTypes));
    return made;
  }();
  return records;
}

// The target is the player's battler whoever the user is, so a view fits only a user on the other
// side. An absent rng is replaced by the game's own.
ScoringView ScoringView::make(const BattleBasics& battle, const Battler& user, const Rng& rng, bool encourageTurn) {
  return ScoringView(Table::make({{"battle"_n, battle},
                                  {"user"_n, user},
                                  {"target"_n, battle.player()},
                                  {"data"_n, battle.data()},
                                  {"rng"_n, rng.absent() ? Rng::game() : rng},
                                  {"encourageTurn"_n, encourageTurn}}));
}

}  // namespace kirvane
