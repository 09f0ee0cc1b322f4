#pragma once
#include "base/Value.h"

namespace kirvane {

// Calls a hook whose answer enters the rules. Where that does not fit, or the built-in behaviour cannot work with what
// a mod has handed on, the built-in answer counts. It is not worked out twice, which would cost another draw.
Values askMods(const Name& hook, const Function::Native& builtIn, const Values& arguments,
               const std::function<bool(const Values& answer)>& fits = {});

}  // namespace kirvane
