#pragma once
#include "base/Value.h"

namespace kirvane {

// A callback of ours: calls `run` with the owner before its own arguments. The heap itself holds the owner, so the
// collector can free it together with functions that lead back to it.
Function boundTo(const Value& owner, Function::Native run);

}  // namespace kirvane
