#pragma once
#include "base/Value.h"

namespace kirvane {

// As `boundTo`, for a function that mods are handed: what it raises among their callbacks counts as theirs.
Function boundForMods(const Value& owner, Function::Native run);

}  // namespace kirvane
