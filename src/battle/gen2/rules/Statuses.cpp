/*
 * Decides whether a status or confusion lands, what it costs as it ticks, and whether it lets a
 * monster act. The public calls that mods may replace ask them first and take their answer as
 * final. Otherwise the shared checks run here, the status's record is asked through `askStatus`,
 * and HP is taken through `Hits::hurt`. A main status sits in the monster's one status slot, while
 * confusion is a counter among its volatiles, so the two can stand side by side.
 */
#include "battle/gen2/rules/Statuses.h"

#include "base/Tables.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/Stats.h"

namespace kirvane::gen2 {

namespace {

std::optional<Values> askStatus(const Battle& battle, const std::string& status, const Name& field,
                                const Values& arguments, bool (*fits)(const Values&) = nullptr) {
  return Status::builtIn().call(Status::recordFor(battle.data(), status), status, field, arguments, fits);
}

}  // namespace

bool Statuses::safeguarded(const Monster& monster) const {
  return battle.fields().screens(battle.sideOf(monster)).safeguard().positive();
}

bool Statuses::statusRefusedByType(const Monster& defender, const std::string& moveType, const std::string& status) {
  // Only poisoning and paralysis can be refused here. A multiplier of 0 for the move's type
  // refuses either; a POISON type refuses poisoning from a move of any type.
  const bool poisons = isAmong(status, {Status::POISON, Status::TOXIC});
  if (!poisons && status != Status::PARALYZE) return false;
  return battle.matchupsAgainst(defender).multiplier(moveType, battle.typesOf(defender)) == 0 ||
         (poisons && battle.hasType(defender, "POISON"));
}

bool Statuses::wardedOff(const Monster& monster, const Monster& source) {
  // Safeguard stops only what comes from the other side; a missing source or one on the monster's
  // own side passes. The check speaks when it refuses, so call it only where that refusal is
  // final.
  if (source.absent() || battle.sideOf(source) == battle.sideOf(monster) || !safeguarded(monster)) return false;
  battle.sayOf(monster, " is protected by SAFEGUARD!");
  return true;
}

bool Statuses::applyStatus(Monster monster, const std::string& status, const Monster& source) {
  if (const auto theirs = battle.byMod<bool>("applyStatus"_n, monster, status, source)) return *theirs;
  if (monster.isFainted() || status.empty()) return false;
  // This goes before the check for an existing status, so a poisoned monster can still be
  // confused.
  if (status == Status::CONFUSE) return applyConfusion(monster, {}, source);
  if (wardedOff(monster, source)) return false;
  if (monster.status()) {
    battle.say("But it failed!");
    return false;
  }
  monster.status(status);
  // The record is asked once the status is set, so it sees the monster already afflicted. Its
  // answer is not used.
  askStatus(battle, status, StatusRecord::ON_INFLICT, {battle.face(), monster});
  const std::string tail = Status::recordFor(battle.data(), status).inflictText(" is afflicted!");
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
  // A substitute and a held item refuse without a line, unlike Safeguard and confusion that is
  // already there.
  if (state.substitute().positive()) return false;
  if (BattleStats(battle).heldEffect(monster, "confuse").effect == "HELD_PREVENT_CONFUSE") return false;
  if (state.confuseCount().present()) {
    battle.sayOf(monster, "'s already confused!");
    return false;
  }
  // Without a given length the count is 2 to 5.
  state.confuseCount() = turns ? *turns : 2 + battle.dice().below(4);
  battle.sayOf(monster, Status::recordFor(battle.data(), Status::CONFUSE).inflictText(" became confused!"));
  return true;
}

// Curing comes first because it would otherwise wipe the new sleep. Neither Safeguard nor an old
// status is checked, and the record's ON_INFLICT is not asked, so the caller must supply the
// turns.
void Statuses::fallAsleep(Monster monster, int turns, const std::string& tail) {
  monster.cure();
  monster.status(Status::SLEEP);
  monster.sleepTurns(turns);
  battle.tell(BattleEvent::STATUS, monster, {{"status"_n, Status::SLEEP}, {"text"_n, Battle::monName(monster) + tail}});
}

void Statuses::tickStatus(const Monster& monster) {
  if (battle.byMod("tickStatus"_n, monster) || monster.isFainted() || !monster.status()) return;
  const std::string status = *monster.status();
  // The answer holds the damage first and the line's tail second. No answer or a damage of zero
  // ends the tick in silence, without an animation.
  const auto answer = askStatus(battle, status, StatusRecord::RESIDUAL, {battle.face(), monster, monster.maxHpOr(1)},
                                isNumberOrNothing);
  const int damage = answer ? amountOf((*answer)[0]) : 0;
  if (damage == 0) return;
  const bool poisons = isAmong(status, {Status::POISON, Status::TOXIC});
  const char* anim = poisons ? "ANIM_PSN" : status == Status::BURN ? "ANIM_BRN" : nullptr;
  Hits(battle).hurt(monster, damage, Battle::monName(monster) + (*answer)[1].text(" is hurt!"), {anim, true});
}

bool Statuses::canAct(const Monster& monster, const std::string& move) {
  if (const auto theirs = battle.byMod<bool>("canAct"_n, monster, orAbsent(move))) return *theirs;
  if (getsToMove(monster, move)) return true;
  // A monster that fails to move loses the locks that bound it to a move. If a mod has answered,
  // the locks are left to the mod.
  Volatile::of(monster).endLocks();
  return false;
}

bool Statuses::getsToMove(const Monster& monster, const std::string& move) {
  const Volatile state = Volatile::of(monster);
  // Taking the flag also clears it, so one recharge costs one turn.
  if (state.recharge().take()) {
    battle.sayOf(monster, " must recharge!");
    return false;
  }
  const std::string status = monster.status().value_or("");
  // Empty when the record has no say before a move, which is not the same as a refusal.
  const auto statusAllows = [&]() -> std::optional<bool> {
    const auto answer =
        askStatus(battle, status, StatusRecord::BEFORE_MOVE, {battle.face(), monster, Battle::monName(monster)});
    return answer ? std::optional((*answer)[0].truthy()) : std::nullopt;
  };
  const bool askedFirst = Status::recordFor(battle.data(), status).beforeMovePriority() > VOLATILE_PRIORITY;
  if (const auto allowed = askedFirst ? statusAllows() : std::nullopt) {
    // Sleep's refusal does not stop these two moves, but they must still get past flinching and
    // confusion below.
    const bool madeForSleep = status == Status::SLEEP && isAmong(move, {"SNORE", "SLEEP_TALK"});
    if (*allowed || !madeForSleep) return *allowed;
  }
  if (state.flinched().take()) {
    battle.sayOf(monster, " flinched!");
    return false;
  }
  if (losesToConfusion(monster)) return false;
  // A status asked above must not be asked a second time, as its record may change the monster
  // when asked. One of lower priority gets its turn only here, and silence from it means the
  // monster may move.
  return askedFirst || statusAllows().value_or(true);
}

bool Statuses::losesToConfusion(const Monster& monster) {
  CountSlot count = Volatile::of(monster).confuseCount();
  if (!count.present()) return false;
  // The count is used up before the roll, so on the turn it runs out the monster acts with no risk
  // of hitting itself.
  if (count.runsOut()) {
    battle.sayOf(monster, "'s confused no more!");
    return false;
  }
  battle.sayOf(monster, " is confused!");
  // Half of the 256 values of a byte let the monster act.
  if (battle.dice().byte() >= 128) return false;
  confusionSelfHit(monster);
  return true;
}

int Statuses::confusionSelfHit(const Monster& monster) {
  constexpr int POWER = 40;
  // Both stats are the monster's own, with its stages applied. Its status can lower the attack
  // further, but no type matchup enters the sum.
  const auto staged = [&](const char* stat) {
    return Stats::applyStage(BattleStats(battle).battleStat(monster, stat), battle.stagesOf(monster).of(stat));
  };
  const int attack = Status::penalized(battle.data(), monster, battleStats::ATTACK, staged(battleStats::ATTACK));
  const int damage = Damage::capped(Damage::base(monster.level(), POWER, attack, staged(battleStats::DEFENSE)));
  Hits(battle).hurt(monster, damage, "It hurt itself in its confusion!", {"ANIM_HIT_CONFUSION", true});
  return damage;
}

}  // namespace kirvane::gen2
