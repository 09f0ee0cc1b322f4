/*
 * Ranks two battlers by their moves' priority, then by speed after stage, badge and status, and
 * tosses for a full tie.
 */
#include "kirvane/rules/TurnOrder.h"

#include "kirvane/rules/Damage.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

int priorityOf(const MoveDef& move) {
  const std::string id = move.id();
  return move.priority().value_or(id == "QUICK_ATTACK" ? 1 : id == "COUNTER" ? -1 : 0);
}

}  // namespace

bool TurnOrder::firstMover(const Battler& a, const MoveDef& aMove, const Battler& b, const MoveDef& bMove,
                           const Rng& rng, bool invertTie) {
  const std::pair ofA(priorityOf(aMove), effectiveSpeed(a)), ofB(priorityOf(bMove), effectiveSpeed(b));
  // On a toss of 0 `a` goes first, or `b` with `invertTie`, so peers that draw the same number
  // agree on the battler.
  return ofA != ofB ? ofA > ofB : (rng(0, 1) == 0) != invertTie;
}

int TurnOrder::effectiveSpeed(const Battler& battler) {
  const int speed = Damage::applyBadgeBoost(battler, BattleStat::speed, battler.stagedStat(BattleStat::speed));
  return Status::penalized(battler, BattleStat::speed, speed);
}

}  // namespace kirvane
