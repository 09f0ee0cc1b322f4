/*
 * Turns the held buttons into at most one direction: the first in the order up, down, left, right
 * wins, so up and left together give up. If the movement hook is wanted, its answer then has the
 * last word.
 */
#include "online/client/HeldDirection.h"

#include "hooks/Runtime.h"
#include "input/Input.h"

namespace kirvane::online {

std::optional<Direction> heldDirection(const Input& input) {
  constexpr std::pair<Button, Direction> BY_PRIORITY[] = {{Button::up, Direction::up},
                                                          {Button::down, Direction::down},
                                                          {Button::left, Direction::left},
                                                          {Button::right, Direction::right}};
  std::optional<Direction> held;
  for (const auto& [button, direction] : BY_PRIORITY)
    if (!held && input.isDown(button)) held = direction;

  const Name hook = "movement.input_direction"_n;
  if (!Runtime::wantsHook(hook)) return held;
  const Value given = held ? Value(directionName(*held)) : Value();
  const Value answer =
      Runtime::call(hook, Runtime::unchanged, {given, Table::make({{"input"_n, input.face()}, {"online"_n, true}})})[0];
  // Text that names no direction leaves the held one in force, whereas an absent answer is not
  // replaced by it.
  const auto chosen = directionNamed(answer.text());
  return chosen || answer.absent() ? chosen : held;
}

}  // namespace kirvane::online
