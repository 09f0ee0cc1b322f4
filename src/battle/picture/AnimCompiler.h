#pragma once
#include <functional>

#include "battle/picture/AnimData.h"
#include "battle/picture/Animation.h"

namespace kirvane {

// Is told of what the data lacks, under a key that is the same whenever the same thing is missed.
using AnimWarning = std::function<void(const std::string& key, const std::string& text)>;

// Walks an animation's rows as the console would, with its table of sprites, and writes down what is seen and when.
// Raises Error for a row that is of a wrong type, and for an animation beyond all measure.
Animation compileAnimation(const AnimData& data, const std::string& id, bool attackerIsPlayer,
                           const AnimOptions& options, const AnimWarning& warn);

}  // namespace kirvane
