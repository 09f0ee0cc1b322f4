#pragma once
#include "base/Merge.h"
#include "support/Lua.h"

namespace kirvane {

// A value as a mod would write it, with DELETE at hand and `f` for any function.
inline Value written(const std::string& source) {
  const Table names = Table::make({{"DELETE"_n, Merge::DELETE()}, {"f"_n, Function::compile("", "=f")}});
  return Function::compile("return " + source, "=written", names)({})[0];
}

}  // namespace kirvane
