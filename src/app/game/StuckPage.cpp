/*
 * Judges the top screen by the kind of its `update`, so a field of that name that is no function
 * counts as lacking. The warning goes out before B is looked at, whether or not it is pressed.
 */
#include "app/game/StuckPage.h"

#include "base/ModCode.h"
#include "base/Recurring.h"
#include "core/StateStack.h"
#include "input/Input.h"

namespace kirvane {

void leaveStuckPage(const Game& game) {
  const Table page = game.stack().top();
  if (page.absent() || page.look("update"_n).kind() == Kind::function) return;
  Recurring::warn("%sa mod's page has no update; B closes it", ModCode::tagOf(Function(page.look("draw"_n))));
  if (game.input().wasPressed(Button::b)) game.stack().pop();
}

}  // namespace kirvane
