/*
 * Plays one turn from the player's action and hands back the queued events. Running, switching and
 * the enemy's own switch or item come before the order is drawn, so the attacks meet whoever
 * stands there by then. Each side then gets its half, with a sweep for faints after each, and the
 * end of the turn follows unless a forced switch has cancelled it. The working copy of the choices
 * carries the decisions from step to step, and flags in the battle's fields cut the turn short.
 */
#include "battle/gen2/turn/Turn.h"

#include "battle/gen2/ai/EnemyChoice.h"
#include "battle/gen2/moves/MoveUse.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Statuses.h"
#include "battle/gen2/turn/EndOfTurn.h"
#include "battle/gen2/turn/Escape.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/ItemsInBattle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Obedience.h"
#include "battle/gen2/turn/Switching.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Happiness.h"

namespace kirvane::gen2 {

// A mod may replace the turn entirely. When the battle is over no turn runs, but what is still
// queued is handed out. The end is announced only if runTurn got as far as opening the turn, which
// also covers a battle that ended halfway through it.
BattleEvents Turn::takeTurn(const BattleAction& action) {
  if (const auto theirs = battle.byMod<BattleEvents>("takeTurn"_n, action)) return *theirs;
  if (!battle.over()) runTurn(action);
  const BattleEvents events = battle.takeEvents();
  if (battle.fields().turnOpen().take() && Runtime::wants("battle.turn_ended"_n))
    Runtime::emit("battle.turn_ended"_n, battle.payload({{"turn"_n, battle.fields().turn().value()}}));
  return events;
}

void Turn::runTurn(const BattleAction& action) {
  const BattleFields facts = battle.fields();
  facts.turn().add(1);
  for (const Camp camp : BOTH_CAMPS) ItemsInBattle(battle).checkBerserkGene(battle.active(camp));
  for (const Camp camp : BOTH_CAMPS) Volatile::of(battle.active(camp)).tookThisTurn().clear();
  facts.faintInterrupt().clear();

  Choices choices{action, action.kind()};
  if (!actAtOnce(choices)) return;
  // A switch or an item uses up the enemy's half, so a move is chosen only when neither took
  // place. Otherwise enemyMove stays empty.
  choices.enemyIsDone = EnemyChoice(battle).enemyTrySwitchOrItem();
  if (!choices.enemyIsDone) choices.enemyMove = EnemyChoice(battle).enemyMove();
  if (Runtime::wants("battle.turn_started"_n)) tellStarted(choices);
  // Set only after actAtOnce has let the turn go on, so an escape counts up the turn but never
  // announces its end.
  facts.turnOpen() = true;

  const Camp first = firstMover(choices);
  facts.firstMover() = wordOf(first);
  const auto attack = [&](Camp camp) { camp == Camp::player ? playerAttack(choices) : enemyAttack(choices); };
  Faints faints(battle);
  attack(first);
  if (faints.sweep() == Faints::Found::battleOver) return;
  // After a faint the other side loses its half, even where a replacement stands there already.
  if (!facts.faintInterrupt().take() && !battle.player().isFainted()) attack(opposite(first));
  if (faints.sweep() == Faints::Found::battleOver) return;
  facts.faintInterrupt().clear();

  // A forced switch skips the end-of-turn effects, but faints are still resolved.
  if (!facts.forcedSwitch().take()) EndOfTurn(battle).run();
  faints.resolveFaints();
}

// Handles what comes before both attacks. An escape that succeeds or is refused stops the turn.
// One that merely fails becomes SKIP, as a switch does, so the player's half passes idly and the
// enemy still acts. An item keeps its kind, and playerAttack passes over it too.
bool Turn::actAtOnce(Choices& choices) {
  if (choices.kind == BattleAction::RUN) {
    if (Escape(battle).tryRun() || battle.fields().runRefused()) return false;
    Volatile::of(battle.player()).endBide();
    choices.kind = BattleAction::SKIP;
  } else if (choices.kind == BattleAction::SWITCH) {
    Switching(battle).switchTo(choices.action.index().value_or(0));
    choices.kind = BattleAction::SKIP;
  } else if (choices.kind == BattleAction::ITEM) {
    if (ItemsInBattle::isXItem(choices.action.item())) Happiness::change(battle.player(), Happiness::USEDXITEM);
    Volatile::of(battle.player()).endBide();
  }
  return true;
}

void Turn::tellStarted(const Choices& choices) {
  const Value move = orAbsent(choices.action.move()), theirs = orAbsent(choices.enemyMove);
  const Table playerAction = Table::make({{"kind"_n, choices.kind},
                                          {"id"_n, move},
                                          {"move"_n, move},
                                          {"index"_n, orAbsent(choices.action.index())},
                                          {"item"_n, orAbsent(choices.action.item())}});
  const Table enemyAction =
      theirs.absent() ? Table() : Table::make({{"kind"_n, BattleAction::MOVE}, {"id"_n, theirs}, {"move"_n, theirs}});
  Runtime::emit("battle.turn_started"_n, battle.payload({{"turn"_n, battle.fields().turn().value()},
                                                         {"playerAction"_n, playerAction},
                                                         {"enemyAction"_n, enemyAction}}));
}

// By the move that was chosen, whichever is forced later; and it draws even when the enemy has no move to make.
Camp Turn::firstMover(const Choices& choices) {
  // With nothing to compare, the player's idle half goes first and no order is worked out, so the
  // hook is not asked either.
  if (isAmong(choices.kind, {BattleAction::SKIP, BattleAction::ITEM})) return Camp::player;
  const BattleStats stats(battle);
  const std::string move = choices.action.move();
  if (!Runtime::wantsHook("battle.turn_order"_n)) return stats.orderOf(move, choices.enemyMove);
  // The default reads both moves from the context and not from choices, so an order worked out
  // after a mod has changed the context follows the changed moves. The context is the fifth value
  // given, hence index 4.
  const auto order = [&](const Values& given) {
    const Table context(given[4]);
    return Values{stats.orderOf(context.get("playerMove"_n).text(), context.get("enemyMove"_n).text()) == Camp::player};
  };
  const Table context =
      battle.rollingPayload({{"playerMove"_n, orAbsent(move)}, {"enemyMove"_n, orAbsent(choices.enemyMove)}});
  const Values given{battle.player(), battle.moveDef(move), battle.enemy(), battle.moveDef(choices.enemyMove), context};
  return askMods("battle.turn_order"_n, order, given)[0].truthy() ? Camp::player : Camp::enemy;
}

// The locks end along with the refused move, so a disabled move isn't forced again by them.
bool Turn::stoppedByDisable(const Monster& monster, const std::string& move) {
  if (!MoveLocks::moveDisabled(monster, move)) return false;
  Volatile::of(monster).endLocks();
  battle.sayOf(monster, "'s " + Data(battle.data()).moveName(move) + " is DISABLED!");
  return true;
}

void Turn::playerAttack(const Choices& choices) {
  const Monster monster = battle.player();
  if (choices.kind != BattleAction::MOVE || monster.isFainted()) return;
  if (battle.enemy().isFainted()) return;  // it has just been switched into spikes
  // A forced move takes precedence over the chosen one, and canAct judges that move before
  // Struggle can replace it.
  std::string move = MoveLocks::forcedMove(monster);
  if (move.empty()) move = choices.action.move();
  if (!Statuses(battle).canAct(monster, move)) return;

  const bool continuing = !MoveLocks::lockedInMove(monster).empty();
  const bool storing = !move.empty() && move == MoveLocks::fightLockedMove(monster);
  // Struggle steps in only when no usable move is left and the monster is neither locked in a move
  // nor on its fight-locked one, since those go on regardless.
  if (!continuing && !storing && !MoveLocks::hasUsableMoves(monster)) {
    battle.sayOf(monster, " has no moves left!");
    move = knownMoves::STRUGGLE;
  }
  // Disable is checked first, so obedience isn't tested for a move that is stopped anyway. A move
  // being continued skips the obedience test.
  if (stoppedByDisable(monster, move) || (!continuing && Obedience(battle).checkObedience(move))) return;
  MoveUse::useMove(battle, monster, battle.enemy(), move);
}

void Turn::enemyAttack(const Choices& choices) {
  const Monster monster = battle.enemy();
  // Fleeing is tried only by an enemy that still has its half and stands, and a successful flight
  // takes the place of the attack.
  if (choices.enemyIsDone || monster.isFainted() || Escape(battle).tryEnemyFlee()) return;
  const std::string move = choices.enemyMove.empty() ? knownMoves::STRUGGLE : choices.enemyMove;
  if (Statuses(battle).canAct(monster, move) && !stoppedByDisable(monster, move))
    MoveUse::useMove(battle, monster, battle.player(), move);
}

}  // namespace kirvane::gen2
