#include "base/BoundTo.h"

#include "base/ModCode.h"

namespace kirvane {

Function boundTo(const Value& owner, Function::Native run) {
  static thread_local const Function bind = Function::compile(
      "local run, owner = ... return function(...) return run(owner, ...) end", "=callback", ModCode::ourGlobals());
  return Function(bind({Function(std::move(run)), owner})[0]);
}

}  // namespace kirvane
