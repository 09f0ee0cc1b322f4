#pragma once
#include "base/Result.h"
#include "base/Value.h"

namespace kirvane {

// The gate through which source text of mods becomes code: a function that has not run yet, and that knows no other
// global names than those it is given. Compiled code, which could break out of any sandbox, is refused.
Result<Function> compileModSource(std::string_view source, const std::string& name = "=(data)",
                                  const Table& globals = Table::make(),
                                  const std::string& bytecodeMessage = "Lua data must be source, not bytecode");

}  // namespace kirvane
