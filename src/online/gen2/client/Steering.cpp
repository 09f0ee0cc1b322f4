#include "online/gen2/client/Steering.h"

#include "input/Input.h"
#include "online/client/HeldDirection.h"
#include "online/gen2/client/AuthoritativeClient2.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int ACTIVE_INPUT_TICKS = 3, IDLE_INPUT_TICKS = 60;

}  // namespace

bool Steering::isFree() const {
  const Player* player = client_.localPlayer();
  return client_.isAdmitted() && !client_.isPresenting() && !client_.isProfileChangePending() &&
         !client_.field().isBusy() && !(player && player->mode == Player::Mode::battle);
}

void Steering::captureInput(const Input* input) {
  clientTick_++;
  presented_.reset();
  if (!isFree()) return;
  const auto held = input ? online::heldDirection(*input) : std::nullopt;
  const bool action = input && input->wasPressed(Button::a);
  if (!action) presented_ = held;

  const bool isChanged = held != sentDirection_ || action != sentAction_;
  if (++sinceInput_ < (held ? ACTIVE_INPUT_TICKS : IDLE_INPUT_TICKS) && !isChanged) return;
  if (!client_.send([&] { return client_.protocol().input(clientTick_, held, action); })) return;
  sentDirection_ = held;
  sentAction_ = action;
  sinceInput_ = 0;
}

}  // namespace kirvane::gen2::wire
