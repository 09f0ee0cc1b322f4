#include "ui/widgets/Callback.h"

namespace kirvane {

Function action(std::function<void()> run) {
  return Function([run = std::move(run)](const Values&) {
    run();
    return Values{};
  });
}

Function boundTo(const Value& owner, Function::Native run) {
  static thread_local const Function bind =
      Function::compile("local run, owner = ... return function(...) return run(owner, ...) end", "=callback");
  return Function(bind({Function(std::move(run)), owner})[0]);
}

}  // namespace kirvane
