#include "online/menus/Reading.h"

#include "core/StateStack.h"
#include "ui/widgets/ChoiceBox.h"

namespace kirvane::online {

bool isReading(const StateStack& stack) {
  const int top = stack.count(), text = objectOf<ChoiceBox>(stack.top()) ? top - 1 : top;
  const bool listens = !stack.top().get("capture"_n).absent();  // for the next key, which must answer nothing else
  return listens || (text > 0 && flag(stack.at(text), "isTextBox"_n));
}

}  // namespace kirvane::online
