/*
 * Wraps run in a callback that drops its arguments and returns nothing.
 */
#include "ui/widgets/Callback.h"

#include "base/ModCode.h"

namespace kirvane {

Function action(std::function<void()> run) {
  return ModCode::ours([run = std::move(run)](const Values&) {
    run();
    return Values{};
  });
}

}  // namespace kirvane
