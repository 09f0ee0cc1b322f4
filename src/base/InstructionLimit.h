#pragma once
#include "base/Result.h"
#include "base/Value.h"

namespace kirvane {

// Calls mod code that has no business running long, and gives its first answer. It fails when it raises, or takes more
// than so many instructions.
Result<Value> callWithin(int mostInstructions, const Function& code);

}  // namespace kirvane
