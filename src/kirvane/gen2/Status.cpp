/*
 * Defines the built-in status conditions and answers questions about them: labels, weakened stats,
 * heal classes and cure texts. One table, STATUSES, describes them with plain functions;
 * `recordOf` turns each row into a record whose hooks unpack loosely typed arguments and call
 * those functions. `builtIn` collects the records, and `recordFor` looks a status up among them
 * and the dataset's, which is the way most other lookups take.
 */
#include "kirvane/gen2/Status.h"

#include <algorithm>

#include "base/Method.h"
#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

// Both are one in so many: a paralysed monster loses its move 1 time in 4, a frozen one thaws 1
// time in 5.
constexpr int PARALYSIS_SKIP_CHANCE = 4, THAW_CHANCE = 5;
constexpr const char* HURT_BY_POISON = " is hurt by poison!";

// Takes at least 1 HP: an eighth of 100 is 12, an eighth of 5 is 1. The upper bound keeps the cast
// within an int.
int part(double whole, int divisor) {
  return static_cast<int>(std::clamp(whole / divisor, 1.0, 1e8));
}

// Before a move.

bool sleeperActs(AilingBattle& battle, Monster monster, const std::string& name) {
  // Counts down before looking, so a counter of 2 costs one move and the monster wakes and acts on
  // the next. A missing counter reads as 0 and wakes it at once.
  monster.sleepTurns(monster.sleepTurns() - 1);
  if (monster.sleepTurns() > 0) return battle.say(name + " is fast asleep!"), false;
  return battle.shakeOff(monster, name + " woke up!"), true;
}

bool paralysedActs(AilingBattle& battle, Monster, const std::string& name) {
  if (battle.dice().below(PARALYSIS_SKIP_CHANCE) != 0) return true;
  return battle.say(name + "'s fully paralyzed!"), false;
}

bool frozenActs(AilingBattle& battle, Monster monster, const std::string& name) {
  if (battle.dice().below(THAW_CHANCE) != 0) return battle.say(name + " is frozen solid!"), false;
  // Thawing doesn't cost the turn: it moves straight away.
  return battle.shakeOff(monster, name + " thawed out!"), true;
}

// At the end of a turn.

int eighth(Monster, double mostHp) {
  return part(mostHp, 8);
}

int moreEachTurn(Monster monster, double mostHp) {
  // The count is read before it is raised, so 160 HP lose 10, then 20, then 30. Multiplying before
  // dividing keeps the fractions: the fourth turn takes 25 of 100 HP, not four times 6. The
  // getter's upper limit leaves room for the increment.
  const int times = monster.toxicCounter();
  monster.toxicCounter(times + 1);
  return part(mostHp * times, 16);
}

// When it lands.

void countSleep(AilingBattle& battle, Monster monster) {
  // Gives 2 to 7, or 2 to 4 in the tower. As `sleeperActs` counts down first, that is 1 to 6 lost
  // moves, or 1 to 3.
  monster.sleepTurns(2 + battle.dice().below(battle.isInTower() ? 3 : 6));
}

void countPoison(AilingBattle&, Monster monster) {
  monster.toxicCounter(1);
}

// A null function or text means that the status has no such effect, and `recordOf` then leaves out
// the matching hook. `priority` counts only together with `beforeMove`, and `weakensBy` is the
// divisor for the stat in `weakens`.
struct BuiltInStatus {
  const char *id, *label, *inflictText;
  const char *healClass = nullptr, *cured = nullptr;
  int catchBonus = 0;
  void (*onInflict)(AilingBattle&, Monster) = nullptr;
  int priority = 0;
  bool (*beforeMove)(AilingBattle&, Monster, const std::string& name) = nullptr;
  int (*damage)(Monster, double mostHp) = nullptr;
  const char* hurts = nullptr;
  const char* weakens = nullptr;
  int weakensBy = 1;
};

// Poison has to stay ahead of toxic: both heal as "psn", and `curedText` takes the first match,
// while toxic has no cure text of its own.
constexpr BuiltInStatus STATUSES[] = {
    {.id = Status::SLEEP,
     .label = Strings::source("SLP"),
     .inflictText = " fell asleep!",
     .healClass = "slp",
     .cured = Strings::source("%s\nwoke up."),
     .catchBonus = 10,
     .onInflict = countSleep,
     .priority = 40,
     .beforeMove = sleeperActs},
    {.id = Status::POISON,
     .label = Strings::source("PSN"),
     .inflictText = " was poisoned!",
     .healClass = "psn",
     .cured = Strings::source("%s's\ncured of poison."),
     .damage = eighth,
     .hurts = HURT_BY_POISON},
    {.id = Status::TOXIC,
     .label = Strings::source("PSN"),
     .inflictText = " was badly poisoned!",
     .healClass = "psn",
     .onInflict = countPoison,
     .damage = moreEachTurn,
     .hurts = HURT_BY_POISON},
    {.id = Status::PARALYZE,
     .label = Strings::source("PAR"),
     .inflictText = " is paralyzed! It may be unable to move!",
     .healClass = "par",
     .cured = Strings::source("%s's\nrid of paralysis."),
     .priority = 10,
     .beforeMove = paralysedActs,
     .weakens = "speed",
     .weakensBy = 4},
    {.id = Status::BURN,
     .label = Strings::source("BRN"),
     .inflictText = " was burned!",
     .healClass = "brn",
     .cured = Strings::source("%s's\nburn was healed."),
     .damage = eighth,
     .hurts = " is hurt by its burn!",
     .weakens = "attack",
     .weakensBy = 2},
    {.id = Status::FREEZE,
     .label = Strings::source("FRZ"),
     .inflictText = " was frozen solid!",
     .healClass = "frz",
     .cured = Strings::source("%s\nwas defrosted."),
     .catchBonus = 10,
     .priority = 30,
     .beforeMove = frozenActs},
};

AilingBattle& battleOf(const Value& face) {
  if (AilingBattle* battle = objectOf<AilingBattle>(face)) return *battle;
  throw Error("a battle was expected");
}

Table recordOf(const BuiltInStatus& status) {
  // The intended bonus is never under 5: sleep and freeze keep their 10, and the others go from 0
  // to 5.
  Table record = Table::make({{"id"_n, status.id},
                              {"label"_n, status.label},
                              {"hudLabel"_n, status.label},
                              {"healClass"_n, status.healClass},
                              {"inflictText"_n, status.inflictText},
                              {"catchBonus"_n, status.catchBonus},
                              {"catchBonusIntended"_n, std::max(status.catchBonus, 5)}});
  // The hooks hold a reference to the row, so `status` must be an element of STATUSES, which lives
  // as long as the program, and not a temporary.
  if (status.onInflict)
    record.set(StatusRecord::ON_INFLICT, Function([&status](const Values& given) {
                 // The comma lets a call without a result stand in a return that hands back an
                 // empty list.
                 return status.onInflict(battleOf(given[0]), Monster(given[1])), Values{};
               }));
  if (status.beforeMove) {
    record.set("beforeMovePriority"_n, status.priority);
    record.set(StatusRecord::BEFORE_MOVE, Function([&status](const Values& given) {
                 return Values{status.beforeMove(battleOf(given[0]), Monster(given[1]), given[2].text())};
               }));
  }
  if (status.damage)
    record.set(StatusRecord::RESIDUAL, Function([&status](const Values& given) {
                 // Hands back the damage and the line to say with it. The battle in the first
                 // argument isn't needed; a maximum HP that is no finite number counts as 1.
                 return Values{status.damage(Monster(given[1]), given[2].finite(1)), status.hurts};
               }));
  if (status.weakens)
    record.set("statPenalty"_n, Table::make({{"stat"_n, status.weakens}, {"div"_n, status.weakensBy}}));
  return record;
}

}  // namespace

int StatusRecord::penalized(std::string_view stat, int value) const {
  const Table penalty = table("statPenalty"_n);
  if (penalty.get("stat"_n).text() != stat) return value;
  // A speed of 100 under paralysis becomes 25, and 3 becomes 1 instead of 0. The inner bound turns
  // a missing divisor into 1, which avoids dividing by zero.
  return std::max(1, value / std::max(1, penalty.get("div"_n).integer()));
}

const BuiltInRecords& Status::builtIn() {
  // Built on a thread's first call and kept for that thread, so the returned reference must not be
  // handed to another thread that may outlive it.
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made("status");
    for (const BuiltInStatus& status : STATUSES) made.add(status.id, recordOf(status));
    // Confusion is added by hand because it is no row of STATUSES: it gets no hooks and no heal
    // class.
    made.add(CONFUSE, Table::make({{"id"_n, CONFUSE},
                                   {"label"_n, "CONFUSED"},
                                   {"inflictText"_n, " became confused!"},
                                   {"substatus"_n, true}}));
    return made;
  }();
  return records;
}

StatusRecord Status::recordFor(const Table& data, std::string_view status) {
  // No status gives an empty record, which is how `penalized` leaves a healthy monster's stat as
  // it is.
  return status.empty() ? StatusRecord() : StatusRecord(builtIn().findOrOurs(Data(data).statuses(), status));
}

std::string Status::hudLabelFor(const Table& data, const std::string& status) {
  const StatusRecord record = recordFor(data, status);
  // Falls back from the short label to the ordinary one, and then to the id itself.
  return record.hudLabel().value_or(record.label().value_or(status));
}

int Status::penalized(const Table& data, const Monster& monster, std::string_view stat, int value) {
  return recordFor(data, monster.status().value_or("")).penalized(stat, value);
}

std::optional<std::string> Status::healClassOf(const Table& data, const std::string& status) {
  const std::string name = lowerCase(status);
  // Accepts an id or a heal class in any case, so "PSN", "poison" and "toxic" all give "psn". The
  // built-in rows are asked before the dataset.
  for (const BuiltInStatus& known : STATUSES)
    if (name == known.id || name == known.healClass) return known.healClass;
  if (name == "paralysis") return recordFor({}, PARALYZE).healClass();
  const StatusRecord record = recordFor(data, status);
  // The spelling as given goes first, since a dataset's id may contain capitals; the lower-case
  // form is the second try.
  return record.healClass() ? record.healClass() : recordFor(data, name).healClass();
}

const char* Status::curedText(std::string_view healClass) {
  const auto status = std::ranges::find(STATUSES, healClass, &BuiltInStatus::healClass);
  // A class that no built-in status has gets a general text.
  return status == std::end(STATUSES) ? Strings::source("%s's\nhealth returned.") : status->cured;
}

}  // namespace kirvane::gen2
