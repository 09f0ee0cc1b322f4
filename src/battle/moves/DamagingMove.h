#pragma once
#include "battle/moves/MoveEffectContext.h"

namespace kirvane {

// Takes a move with power through its stages, from the first test whether it hits to its side effect. Without a record
// it does plain damage.
void runDamaging(const MoveEffectContext& use, const EffectRecord& record);

}  // namespace kirvane
