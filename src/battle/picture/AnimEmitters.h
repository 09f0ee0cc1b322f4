#pragma once
#include "battle/picture/Animation.h"

namespace kirvane {

// The steps of an effect whose sprites are computed; none for any other effect.
std::vector<AnimStep> emittedSteps(AnimEffect effect, bool attackerIsPlayer);

}  // namespace kirvane
