/*
 * Decides the enemy's turn and gathers what the decision rests on. A caller can first ask whether
 * a switch or an item takes the turn, and otherwise asks for a move. A move is settled by locks
 * first, then by what has PP, and only then by Ai::choose, which gets a context built from both
 * monsters and the field. That context and its board are written into new tables for every choice,
 * while the battle itself is changed only by a switch or an item. Mods can answer in place of
 * either decision.
 */
#include "battle/gen2/ai/EnemyChoice.h"

#include "base/Tables.h"
#include "battle/gen2/ai/Ai.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Hits.h"
#include "battle/gen2/turn/ItemsInBattle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Switching.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

// Weighs the move's type against all of the defender's types together; the result is on the scale
// where Matchups::NEUTRAL is even.
int EnemyChoice::multiplier(const std::string& moveType, const Monster& defender) const {
  return battle.matchups().multiplier(moveType, battle.typesOf(defender));
}

// A move "tells" when it has power and beats the neutral matchup. Without the test of power, a
// status move of a good type would count as a threat.
bool EnemyChoice::tellsOn(const BattleMove& move, const Monster& defender) const {
  return move.power() > 0 && multiplier(move.type(), defender) > Matchups::NEUTRAL;
}

// Subtracts one from the base of 10 for every used move that tells on the enemy: three used moves
// of which two tell give 8. Nothing raises it, so the base also stands for "nothing bad seen yet".
int EnemyChoice::playerMatchupScore() const {
  int score = Ai::BASE_SWITCH_SCORE;
  for (const Value& move : ListOf<Value>(Volatile::peek(battle.player()).usedMoves().raw()))
    score -= tellsOn(battle.moveDef(move.text()), battle.enemy());
  return score;
}

// A mod's answer replaces the whole decision. Otherwise a trainer without attributes does neither,
// and an item is considered only when no switch was made, so one turn never gets both.
bool EnemyChoice::enemyTrySwitchOrItem() {
  if (const auto theirs = battle.byMod<bool>("enemyTrySwitchOrItem"_n)) return *theirs;
  return !battle.trainer().attributes().absent() && (trySwitch() || tryItem());
}

// Describes each benched member to Ai::switchScore, which names a member and how strong the wish
// is; the class's attributes and the dice then decide whether it is followed. True means the
// switch has already been carried out.
bool EnemyChoice::trySwitch() {
  if (Switching(battle).isPinned(battle.enemy())) return false;
  const Monster player = battle.player();
  std::vector<Ai::BenchEntry> bench;
  for (const int index : battle.bench(Camp::enemy)) {
    const Monster member = battle.party(Camp::enemy).at(index);
    const auto tells = [&](const MoveEntry& entry) { return tellsOn(battle.moveDef(entry.id()), player); };
    // The two marks are judged differently: "resists" looks only at the player's first type, while
    // "superEffective" needs one move of the member that tells on the player's full typing.
    bench.push_back({index, multiplier(battle.typeList(player).get(1).text(), member) < Matchups::NEUTRAL,
                     std::ranges::any_of(recordsOf<MoveEntry>(member.moves()), tells)});
  }
  const auto wish = Ai::switchScore(bench, Volatile::peek(battle.enemy()).perish().value(), playerMatchupScore());
  if (!Ai::shouldSwitch(battle.trainer().attributes(), wish.weight, battle.dice())) return false;
  Switching(battle).rotateEnemy(wish.index);
  return true;
}

// Uses up at most one item on the active monster and reports whether it did. The item leaves the
// trainer's list before its effects are applied.
bool EnemyChoice::tryItem() {
  Monster enemy = battle.enemy();
  // Items are kept for the highest level in the party. A tie passes: with levels 20, 20 and 18,
  // either of the first two may get one, but the third may not.
  for (const Monster& member : battle.party(Camp::enemy))
    if (member.level() > enemy.level()) return false;
  const TrainerRecord trainer = battle.trainer();
  const Volatile state = Volatile::of(enemy);
  const Ai::Item* item = Ai::chooseItem(
      {trainer.items(), enemy.hp(), enemy.maxHpOr(1), enemy.status().has_value(), state.turnsTaken().value()});
  if (!item) return false;
  removeFrom(trainer.items(), item->id);
  if (item->heals) Hits(battle).heal(enemy, item->heals);
  // Confusion is kept in the volatile state, apart from the status, so curing has to clear both.
  if (item->cures) enemy.cure(), state.confuseCount().clear();
  battle.say(trainer.nameOr("TRAINER") + " used " + Data(battle.data()).itemName(item->id) + "!");
  ItemsInBattle(battle).actOn(enemy, item->id);
  return true;
}

// The hook is wrapped around the ordinary choice: a mod may call on to vanillaEnemyMove or answer
// by itself. With nobody listening, the detour through values is skipped.
std::string EnemyChoice::enemyMove() {
  if (!Runtime::wantsHook("battle.enemy_action"_n)) return vanillaEnemyMove();
  const auto choose = [&](const Values&) { return Values{orAbsent(vanillaEnemyMove())}; };
  Value answer = askMods("battle.enemy_action"_n, choose, {battle.face()})[0];
  // A mod may answer with a bare move id or with a table; of a table `id` is taken first and
  // `move` if that is not truthy. An answer that is not truthy ends up as the empty string.
  if (const Table action(answer); !action.absent())
    answer = action.get("id"_n).truthy() ? action.get("id"_n) : action.get("move"_n);
  return answer.truthy() ? answer.shown() : "";
}

// A charging move comes first, then an encored one, then one that the monster is locked into.
// These skip the scoring altogether, and so does an empty pool, which leads to the forced move.
std::string EnemyChoice::vanillaEnemyMove() {
  const Monster enemy = battle.enemy();
  std::string locked = Volatile::peek(enemy).chargeMove().value();
  if (locked.empty()) locked = MoveLocks::encoredMove(enemy);
  if (locked.empty()) locked = MoveLocks::fightLockedMove(enemy);
  if (!locked.empty()) return locked;

  const MoveList pool = MoveLocks::usableMoves(enemy);
  if (pool.length() == 0) return MoveLocks::forcedMove(enemy);
  // A class with no layers switched on picks evenly among the usable moves; scoring would have
  // nothing to tell them apart by.
  const int flags = Ai::flagsOf(battle.trainer().attributes());
  if (flags == 0) return pool.at(battle.dice().oneTo(pool.length())).id();
  // The first usable move is kept as a fallback for when Ai::choose names none.
  const std::string first = pool.at(1).id(), chosen = Ai::choose(contextFor(pool, flags)).move;
  return chosen.empty() ? first : chosen;
}

// Fills a fresh context, with the enemy as attacker and the player as defender. A value that a
// layer reads but that is not put here reaches it as absent.
AiChoiceContext EnemyChoice::contextFor(const MoveList& pool, int flags) const {
  const Monster enemy = battle.enemy(), player = battle.player();
  const AiChoiceContext context(Table::make());
  const AiFighter attacker(context.attacker().ensure()), defender(context.defender().ensure());
  attacker.level() = enemy.level();
  attacker.stats().put(enemy.stats());
  attacker.types().put(battle.typeList(enemy));
  defender.hp() = player.hp();
  defender.stats().put(player.stats());
  defender.types().put(battle.typeList(player));
  defender.status().put(orAbsent(player.status()));
  defender.confused().put(Volatile::peek(player).confuseCount().present());

  context.moves().put(pool);
  // The closure holds the table of moves itself, so a lookup needs nothing from this EnemyChoice.
  context.moveDef().put(
      Function([moves = Data(battle.data()).moves()](const Values& given) { return Values{moves.get(given[0])}; }));
  context.typeChart().put(battle.typeChart());
  context.data().put(battle.data());
  context.enemyHp() = enemy.hp();
  context.enemyMaxHp() = enemy.maxHp();
  context.enemyTurns() = Volatile::peek(enemy).turnsTaken().value();
  context.playerTurns() = Volatile::peek(player).turnsTaken().value();
  context.smart().put(smartAiState());
  if (const BattleMove last = battle.moveDef(Volatile::peek(player).lastMove().value()); !last.absent())
    context.playerLastPower() = last.power();
  context.attackerStages().put(battle.stagesOf(enemy));
  context.defenderStages().put(battle.stagesOf(player));
  context.flags() = flags;
  context.random().put(battle.roller());
  return context;
}

// The power comes of the DVs' top bits, the type of the low ones.
std::optional<EnemyChoice::HiddenPower> EnemyChoice::hiddenPower(const Monster& monster) {
  constexpr const char* TYPES[] = {"FIGHTING", "FLYING", "POISON", "GROUND",   "ROCK",         "BUG", "GHOST",  "STEEL",
                                   "FIRE",     "WATER",  "GRASS",  "ELECTRIC", "PSYCHIC_TYPE", "ICE", "DRAGON", "DARK"};
  const StatBlock dvs = monster.dvs();
  if (dvs.absent()) return std::nullopt;
  // Gathers the highest bit of each of the four DVs, attack first. DVs of 15, 7, 8 and 3 give the
  // bits 1, 0, 1, 0, thus 10.
  int topBits = 0;
  for (const Stat stat : {Stat::attack, Stat::defense, Stat::speed, Stat::special})
    topBits = topBits * 2 + (dvs[stat] >> 3 & 1);
  // With those DVs the power is (10 * 5 + 3) / 2 + 31 = 57, rounded down at the division, and the
  // type is entry 3 * 4 + 3 = 15, DARK. The power runs from 31 to 70.
  return HiddenPower{(topBits * 5 + (dvs[Stat::special] & 3)) / 2 + 31,
                     TYPES[(dvs[Stat::attack] & 3) * 4 + (dvs[Stat::defense] & 3)]};
}

// The parts write separate keys of one table. Speed and weather are added here since they belong
// to neither monster alone.
SmartAiState EnemyChoice::smartAiState() const {
  const SmartAiState state(Table::make());
  describeEnemy(state);
  describePlayer(state);
  describePlayersMoves(state);
  const BattleStats stats(battle);
  // A tie in speed counts as not faster.
  state.enemyFaster().put(stats.effectiveSpeed(battle.enemy()) > stats.effectiveSpeed(battle.player()));
  state.weather() = battle.fields().weather().value();
  return state;
}

void EnemyChoice::describeEnemy(const SmartAiState& state) const {
  const Monster enemy = battle.enemy();
  const Volatile own = Volatile::peek(enemy);
  state.enemyHp() = enemy.hp();
  state.enemyMaxHp() = enemy.maxHp();
  state.enemyLevel() = enemy.level();
  state.enemyStatus().put(orAbsent(enemy.status()));
  state.enemyToxic() = enemy.status() == Status::TOXIC;
  state.enemySleepTurns() = enemy.status() == Status::SLEEP ? enemy.sleepTurns() : 0;
  state.enemyTypes().put(battle.typeList(enemy));
  state.stages().put(battle.stagesOf(enemy));
  state.enemyTurns() = own.turnsTaken().value();
  state.enemyLeechSeed() = own.leechSeed().present();
  state.enemyRage() = own.rage().present();
  state.enemyConfused() = own.confuseCount().present();
  // These three counts go over raw, so that an absent one stays absent and a rule can supply its
  // own default.
  state.enemyProtectCount().put(own.protectCount().raw());
  state.enemyFuryCutterCount().put(own.rampCount().raw());
  state.enemyPerishCount().put(own.perish().raw());
  state.enemySpikes() = battle.fields().spikes(Camp::enemy).present();
  state.enemyHasBench().put(!battle.bench(Camp::enemy).empty());
  // Fainted members do not count, so their status cannot make a party cure look worthwhile.
  state.enemyPartyStatus().put(
      std::ranges::any_of(recordsOf<Monster>(battle.party(Camp::enemy)),
                          [](const Monster& member) { return !member.isFainted() && member.status(); }));

  // Ids are noted for every move, effects only for those that have a record.
  Table effects = state.knownEffects().ensure(), ids = state.enemyMoveIds().ensure();
  bool worthAiming = false;
  for (const MoveEntry& entry : enemy.moves()) {
    ids.set(Value(entry.id()), true);
    const BattleMove move = battle.moveDef(entry.id());
    if (move.absent()) continue;
    effects.set(Value(move.effect()), true);
    // One move is enough. Its accuracy must be below 180 of 255 and its matchup at least neutral;
    // a move without an accuracy reads as 255 and so never asks for aim.
    worthAiming |= move.accuracyRaw().value_or(255) < Ai::LOCK_ON_ACCURACY &&
                   multiplier(move.type(), battle.player()) >= Matchups::NEUTRAL;
  }
  state.enemyInaccurateEffectiveMove().put(worthAiming);
  if (const auto hidden = hiddenPower(enemy)) {
    state.hiddenPowerPower() = hidden->power;
    state.hiddenPowerMatchup() = multiplier(hidden->type, battle.player());
  }
}

void EnemyChoice::describePlayer(const SmartAiState& state) const {
  const Monster player = battle.player();
  const Volatile its = Volatile::peek(player);
  state.playerHp() = player.hp();
  state.playerMaxHp() = player.maxHp();
  state.playerLevel() = player.level();
  state.playerStatus().put(orAbsent(player.status()));
  state.playerToxic() = player.status() == Status::TOXIC;
  state.playerTypes().put(battle.typeList(player));
  // One special type is enough, even when the other is physical.
  state.playerSpecialType() =
      std::ranges::any_of(battle.typesOf(player), [&](const std::string& type) { return !battle.isPhysical(type); });
  state.playerStages().put(battle.stagesOf(player));
  state.playerTurns() = its.turnsTaken().value();
  state.playerLeechSeed() = its.leechSeed().present();
  state.playerCharged() = its.chargeMove().present();
  state.playerFlying() = its.vanished().present();
  state.playerFlyingUp() = its.vanished() && its.chargeMove().is(knownMoves::FLY);
  state.playerUnderground() = its.vanished() && its.chargeMove().is(knownMoves::DIG);
  state.playerLockOn() = its.lockOn().present();
  state.playerIdentified() = its.identified().present();
  state.playerTrapped() = its.wrapCount().positive();
  state.playerCursed() = its.cursed().present();
  state.playerLastMon().put(battle.bench(Camp::player).empty());
}

// Judges the player by the moves it has used so far, not by all that it knows.
void EnemyChoice::describePlayersMoves(const SmartAiState& state) const {
  const Monster player = battle.player();
  const Volatile its = Volatile::peek(player);
  Table effects = state.playerUsedEffects().ensure();
  // Both counts start at a written 0, because mirrorCoatRule takes an unset count as "no idea" and
  // 0 as "none shown".
  state.playerPhysicalMoves() = 0;
  state.playerSpecialMoves() = 0;
  for (const Value& id : ListOf<Value>(its.usedMoves().raw())) {
    const BattleMove move = battle.moveDef(id.text());
    if (move.absent()) continue;
    effects.set(Value(move.effect()), true);
    if (move.power() > 0)
      (battle.isPhysical(move.type()) ? state.playerPhysicalMoves() : state.playerSpecialMoves()).add(1);
  }
  state.playerMatchupScore() = playerMatchupScore();

  const std::string ramp = battle.moveDef(its.rampMove().value()).effect();
  if (ramp == "EFFECT_FURY_CUTTER") state.playerFuryCutter() = its.rampCount().value();
  state.playerRollout() = ramp == "EFFECT_ROLLOUT";

  const std::string lastId = its.lastMove().value();
  state.playerLastMove() = lastId;
  // Remains unset when the last move is not among the player's own, and spiteRule then has no
  // opinion.
  if (const MoveEntry entry = Battle::findMove(player, lastId); !entry.absent()) state.playerLastMovePp() = entry.pp();
  if (const BattleMove last = battle.moveDef(lastId); !last.absent()) {
    // The defender here is the player, the move's own user: this is the matchup the enemy would
    // get by using the move back.
    state.playerLastMoveMatchup() = multiplier(last.type(), player);
    state.playerLastMoveSpecial() = !battle.isPhysical(last.type());
  }
}

}  // namespace kirvane::gen2
