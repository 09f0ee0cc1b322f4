#include "ui/widgets/Callback.h"

namespace kirvane {

Function action(std::function<void()> run) {
  return Function([run = std::move(run)](const Values&) {
    run();
    return Values{};
  });
}

}  // namespace kirvane
