#pragma once
#include "kirvane/rules/Battler.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/Rng.h"

namespace kirvane {

// Who acts first in a turn.
struct TurnOrder {
  // True for `a`. Who uses no move has an absent one. Link peers each see themselves as `a`, so one of them turns the
  // toss of a tie round.
  static bool firstMover(const Battler& a, const MoveDef& aMove, const Battler& b, const MoveDef& bMove,
                         const Rng& rng = {}, bool invertTie = false);
  static int effectiveSpeed(const Battler& battler);  // with its stage, badge and status
};

}  // namespace kirvane
