#include "online/menus/Reading.h"

#include "core/StateStack.h"
#include "ui/options/BindingsMenu.h"
#include "ui/widgets/ChoiceBox.h"

namespace kirvane::online {

bool isReading(const StateStack& stack) {
  const int top = stack.count(), text = objectOf<ChoiceBox>(stack.top()) ? top - 1 : top;
  // CONTROLS takes the next key, which must answer nothing else.
  const bool listens = objectOf<BindingsMenu>(stack.top()) && flag(stack.top(), "capture"_n);
  return listens || (text > 0 && flag(stack.at(text), "isTextBox"_n));
}

}  // namespace kirvane::online
