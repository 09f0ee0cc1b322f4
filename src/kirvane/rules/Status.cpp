/*
 * Decides whether a battler may move, what wears it down after its turn, and how a status lands on
 * it or leaves it. The built-in statuses are rows of one constant table, which recordOf turns into
 * records of functions, so that built-in and modded statuses are called in the same way. Before a
 * move, a Gauntlet runs the checks in a fixed order and gathers their lines. The counters and
 * flags live on the battler and are spent as they are checked, so each entry point should run once
 * per turn.
 */
#include "kirvane/rules/Status.h"

#include "core/RomText.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane {

namespace {

using Reason = MoveCheck::Reason;

constexpr int FULL_PARALYSIS_CHANCE = 63, SELF_HIT_CHANCE = 128, LONGEST_SLEEP = 7;

// What stops a move.

MoveCheck stoppedBy(std::string line, Reason reason = Reason::other) {
  return {.canMove = false, .lines = {{std::move(line), reason}}};
}

// Counts the turn before judging it: 3 becomes 2 and the sleep goes on, 1 becomes 0 and the
// battler wakes. A missing or lower count is read as 1. Waking still costs the move, but its line
// has the reason `other`, so that nobody takes the battler to be asleep.
MoveCheck sleepOn(Battler battler, const Rng&, const Table& data) {
  const int left = std::max(battler.sleepTurns().value_or(1), 1) - 1;
  battler.sleepTurns(left);
  if (left > 0) return stoppedBy(Status::fastAsleepLine(data, battler.name()), Reason::asleep);
  battler.mon().cure();
  return stoppedBy(romText(data, "_WakesText", "%s\nwoke up!", {battler.name()}));
}

// Nothing is counted or rolled here, so a frozen battler stays so until something else cures it.
// The unused Rng keeps the signature that `beforeMove` in the table needs.
MoveCheck stayFrozen(Battler battler, const Rng&, const Table& data) {
  return stoppedBy(romText(data, "_StillFrozenText", "%s\nis frozen solid!", {battler.name()}));
}

// The empty result means that the battler may move and that there is nothing to say.
MoveCheck riskParalysis(Battler battler, const Rng& rng, const Table& data) {
  if (!rng.below(FULL_PARALYSIS_CHANCE)) return {};
  return stoppedBy(romText(data, "_TooNumbText", "%s's\nfully paralyzed!", {battler.name()}), Reason::paralyzed);
}

std::string heldLine(const Battler& battler, const Table& data) {
  return romText(data, "_HeldFastText", "%s\ncan't move!", {battler.name()});
}

// Clears the flag as it makes the line, so that one flinch costs one move. Call it only once the
// flag is known to be set.
std::string flinch(Battler battler, const Table& data) {
  battler.flinched(false);
  return romText(data, "_FlinchesText", "%s\nflinched!", {battler.name()});
}

// Asking uses up the skip: a second call in the same turn would answer false.
bool forfeits(Battler battler) {
  const bool skips = battler.skipMove();
  battler.skipMove(false);
  return skips;
}

// Our lists of lines say under `reasons` what each line stands for, so that it stays known when a mod's function passes
// them on, whatever their wording or language. Only a mod's own lines are told by their words.

Values answerOf(const MoveCheck& check) {
  // The reasons are kept by the line's text, inside the list itself. Two lines with the same text
  // would share the later one's reason.
  Table lines = Table::make(), reasons = lines.ensure("reasons"_n);
  for (const MoveCheck::Line& line : check.lines) {
    lines.append(line.text);
    reasons.set(Value(line.text), static_cast<int>(line.reason));
  }
  return {check.canMove, lines};
}

Reason reasonOf(const std::string& line, const Table& list) {
  // Tests for absence, not for truth, because `other` is stored as 0 and must count as known.
  // Otherwise such a line would go on to the search by words.
  if (const Value known = list.table("reasons"_n).get(Value(line)); !known.absent())
    return static_cast<Reason>(known.integer());
  if (line.find("is fast asleep") != line.npos) return Reason::asleep;
  if (line.find("is confused") != line.npos) return Reason::confused;
  return line.find("fully paralyzed") != line.npos ? Reason::paralyzed : Reason::other;
}

// One pass through all that may stop a move. Each check answers whether it has.
class Gauntlet {
 public:
  Gauntlet(const Battler& battler, const Rng& rng, const BattleBasics& battle)
      : battler_(battler), rng_(rng), battle_(battle), data_(battle.data()) {}

  // The order matters, since whatever stops the move leaves the later counters untouched. A
  // battler that sleeps on, for example, spends no turn of a hold, a disable or its confusion, and
  // keeps its flinch.
  MoveCheck run(const std::optional<std::string>& move) {
    if (forfeits(battler_)) return {.canMove = false};
    const auto id = battler_.mon().status();
    const StatusRecord record = Status::recordFor(battle_.statuses(), id);
    // Sleep at 40 and freeze at 30 come early, paralysis at 10 comes late, and a status at exactly
    // 20 is late too. Without a status the record is empty and `early` must be false, as `*id` is
    // read on the strength of it.
    const bool early = record.beforeMovePriority() > Status::VOLATILE_PRIORITY;
    if ((early && status(record, *id)) || held() || flinched()) return found_;
    // Counts before disabled() looks, so a disable that ends now no longer blocks the move of this
    // same turn.
    countDisable();
    // Hitting itself in confusion ends the pass, so paralysis is not rolled as well. A confused
    // battler that gets through can still be stopped by the other two, and then both lines are
    // shown.
    if (!confusion() && !disabled(move) && !early && id) status(record, *id);
    return found_;
  }

 private:
  void say(std::string line, Reason reason = Reason::other) { found_.lines.push_back({std::move(line), reason}); }
  // Returns true so that a check can end with it. Lines gathered earlier are kept.
  bool stop(std::string line) {
    say(std::move(line));
    found_.canMove = false;
    return true;
  }

  // Runs the record's own check. One that gives no answer stops nothing.
  bool status(const StatusRecord& record, const std::string& id) {
    const auto answer = Status::builtIn().call(record, id, StatusRecord::BEFORE_MOVE, {battler_, rng_, battle_});
    if (!answer) return false;
    battler_.mon().changeHp(0);  // a mod's function may write HP by itself
    for (const std::string& line : linesOf((*answer)[1])) say(line, reasonOf(line, Table((*answer)[1])));
    // Overwriting is fine here: a status is only asked while no earlier check has stopped the
    // move. A self-hit ends the pass even when the answer says that the battler can move.
    found_.canMove = (*answer)[0].truthy();
    found_.selfHit = (*answer)[2].truthy();
    return !found_.canMove || found_.selfHit;
  }

  // The last turn of a hold still costs the move: 1 is written back as 0, and only the next check
  // finds the battler free.
  bool held() {
    const int turns = battler_.boundTurns().value_or(0);
    if (turns <= 0) return false;
    battler_.boundTurns(turns - 1);
    return stop(heldLine(battler_, data_));
  }

  bool flinched() { return battler_.flinched() && stop(flinch(battler_, data_)); }

  // From 2 it goes to 1 in silence. At 1 or less the count and the slot are cleared together,
  // since disabled() goes by the slot alone.
  void countDisable() {
    const auto turns = battler_.disabledTurns();
    if (!turns) return;
    if (*turns > 1) return battler_.disabledTurns(*turns - 1);
    battler_.disabledTurns({});
    battler_.disabledSlot({});
    say(romText(data_, "_DisableEndsText", "%s's\ndisabled no more!", {battler_.name()}));
  }

  // At 1 or less the confusion ends and the battler acts without a roll. At 3, say, it drops to 2,
  // the line is said whether or not the battler then hits itself, and the roll decides between a
  // self-hit and the move.
  bool confusion() {
    const auto turns = battler_.confusedTurns();
    if (!turns) return false;
    if (*turns <= 1) {
      battler_.confusedTurns({});
      say(romText(data_, "_ConfusionEndsText", "%s\nsnapped out of\nconfusion!", {battler_.name()}));
      return false;
    }
    battler_.confusedTurns(*turns - 1);
    say(Status::confusedLine(data_, battler_.name()), Reason::confused);
    found_.selfHit = rng_.below(SELF_HIT_CHANCE);
    found_.canMove = !found_.selfHit;
    return found_.selfHit;
  }

  // Compares by move id, not by slot, because the caller hands over only the id. Without a chosen
  // move nothing can be disabled.
  bool disabled(const std::optional<std::string>& move) {
    const auto slot = battler_.disabledSlot();
    if (!move || !slot || battler_.curMoves().at(*slot).id() != *move) return false;
    // Both halves of the charge go, so that a blocked move leaves none behind.
    battler_.charging({});
    battler_.chargeReady(false);
    return stop(monsterAndMoveLine(data_, "_StillDisabledText", "%s's\n%s is\ndisabled!", "USER", battler_.name(),
                                   MoveDef::nameIn(data_, *move)));
  }

  Battler battler_;
  const Rng& rng_;
  const BattleBasics& battle_;
  Table data_;
  MoveCheck found_;
};

// What wears a monster down.

// Takes a sixteenth of its HP, times how bad a poison has grown, and tells how much that was. Each time counts towards
// the next, a seed's too.
int wearDown(Battler battler) {
  // With 160 HP at most, a share is 10. A counter of 3 makes it 30 and moves on to 4. Below 16 HP
  // the division gives 0, which is raised to 1.
  Monster mon = battler.mon();
  // A double, so that a very high counter can't overflow the product before it is clamped.
  double share = std::max(1, mon.maxHp() / 16);
  if (const auto times = battler.toxicCounter()) {
    share *= *times;
    battler.toxicCounter(Value(*times + 1.0).integer(*times));
  }
  // Never more than the HP left, so a seed gives the other side only what was really lost. The
  // inner max keeps the upper bound from falling below the lower one, which std::clamp does not
  // allow.
  const int taken = static_cast<int>(std::clamp<double>(share, 0, std::max(mon.hp(), 0)));
  mon.hp(mon.hp() - taken);
  return taken;
}

// The five records.

struct CartridgeLine {
  const char *label = nullptr, *fallback = nullptr;
  std::string of(const Table& data, const Value& name) const { return romText(data, label, fallback, {name}); }
};

// A null pointer means that the status has no such trait, and recordOf then leaves that entry out
// of the record.
struct BuiltInStatus {
  std::string_view id;
  int catchBonus, shakeBonus;
  const char* cured;  // the label of the line
  CartridgeLine lands, hurts;
  const char* immuneType = nullptr;
  const char* immuneOnlyTo = nullptr;  // the type of the moves that the immunity holds against, if not all
  int priority = 0;
  MoveCheck (*beforeMove)(Battler, const Rng&, const Table& data) = nullptr;
  const char* weakens = nullptr;
  int weakensBy = 1;
};

// The functions made in recordOf keep references to these rows, so the table must outlive every
// record. Designated initializers have to follow the order of the fields.
constexpr BuiltInStatus STATUSES[] = {
    {.id = Status::SLEEP,
     .catchBonus = 25,
     .shakeBonus = 10,
     .cured = "_SleepCuredText",
     .lands = {"_FallsAsleepText", "%s\nfell asleep!"},
     .priority = 40,
     .beforeMove = sleepOn},
    {.id = Status::FREEZE,
     .catchBonus = 25,
     .shakeBonus = 10,
     .cured = "_FreezeCuredText",
     .lands = {"_FreezesText", "%s\nwas frozen solid!"},
     .immuneType = "ICE",
     .priority = 30,
     .beforeMove = stayFrozen},
    {.id = Status::POISON,
     .catchBonus = 12,
     .shakeBonus = 5,
     .cured = "_PoisonCuredText",
     .lands = {"_GetsPoisonedText", "%s\nwas poisoned!"},
     .hurts = {"_PoisonHurtsText", "%s's\nhurt by poison!"},
     .immuneType = "POISON"},
    {.id = Status::BURN,
     .catchBonus = 12,
     .shakeBonus = 5,
     .cured = "_BurnCuredText",
     .lands = {"_GetsBurntText", "%s\nwas burned!"},
     .hurts = {"_BurnHurtsText", "%s's\nhurt by the burn!"},
     .immuneType = "FIRE",
     .weakens = "attack",
     .weakensBy = 2},
    {.id = Status::PARALYSIS,
     .catchBonus = 12,
     .shakeBonus = 5,
     .cured = "_ParalysisCuredText",
     .lands = {"_GoesNumbText", "%s's\nparalyzed! It may\nnot attack!"},
     .immuneType = "GROUND",
     .immuneOnlyTo = "ELECTRIC",
     .priority = 10,
     .beforeMove = riskParalysis,
     .weakens = "speed",
     .weakensBy = 4},
};

// Sets the counter that goes with the status, then gives its line. A bad poison starts at 1, so
// its first hurt is a single share and the next is two.
std::string land(const BuiltInStatus& status, const BattleBasics& battle, Battler target, const Infliction& how,
                 const Value& name) {
  if (status.id == Status::SLEEP) target.sleepTurns(battle.rng()(1, LONGEST_SLEEP));
  if (status.id != Status::POISON || !how.toxic()) return status.lands.of(battle.data(), name);
  target.toxicCounter(1);
  return romText(battle.data(), "_GetsBadlyPoisonedText", "%s's\nbadly poisoned!", {name});
}

Table recordOf(const BuiltInStatus& status) {
  Table record = Table::make({{"id"_n, status.id},
                              {"label"_n, status.id},
                              {"catchBonus"_n, status.catchBonus},
                              {"shakeBonus"_n, status.shakeBonus}});
  // The arguments are taken by position, in the order given beside these names in StatusRecord. A
  // change there must be made here as well.
  record.set(StatusRecord::ON_INFLICT, Function([&status](const Values& given) {
               return Values{Table::list(
                   {land(status, BattleBasics(given[0]), Battler(given[1]), Infliction(given[2]), given[3])})};
             }));
  if (status.immuneType)
    record.set(StatusRecord::CAN_INFLICT, Function([&status](const Values& given) {
                 // A ground type can't be paralyzed by an electric move but can be by a normal
                 // one. With no `immuneOnlyTo`, as for ice and freezing, the move's type doesn't
                 // matter.
                 const bool applies = !status.immuneOnlyTo || Infliction(given[1]).moveType() == status.immuneOnlyTo;
                 return Values{!(applies && Battler(given[0]).hasType(status.immuneType))};
               }));
  if (status.beforeMove) {
    record.set("beforeMovePriority"_n, status.priority);
    record.set(StatusRecord::BEFORE_MOVE, Function([&status](const Values& given) {
                 return answerOf(status.beforeMove(Battler(given[0]), Rng(given[1]), BattleBasics(given[2]).data()));
               }));
  }
  if (status.hurts.label)
    record.set(StatusRecord::RESIDUAL, Function([&status](const Values& given) {
                 const Battler battler(given[0]);
                 wearDown(battler);
                 return Values{Table::list({status.hurts.of(BattleBasics(given[2]).data(), battler.name())})};
               }));
  if (status.weakens)
    record.set("statPenalty"_n, Table::make({{"stat"_n, status.weakens}, {"div"_n, status.weakensBy}}));
  return record;
}

// A substitute keeps out poison of every kind, but other statuses only as side effects, so a plain
// sleep move gets through. Without one, a side effect other than poison fails on a target that
// shares the move's type.
bool isShielded(const Battler& target, const std::string& status, const Infliction& how) {
  const bool poison = status == Status::POISON;
  if (target.substituteHP() && (how.secondary() || poison)) return true;
  return how.secondary() && !poison && target.hasType(how.moveType());
}

}  // namespace

// Burn turns an attack of 100 into 50, and paralysis a speed of 3 into 1, not 0. A divisor below 1
// counts as 1, which also rules out a division by zero.
int StatusRecord::penalized(BattleStat stat, int value) const {
  const Table penalty = table("statPenalty"_n);
  if (penalty.get("stat"_n).text() != StatStages::key(stat).text()) return value;
  return std::max(1, value / std::max(1, penalty.get("div"_n).integer(1)));
}

// Empty texts are left out, so that source() gives an absent value and not an empty one.
Infliction Infliction::make(const Fields& fields) {
  Infliction how(Table::make());
  if (!fields.source.empty()) how.set("source"_n, fields.source);
  if (!fields.moveType.empty()) how.set("moveType"_n, fields.moveType);
  how.mark("toxic"_n, fields.toxic);
  how.mark("secondary"_n, fields.secondary);
  return how;
}

const BuiltInRecords& Status::builtIn() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made("status");
    for (const BuiltInStatus& status : STATUSES) made.add(std::string(status.id), recordOf(status));
    return made;
  }();
  return records;
}

StatusRecord Status::recordFor(const Table& statuses, const std::optional<std::string>& id) {
  return id ? StatusRecord(builtIn().find(statuses, *id)) : StatusRecord();
}

std::optional<std::string> Status::hudLabelFor(const Table& statuses, const std::optional<std::string>& id) {
  if (!id) return std::nullopt;
  const StatusRecord record = recordFor(statuses, id);
  return record.hudLabel().value_or(record.label().value_or(*id));
}

// After such a reset the stat counts in full, although the monster still has its status.
int Status::penalized(const Battler& battler, BattleStat stat, int value) {
  if (battler.hazeStatReset()) return value;
  return recordFor(battler.statuses(), battler.mon().status()).penalized(stat, value);
}

// Gauntlet keeps references to the Rng and the battle, so it is made and run within one expression
// and must not be stored.
MoveCheck Status::beforeMove(Battler battler, const Rng& rng, const BattleBasics& battle,
                             const std::optional<std::string>& selectedMoveId) {
  return Gauntlet(battler, rng.absent() ? Rng::game() : rng, battle).run(selectedMoveId);
}

// A hold is read here from the opponent's trapping turns, and nothing is counted down for it.
// Paralysis, confusion and a disable are not looked at. Neither status function uses its Rng, so
// an empty one will do.
MoveCheck Status::beforeRecharge(Battler battler, const Battler& opponent, const Table& data) {
  if (forfeits(battler)) return {.canMove = false};
  const auto status = battler.mon().status();
  if (status == SLEEP) return sleepOn(battler, {}, data);
  if (status == FREEZE) return stayFrozen(battler, {}, data);
  if (opponent.trappingTurns()) return stoppedBy(heldLine(battler, data));
  return battler.flinched() ? stoppedBy(flinch(battler, data)) : MoveCheck{};
}

BattleLines Status::residual(Battler battler, const Battler& opponent, const BattleBasics& battle) {
  // Comes before the return for a fainted monster, so that an unspent skip never reaches the next
  // turn.
  battler.skipMove(false);
  Monster mon = battler.mon(), other = opponent.mon();
  if (mon.isFainted()) return {};
  BattleLines lines;
  if (const auto id = mon.status()) {
    const StatusRecord record = recordFor(battle.statuses(), id);
    if (const auto answer = builtIn().call(record, *id, StatusRecord::RESIDUAL, {battler, opponent, battle}))
      lines = linesOf((*answer)[0]);
    for (Monster touched : {mon, other}) touched.changeHp(0);  // a mod's function writes HP by itself
  }
  // Asks again about fainting, since the status may just have felled the monster. With poison and
  // a seed at a counter of 2, poison takes two shares, the seed three, and the next turn starts at
  // 4.
  if (battler.leechSeeded() && !mon.isFainted() && !other.isFainted()) {
    other.changeHp(wearDown(battler));
    lines.push_back(romText(battle.data(), "_SeedSapsText", "LEECH SEED saps\n%s!", {battler.name()}));
  }
  return lines;
}

BattleLines Status::inflict(const BattleBasics& battle, Battler target, const std::string& status,
                            const Infliction& given) {
  // Gives the record's functions a real table even when the caller passed nothing.
  const Infliction how = given.absent() ? Infliction::make({}) : given;
  // A monster holds one status at a time, so a new one never replaces the old. Every refusal comes
  // before the first write and leaves the target as it was.
  if (target.mon().status() || isShielded(target, status, how)) return {};
  const StatusRecord record = recordFor(battle.statuses(), status);
  const auto allowed = builtIn().call(record, status, StatusRecord::CAN_INFLICT, {target, how});
  if (allowed && !(*allowed)[0].truthy()) return {};

  // Set before ON_INFLICT is called, so that function already finds the target afflicted.
  target.mon().status(status);
  const std::string name = target.displayName();
  BattleLines lines = linesOf(
      builtIn().call(record, status, StatusRecord::ON_INFLICT, {battle, target, how, name}).value_or(Values{})[0]);
  // Without a line, whoever asked would take it that nothing happened.
  if (lines.empty()) lines = {Strings::get("%s\nwas afflicted\nby %s!", name, record.label().value_or(status))};
  if (Runtime::wants("battle.status_inflicted"_n))
    Runtime::emit(
        "battle.status_inflicted"_n,
        Table::make({{"battle"_n, battle}, {"target"_n, target}, {"status"_n, status}, {"source"_n, how.source()}}));
  return lines;
}

// A status that isn't in the table, such as a mod's, gets the general label.
const char* Status::curedText(std::string_view status) {
  const auto known = std::ranges::find(STATUSES, status, &BuiltInStatus::id);
  return known == std::end(STATUSES) ? "_AllCuredText" : known->cured;
}

// The counter sits on the battler, not on the monster. If it stayed, wearDown would go on
// multiplying a seed's share by it.
void Status::cure(Battler battler) {
  battler.mon().cure();
  battler.toxicCounter({});
}

// The fallback text has the words that reasonOf searches for, as has that of confusedLine. Keep
// them in step.
std::string Status::fastAsleepLine(const Table& data, const std::string& name) {
  return romText(data, "_SleepsOnText", "%s\nis fast asleep!", {name});
}

std::string Status::confusedLine(const Table& data, const std::string& name) {
  return romText(data, "_StillConfusedText", "%s\nis confused!", {name});
}

}  // namespace kirvane
