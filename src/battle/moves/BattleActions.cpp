/*
 * Takes one side's action through its turn. executeAction() drops an action that no longer makes
 * sense, and dispatch() sends the rest to an item, a switch, a recharge or a move. Before a move,
 * statusInterrupt() lets the user's status have its say and may cost it the turn; what passes goes
 * on to BattleMoves. The battle's state changes at once, while lines and animations are inserted
 * in the queue, so the order of the calls here is the order in which the player sees things.
 */
#include "battle/moves/BattleActions.h"

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/Replacements.h"
#include "battle/flow/Residuals.h"
#include "battle/moves/BattleMoves.h"
#include "battle/moves/TrainerAI.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "kirvane/Kirvane.h"
#include "kirvane/rules/Damage.h"

namespace kirvane {

void BattleActions::executeAction(const Battler& user, const Battler& target, const TurnAction& action) {
  // A mod that takes the action over replaces all of it, the residual damage below included.
  if (battle_.byMod("executeAction"_n, user, target, action)) return;
  // The other side may have acted since this action was chosen, so both monsters are looked at
  // again.
  if (battle_.course().decided() || user.mon().isFainted() || target.mon().isFainted() || action.absent()) return;
  BattleQueue& queue = battle_.queue();
  if (battle_.variant().ghost() && !user.isPlayer())
    queue.sayNext(battle_.romText("_GhostWarnsText", "GHOST: Get out...\nGet out..."));
  else
    dispatch(user, target, action);

  // A status that has landed shows only after its lines.
  queue.actNext([this] { battle_.presentation().effects().syncShownStatus(); });
  // Queued and not called, so that it comes after what the action has inserted. The battlers are
  // captured by copy because the row runs after this method has returned.
  if (battle_.ruleset().residualAfterMove())
    queue.actNext([this, user, target] { battle_.residuals().residualFor(user, target); });
}

void BattleActions::dispatch(Battler user, const Battler& target, const TurnAction& action) {
  // Worked out anew for each action, so that a hold which has ended early frees its victim.
  const Battler::Count hold = target.trappingTurns();
  // A hold at 0 has had its last blow but still binds until the turn ends, so 0 is written as 1.
  // No hold clears the count.
  user.boundTurns(hold ? Battler::Count(std::max(1, *hold)) : std::nullopt);

  BattleMoves& moves = battle_.moves();
  const std::string special = action.special();
  // Items and switches are the trainer's doing and skip the status checks, so they work even while
  // the monster sleeps.
  if (special == TurnAction::AI_ITEM) {
    useItem(action.item());
  } else if (special == TurnAction::AI_SWITCH) {
    switchEnemy(action.index());
  } else if (special == TurnAction::RECHARGE) {
    recharge(user, target);
  } else if (special == TurnAction::BOUND) {
    if (hold) statusInterrupt(user, target, {});
  } else if (special == TurnAction::TRAPPING) {
    if (!statusInterrupt(user, target, user.trapMove())) moves.continueTrapping(user, target);
  } else if (special == TurnAction::BIDE) {
    if (!statusInterrupt(user, target, BattleMoves::BIDE)) moves.continueBide(user, target);
  } else if (!statusInterrupt(user, target, action.id())) {
    moves.performMove(user, target, action.slot());
  }
}

void BattleActions::useItem(const std::string& item) {
  Lineup lineup = battle_.lineup();
  // A count that was never set is taken as 1, and it stops at 0: 3 becomes 2, while unset, 1 and 0
  // all become 0.
  lineup.aiUses(std::max(lineup.aiUses().value_or(1), 1) - 1);
  for (const std::string& line : TrainerAI::useItem(BattleBasics(battle_.face()), item)) battle_.queue().sayNext(line);
  battle_.queue().drainNext();
  Sound::play(battle_.data(), "Heal_HP");
}

void BattleActions::switchEnemy(int position) {
  const Lineup lineup = battle_.lineup();
  if (position == lineup.enemyIndex() || lineup.enemyParty().at(position).isFainted()) return;
  // Copied before bringInEnemy() puts another monster in place, since the line below names the one
  // that leaves.
  const std::string withdrawn = battle_.enemy().name();
  battle_.replacements().bringInEnemy(position);
  battle_.queue().sayNext(
      battle_.romText("_FoeWithdrawsText", "%s with-\ndrew %s!", {lineup.trainer().name(), withdrawn}));
  battle_.replacements().announceEnemy();
}

// A turn that is lost leaves the recharge owed.
void BattleActions::recharge(Battler user, const Battler& target) {
  if (preRechargeChecks(user, target)) return;
  user.mustRecharge(false);
  battle_.queue().sayNext(battle_.romText("_RechargesText", "%s\nmust recharge!", {user.displayName()}));
}

bool BattleActions::preRechargeChecks(const Battler& user, const Battler& target) {
  const MoveCheck found = Status::beforeRecharge(user, target, battle_.data());
  for (const MoveCheck::Line& line : found.lines) sayStatusMsg(user, line);
  return !found.canMove;
}

bool BattleActions::statusInterrupt(const Battler& user, const Battler& target,
                                    const std::optional<std::string>& selectedMoveId) {
  const BattleBasics basics(battle_.face());
  // The checks get the id of the chosen move, or nothing when the user is merely bound.
  const MoveCheck found = Status::beforeMove(user, basics.rng(), basics, selectedMoveId);
  for (const MoveCheck::Line& line : found.lines) sayStatusMsg(user, line);
  // Paralysis breaks off a longer move only if it was what cost this turn: the last line must give
  // it as the reason.
  if (found.selfHit)
    hitItself(user, target);
  else if (!found.canMove && user.mon().status() == Status::PARALYSIS && !found.lines.empty() &&
           found.lines.back().reason == MoveCheck::Reason::paralyzed)
    clearVolatiles(user, false);
  // Losing a charge to paralysis leaves the user out of reach with nothing left to release. It is
  // brought back here, unless the ruleset keeps it away.
  if (user.invulnerable() && user.charging().absent() && !battle_.ruleset().lostChargeStaysAwayBug()) comeBack(user);
  // A blow to itself may have brought the user down, and applyDamage() leaves the faint to its
  // caller.
  battle_.moves().faintIfDown(user);
  return found.selfHit || !found.canMove || user.mon().isFainted();
}

void BattleActions::comeBack(Battler user) {
  // The flag changes at once, while the picture returns only when its row is reached.
  user.invulnerable(false);
  battle_.queue().actNext([this, user] { battle_.presentation().effects().bringBack(user); });
}

void BattleActions::sayStatusMsg(const Battler& user, const MoveCheck::Line& line) {
  using enum MoveCheck::Reason;
  if (line.reason == asleep || line.reason == confused) return statusOnomatopoeia(user, line.reason == asleep);
  battle_.queue().sayNext(user.prefixEnemy(line.text));
}

void BattleActions::statusOnomatopoeia(const Battler& user, bool asleep) {
  BattleQueue& queue = battle_.queue();
  const bool isPlayer = user.isPlayer(), seenFirst = asleep && isPlayer;
  const char* anim =
      asleep ? (isPlayer ? "SLP_PLAYER_ANIM" : "SLP_ENEMY_ANIM") : (isPlayer ? "CONF_PLAYER_ANIM" : "CONF_ENEMY_ANIM");
  // The player's sleeping monster is animated before its line; the other three cases come after
  // theirs.
  if (seenFirst) queue.animNext(anim, isPlayer);
  queue.sayNext((asleep ? Status::fastAsleepLine : Status::confusedLine)(battle_.data(), user.displayName()));
  if (!seenFirst) queue.animNext(anim, isPlayer);
}

void BattleActions::hitItself(const Battler& user, const Battler& opponent) {
  // It is the opponent's screen that softens this blow, as on the cartridge.
  const DamageOptions options = DamageOptions::make({.forceCrit = false, .typeless = true, .screens = opponent});
  // The user is both attacker and defender, so its own stats decide the damage.
  const Blow blow = battle_.rules().computeDamage(user, user, MoveDef::ofConfusion(), options);
  battle_.queue().sayNext(battle_.romText("_HitsItselfText", "It hurt itself in\nits confusion!"));
  battle_.queue().animNext(Kirvane::FALLBACK_MOVE, !user.isPlayer());
  // Must come before the damage: applyDamage() adds to bideDamage while bideTurns is set, and this
  // blow is not to be stored.
  clearVolatiles(user, true);
  battle_.moves().applyDamage(user, blow.damage);
}

void BattleActions::clearVolatiles(Battler user, bool selfHit) {
  if (battle_.byMod("clearVolatiles"_n, user, selfHit)) return;
  user.bideTurns({});
  user.bideDamage({});
  user.clearRampage();
  user.charging({});
  user.chargeReady(false);
  // Frees the victim too, as dispatch() reads this count to tell whether the other side is bound.
  user.trappingTurns({});
  if (!selfHit) return;
  user.invulnerable(false);
  user.flinched(false);
}

}  // namespace kirvane
