#include "battle/gen2/rules/Statuses.h"

#include "base/Fields.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/Stats.h"

namespace kirvane::gen2 {

namespace {

constexpr int BURN_FRACTION = 8, POISON_FRACTION = 8, TOXIC_FRACTION = 16;
constexpr int BURN_ATTACK_DIVISOR = 2, PARALYSIS_SPEED_DIVISOR = 4, PARALYSIS_SKIP_CHANCE = 4, THAW_CHANCE = 5;
constexpr const char *HURT_BY_POISON = " is hurt by poison!", *BECAME_CONFUSED = " became confused!";

bool shakesOff(Battle& battle, Monster monster, const std::string& line) {
  monster.cure();
  battle.tell(BattleEvent::MESSAGE, monster, {{"text"_n, line}, {"cured"_n, true}});
  return true;
}

bool sleeperActs(Battle& battle, Monster monster, const std::string& name) {
  if (sleepTurnsOf(monster).add(-1) <= 0) return shakesOff(battle, monster, name + " woke up!");
  battle.say(name + " is fast asleep!");
  return false;
}

bool paralysedActs(Battle& battle, Monster, const std::string& name) {
  if (battle.dice().below(PARALYSIS_SKIP_CHANCE) != 0) return true;
  battle.say(name + "'s fully paralyzed!");
  return false;
}

bool frozenActs(Battle& battle, Monster monster, const std::string& name) {
  if (battle.dice().below(THAW_CHANCE) == 0) return shakesOff(battle, monster, name + " thawed out!");
  battle.say(name + " is frozen solid!");
  return false;
}

Function beforeMoveOf(bool (*acts)(Battle&, Monster, const std::string&)) {
  return Function(
      [acts](const Values& given) { return Values{acts(Battle::of(given[0]), Monster(given[1]), given[2].text())}; });
}

Function residualOf(int fraction, const char* tail) {
  return Function([=](const Values& given) { return Values{Effects::part(given[2].integer(1), fraction), tail}; });
}

Values toxicResidual(const Values& given) {
  CountSlot counter = toxicCounterOf(Monster(given[1]));
  const int times = counter.value(1);
  counter = times + 1;
  return {std::max(1, amountOf(given[2].finite(1) * times / TOXIC_FRACTION)), HURT_BY_POISON};
}

Values startSleep(const Values& given) {
  const Battle& battle = Battle::of(given[0]);
  sleepTurnsOf(Monster(given[1])) = 2 + battle.dice().below(battle.fields().inBattleTowerBattle() ? 3 : 6);
  return {};
}

Values startToxic(const Values& given) {
  toxicCounterOf(Monster(given[1])) = 1;
  return {};
}

BuiltInRecords makeStatuses() {
  BuiltInRecords records;
  const auto add = [&](const char* id, const char* label, const char* healClass, const char* text, int catchBonus,
                       Battle::Fields more) {
    records.add(id, with(Table::make(more), {{"id"_n, id},
                                             {"label"_n, label},
                                             {"hudLabel"_n, label},
                                             {"healClass"_n, healClass},
                                             {"inflictText"_n, text},
                                             {"catchBonus"_n, catchBonus},
                                             {"catchBonusIntended"_n, std::max(catchBonus, 5)}}));
  };
  const auto penalty = [](const char* stat, int divisor) {
    return Table::make({{"stat"_n, stat}, {"div"_n, divisor}});
  };
  add(ailment::SLEEP, "SLP", "slp", " fell asleep!", 10,
      {{"beforeMove"_n, beforeMoveOf(sleeperActs)},
       {"beforeMovePriority"_n, 40},
       {"onInflict"_n, Function(startSleep)}});
  add(ailment::POISON, "PSN", "psn", " was poisoned!", 0,
      {{"residual"_n, residualOf(POISON_FRACTION, HURT_BY_POISON)}});
  add(ailment::TOXIC, "PSN", "psn", " was badly poisoned!", 0,
      {{"residual"_n, Function(toxicResidual)}, {"onInflict"_n, Function(startToxic)}});
  add(ailment::PARALYZE, "PAR", "par", " is paralyzed! It may be unable to move!", 0,
      {{"statPenalty"_n, penalty(battleStats::SPEED, PARALYSIS_SPEED_DIVISOR)},
       {"beforeMove"_n, beforeMoveOf(paralysedActs)},
       {"beforeMovePriority"_n, 10}});
  add(ailment::BURN, "BRN", "brn", " was burned!", 0,
      {{"statPenalty"_n, penalty(battleStats::ATTACK, BURN_ATTACK_DIVISOR)},
       {"residual"_n, residualOf(BURN_FRACTION, " is hurt by its burn!")}});
  add(ailment::FREEZE, "FRZ", "frz", " was frozen solid!", 10,
      {{"beforeMove"_n, beforeMoveOf(frozenActs)}, {"beforeMovePriority"_n, 30}});
  records.add(ailment::CONFUSE, Table::make({{"id"_n, ailment::CONFUSE},
                                             {"label"_n, "CONFUSED"},
                                             {"inflictText"_n, BECAME_CONFUSED},
                                             {"substatus"_n, true}}));
  return records;
}

std::optional<Values> askStatus(const Battle& battle, const std::string& status, const Name& field,
                                const Values& arguments, bool (*fits)(const Values&) = nullptr) {
  return callOrOwn(Statuses::statusRecordFor(battle.data(), status), Statuses::builtIn(), "status", status, field,
                   arguments, fits);
}

}  // namespace

const BuiltInRecords& Statuses::builtIn() {
  static thread_local const BuiltInRecords records = makeStatuses();
  return records;
}

Table Statuses::statusRecordFor(const Table& data, std::string_view status) {
  return status.empty() ? Table() : mergedOrOwn(Data(data).statuses(), builtIn(), status);
}

int Statuses::statusPenaltyFor(const Table& data, const Monster& monster, std::string_view stat, int value) {
  const Table penalty = statusRecordFor(data, monster.status().value_or("")).table("statPenalty"_n);
  if (penalty.get("stat"_n).text() != stat) return value;
  return Effects::part(value, std::max(penalty.get("div"_n).integer(), 1));
}

bool Statuses::safeguarded(const Monster& monster) const {
  return battle.fields().screens(battle.sideOf(monster)).safeguard().positive();
}

bool Statuses::statusRefusedByType(const Monster& defender, const std::string& moveType, const std::string& status) {
  const bool poisons = isAmong(status, {ailment::POISON, ailment::TOXIC});
  if (!poisons && status != ailment::PARALYZE) return false;
  return battle.matchupsAgainst(defender).multiplier(moveType, battle.typesOf(defender)) == 0 ||
         (poisons && battle.hasType(defender, "POISON"));
}

bool Statuses::wardedOff(const Monster& monster, const Monster& source) {
  if (source.absent() || battle.sideOf(source) == battle.sideOf(monster) || !safeguarded(monster)) return false;
  battle.sayOf(monster, " is protected by SAFEGUARD!");
  return true;
}

bool Statuses::applyStatus(Monster monster, const std::string& status, const Monster& source) {
  if (const auto theirs = battle.byMod<bool>("applyStatus"_n, monster, status, source)) return *theirs;
  if (monster.isFainted() || status.empty()) return false;
  if (status == ailment::CONFUSE) return applyConfusion(monster, {}, source);
  if (wardedOff(monster, source)) return false;
  if (monster.status()) {
    battle.say("But it failed!");
    return false;
  }
  monster.status(status);
  askStatus(battle, status, "onInflict"_n, {battle.face(), monster});
  const std::string tail = statusRecordFor(battle.data(), status).get("inflictText"_n).text(" is afflicted!");
  battle.tell(BattleEvent::STATUS, monster, {{"status"_n, status}, {"text"_n, Battle::monName(monster) + tail}});
  if (Runtime::wants("battle.status_inflicted"_n))
    Runtime::emit("battle.status_inflicted"_n, battle.payload({{"target"_n, monster},
                                                               {"status"_n, status},
                                                               {"source"_n, source},
                                                               {"side"_n, wordOf(battle.sideOf(monster))}}));
  return true;
}

bool Statuses::applyConfusion(const Monster& monster, std::optional<int> turns, const Monster& source) {
  if (const auto theirs = battle.byMod<bool>("applyConfusion"_n, monster, turns, source)) return *theirs;
  if (monster.isFainted() || wardedOff(monster, source)) return false;
  const Volatile state = Volatile::of(monster);
  if (state.substitute().positive()) return false;
  if (BattleStats(battle).heldEffect(monster, "confuse").effect == "HELD_PREVENT_CONFUSE") return false;
  if (state.confuseCount().present()) {
    battle.sayOf(monster, "'s already confused!");
    return false;
  }
  state.confuseCount() = turns ? *turns : 2 + battle.dice().below(4);
  battle.sayOf(monster, statusRecordFor(battle.data(), ailment::CONFUSE).get("inflictText"_n).text(BECAME_CONFUSED));
  return true;
}

void Statuses::fallAsleep(Monster monster, int turns, const std::string& tail) {
  monster.cure();
  monster.status(ailment::SLEEP);
  sleepTurnsOf(monster) = turns;
  battle.tell(BattleEvent::STATUS, monster,
              {{"status"_n, ailment::SLEEP}, {"text"_n, Battle::monName(monster) + tail}});
}

void Statuses::tickStatus(const Monster& monster) {
  if (battle.byMod("tickStatus"_n, monster) || monster.isFainted() || !monster.status()) return;
  const std::string status = *monster.status();
  const auto answer =
      askStatus(battle, status, "residual"_n, {battle.face(), monster, monster.maxHpOr(1)}, isNumberOrNothing);
  const int damage = answer ? amountOf((*answer)[0]) : 0;
  if (damage == 0) return;
  const bool poisons = isAmong(status, {ailment::POISON, ailment::TOXIC});
  const char* anim = poisons ? "ANIM_PSN" : status == ailment::BURN ? "ANIM_BRN" : nullptr;
  Hits(battle).hurt(monster, damage, Battle::monName(monster) + (*answer)[1].text(" is hurt!"), {anim, true});
}

bool Statuses::canAct(const Monster& monster, const std::string& move) {
  if (const auto theirs = battle.byMod<bool>("canAct"_n, monster, orAbsent(move))) return *theirs;
  if (getsToMove(monster, move)) return true;
  Volatile::of(monster).endBide();
  return false;
}

bool Statuses::getsToMove(const Monster& monster, const std::string& move) {
  const Volatile state = Volatile::of(monster);
  if (state.recharge().take()) {
    battle.sayOf(monster, " must recharge!");
    return false;
  }
  const std::string status = monster.status().value_or("");
  const auto statusAllows = [&]() -> std::optional<bool> {
    const auto answer = askStatus(battle, status, "beforeMove"_n, {battle.face(), monster, Battle::monName(monster)});
    return answer ? std::optional((*answer)[0].truthy()) : std::nullopt;
  };
  const bool askedFirst =
      statusRecordFor(battle.data(), status).get("beforeMovePriority"_n).integer() > VOLATILE_PRIORITY;
  if (const auto allowed = askedFirst ? statusAllows() : std::nullopt) {
    const bool madeForSleep = status == ailment::SLEEP && isAmong(move, {"SNORE", "SLEEP_TALK"});
    if (*allowed || !madeForSleep) return *allowed;
  }
  if (state.flinched().take()) {
    battle.sayOf(monster, " flinched!");
    return false;
  }
  if (losesToConfusion(monster)) return false;
  return askedFirst || statusAllows().value_or(true);
}

bool Statuses::losesToConfusion(const Monster& monster) {
  CountSlot count = Volatile::of(monster).confuseCount();
  if (!count.present()) return false;
  if (count.runsOut()) {
    battle.sayOf(monster, "'s confused no more!");
    return false;
  }
  battle.sayOf(monster, " is confused!");
  if (battle.dice().byte() >= 128) return false;
  confusionSelfHit(monster);
  return true;
}

int Statuses::confusionSelfHit(const Monster& monster) {
  constexpr int POWER = 40;
  const auto staged = [&](const char* stat) {
    return Stats::applyStage(BattleStats(battle).battleStat(monster, stat), battle.stagesOf(monster).of(stat));
  };
  const int attack = statusPenaltyFor(battle.data(), monster, battleStats::ATTACK, staged(battleStats::ATTACK));
  const int damage = Damage::capped(Damage::base(monster.level(), POWER, attack, staged(battleStats::DEFENSE)));
  Hits(battle).hurt(monster, damage, "It hurt itself in its confusion!", {"ANIM_HIT_CONFUSION", true});
  return damage;
}

}  // namespace kirvane::gen2
