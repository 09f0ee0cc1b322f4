/*
 * Wraps a native function in a small Lua closure whose upvalues hold the function and its owner.
 * The two makers differ only in the globals that closure is compiled with: our own, or a new
 * table.
 */
#include "base/BoundTo.h"

#include "base/BoundForMods.h"
#include "base/ModCode.h"

namespace kirvane {

namespace {

Function binder(const Table& globals) {
  return Function::compile("local run, owner = ... return function(...) return run(owner, ...) end", "=callback",
                           globals);
}

}  // namespace

Function boundTo(const Value& owner, Function::Native run) {
  static thread_local const Function bind = binder(ModCode::ourGlobals());
  return Function(bind({Function(std::move(run)), owner})[0]);
}

Function boundForMods(const Value& owner, Function::Native run) {
  static thread_local const Function bind = binder(Table::make());
  return Function(bind({Function(std::move(run)), owner})[0]);
}

}  // namespace kirvane
