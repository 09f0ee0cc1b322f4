/*
 * Turns the two sides' actions into a turn: a row for the first to move, one for the second and
 * one for the turn's end. `resolveTurn` picks the enemy's action itself, counts the turn and plays
 * the queue, while `queueTurn` takes both actions as given. The enemy's action comes from a mod if
 * it offers a possible one, and else from locks, a trainer's brain, its class and the ordinary
 * choice of a move, in that order.
 */
#include "battle/flow/BattleTurn.h"

#include "base/Logger.h"
#include "base/ModCode.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/Residuals.h"
#include "battle/moves/BattleActions.h"
#include "battle/moves/TrainerAI.h"
#include "battle/queue/BattleQueue.h"
#include "battle/records/LinkSide.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/TurnOrder.h"

namespace kirvane {

void BattleTurn::resolveTurn(const TurnAction& playerAction) {
  // Chosen before the player's action has had any effect, and before `queueTurn` asks for the
  // order. Moving it would change the sequence of random draws.
  const TurnAction theirs = enemyAction();
  battle_.tally().countTurn();
  queueTurn(playerAction, theirs);
  battle_.course().playQueue();
}

void BattleTurn::queueTurn(const TurnAction& playerAction, const TurnAction& theirs) {
  const Tally tally = battle_.tally();
  if (Runtime::wants("battle.turn_started"_n))
    Runtime::emit("battle.turn_started"_n, Table::make({{"battle"_n, tally},
                                                        {"turn"_n, tally.turnCount()},
                                                        {"playerAction"_n, playerAction},
                                                        {"enemyAction"_n, theirs}}));
  // Over the link a side that has switched has no action, and no draw is spent on the order.
  const bool alone = battle_.course().isLink() && (playerAction.absent() || theirs.absent());
  // If the player has switched, `playerAction` is absent and `theirs` is not, so this gives false
  // and the enemy's row comes first. The row of the absent action is queued all the same.
  const bool playerFirst = alone ? theirs.absent() : playerMovesFirst(playerAction, theirs);
  for (const bool isPlayer : {playerFirst, !playerFirst}) {
    // Who stands there is asked only when the row runs: the first to move may have sent in another.
    battle_.queue().act([this, isPlayer, action = isPlayer ? playerAction : theirs] {
      const Lineup lineup = battle_.lineup();
      battle_.actions().executeAction(lineup.battler(isPlayer), lineup.battler(!isPlayer), action);
    });
  }
  battle_.queue().act([this] { endOfTurn(); });
}

bool BattleTurn::playerMovesFirst(const TurnAction& playerAction, const TurnAction& enemyAction) const {
  static constexpr Name HOOK{"battle.turn_order"};
  // Actions without a move id, such as the special ones, go into the comparison with an absent
  // move.
  const auto moveOf = [this](const TurnAction& action) {
    return action.id() ? battle_.rules().moveDef(action) : MoveDef();
  };
  const MoveDef ours = moveOf(playerAction), theirs = moveOf(enemyAction);
  // The two ends of a link see the sides the other way round. Turning the tie on the mirrored end
  // lets both name the same battler as first.
  const bool invertTie = LinkSide(battle_.face()).isMirrored();
  if (!Runtime::wantsHook(HOOK))
    return TurnOrder::firstMover(battle_.player(), ours, battle_.enemy(), theirs, battle_.rng(), invertTie);

  const auto builtIn = [](const Values& given) {
    const Table options(given[4]);
    return Values{TurnOrder::firstMover(Battler(given[0]), MoveDef(given[1]), Battler(given[2]), MoveDef(given[3]),
                                        Rng(options.get("rng"_n)), options.get("invertTie"_n).truthy())};
  };
  // Outside a link the flag is absent for mods, and the built-in rule reads that as false.
  const Table options =
      Table::make({{"rng"_n, battle_.rng()}, {"invertTie"_n, battle_.course().isLink() ? Value(invertTie) : Value()}});
  // An answer that is not truthy lets the enemy go first.
  return askMods(HOOK, builtIn, {battle_.player(), ours, battle_.enemy(), theirs, options})[0].truthy();
}

// For a turn in which the player does nothing, as when a ghost scares its monster. No order is
// asked and the turn is not counted here. The enemy's action is chosen only when its row runs,
// unlike in `resolveTurn`.
void BattleTurn::queueFreeMove() {
  battle_.queue().act([this] { enemyActs(); });
  battle_.residuals().queueResidual(battle_.player(), battle_.enemy());
  battle_.queue().act([this] { endOfTurn(); });
}

void BattleTurn::enemyActs() {
  const TurnAction action = enemyAction();
  battle_.actions().executeAction(battle_.enemy(), battle_.player(), action);
}

void BattleTurn::endOfTurn() {
  // A mod that takes this over also takes over the event below, which is then not sent from here.
  if (battle_.byMod("endOfTurn"_n)) return;
  // Once the battle is decided nobody is hurt any more, but the end of the turn is still
  // announced.
  if (!battle_.course().decided()) {
    Residuals& residuals = battle_.residuals();
    residuals.sweep();
    residuals.applyFieldResiduals();
    residuals.tickTokens();
    // Comes last so that it can find those whom the steps before it brought down.
    residuals.faintTheUnnoticed();
  }
  if (Runtime::wants("battle.turn_ended"_n))
    Runtime::emit("battle.turn_ended"_n,
                  Table::make({{"battle"_n, battle_.face()}, {"turn"_n, battle_.tally().turnCount()}}));
}

// An impossible action from a mod is no error: the question moves on to the hook, and from there
// to the built-in choice.
TurnAction BattleTurn::enemyAction() {
  static constexpr Name HOOK{"battle.enemy_action"};
  if (const auto action = battle_.byMod<TurnAction>("enemyAction"_n); action && isPossible(*action)) return *action;
  if (!Runtime::wantsHook(HOOK)) return vanillaEnemyAction();
  return TurnAction(askMods(
      HOOK, [this](const Values&) { return Values{vanillaEnemyAction()}; }, {battle_.face()},
      [this](const Values& answer) { return isPossible(answer[0]); })[0]);
}

TurnAction BattleTurn::vanillaEnemyAction() {
  if (const auto action = battle_.byMod<TurnAction>("vanillaEnemyAction"_n); action && isPossible(*action))
    return *action;
  const Battler enemy = battle_.enemy();
  // A lock comes before everything below, so a trainer's brain is not asked while its monster must
  // recharge or is bound.
  if (const TurnAction locked = battle_.menus().lockedAction(enemy); !locked.absent()) return locked;
  if (const auto chosen = brainsChoice()) return *chosen;
  if (const TurnAction special = TrainerAI::classAction(battle_.basics()); !special.absent()) return special;
  return TrainerAI::chooseMove(enemy, battle_.rng(), battle_.basics());
}

// A trainer's own function decides in place of all rules, also to do nothing.
std::optional<TurnAction> BattleTurn::brainsChoice() const {
  const Trainer trainer = battle_.lineup().trainer();
  if (!battle_.course().isTrainer() || trainer.absent()) return std::nullopt;
  // A trainer's own brain goes before that of its class.
  const Function brain = trainer.brain().absent() ? TrainerAI::classFor(battle_.basics()).brain() : trainer.brain();
  if (brain.absent()) return std::nullopt;
  try {
    const Value action = ModCode::run(brain, {battle_.face()})[0];
    // Thrown to reach the handler below, so a bad choice is logged and dropped just like a crash.
    // The empty result then lets the ordinary choice go on, whereas an absent action inside the
    // result means that the trainer does nothing.
    if (!isPossible(action)) throw Error("it chose what cannot be done");
    return TurnAction(action);
  } catch (const std::exception& failure) {
    Logger::error("trainer %s failed in brain: %s", trainer.id(), failure.what());
    return std::nullopt;
  }
}

bool BattleTurn::isPossible(const Value& enemyAction) const {
  const TurnAction action(enemyAction);
  // Doing nothing is allowed, but only when the value itself says so. A value that holds something
  // and yet yields no action is refused.
  if (action.absent()) return !enemyAction.truthy();
  if (action.special() != TurnAction::AI_SWITCH) return true;
  // A switch has to bring in someone who can stand and who is not already out.
  const Monster incoming = battle_.lineup().enemyParty().at(action.index());
  return !incoming.isFainted() && !incoming.is(battle_.enemy().mon());
}

// Wild and link battles have no trainer class to ask and get 0.
int BattleTurn::aiUsesFor() const {
  if (const auto uses = battle_.byMod<int>("aiUsesFor"_n)) return *uses;
  const bool hasClass = battle_.course().isTrainer() && !battle_.lineup().trainer().absent();
  return hasClass ? TrainerAI::classFor(battle_.basics()).uses() : 0;
}

}  // namespace kirvane
