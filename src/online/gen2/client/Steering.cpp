/*
 * Turns held buttons into input messages, at once on a change and otherwise by a count of steps,
 * and remembers as sent only what has gone out.
 */
#include "online/gen2/client/Steering.h"

#include "input/Input.h"
#include "online/client/HeldDirection.h"
#include "online/gen2/client/AuthoritativeClient2.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int ACTIVE_INPUT_TICKS = 3, IDLE_INPUT_TICKS = 60;

}  // namespace

void Steering::captureInput(const Input* input) {
  clientTick_++;
  presented_.reset();
  if (!client_.isWalkingFreely()) return;
  const auto held = input ? online::heldDirection(*input) : std::nullopt;
  const bool action = input && input->wasPressed(Button::a);
  if (!action) presented_ = held;

  const bool isChanged = held != sentDirection_ || action != sentAction_;
  // With a held direction the count goes 1, 2 and sends at 3. The increment stands left of && so
  // that it runs either way.
  if (++sinceInput_ < (held ? ACTIVE_INPUT_TICKS : IDLE_INPUT_TICKS) && !isChanged) return;
  const auto hint = held != sentDirection_ || action ? client_.movement().hint() : std::nullopt;
  Table sent;
  // After a failed send the change still differs from what was sent, so the next step tries again.
  if (!client_.send([&] { return sent = client_.protocol().input(clientTick_, held, action, hint); })) return;
  client_.movement().sent(static_cast<int64_t>(sent.get("seq"_n).number()), hint.has_value());
  sentDirection_ = held;
  sentAction_ = action;
  sinceInput_ = 0;
}

}  // namespace kirvane::gen2::wire
