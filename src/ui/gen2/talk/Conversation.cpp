/*
 * Starts the talk in the first update; `begun_` is set before it, so later updates return at once.
 */
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

void Conversation::update(double) {
  if (std::exchange(begun_, true)) return;
  talk([this](Dialogue& then) { tell(ending_, {converse(then)}); });
}

}  // namespace kirvane::gen2
