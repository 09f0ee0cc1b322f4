/*
 * Ties this object's buses and error table to the runtime for its lifetime, and runs Lua chunks
 * whose globals fall back on globalNames().
 */
#include "support/TestMods.h"

#include "base/ModCode.h"
#include "hooks/Runtime.h"

namespace kirvane {

TestMods::TestMods() {
  globals.meta(Table::make({{"__index"_n, globalNames()}}));
  Runtime::install(events, hooks, modErrors);
}

TestMods::~TestMods() {
  Runtime::reset();
}

Value TestMods::lua(const std::string& source) {
  return ModCode::run(Function::compile(source, "=test", globals), {})[0];
}

}  // namespace kirvane
