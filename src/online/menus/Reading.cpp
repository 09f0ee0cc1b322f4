#include "online/menus/Reading.h"

#include "core/StateStack.h"
#include "ui/widgets/ChoiceBox.h"

namespace kirvane::online {

bool isReading(const StateStack& stack) {
  const int top = stack.count(), text = objectOf<ChoiceBox>(stack.top()) ? top - 1 : top;
  return text > 0 && flag(stack.at(text), "isTextBox"_n);
}

}  // namespace kirvane::online
