/*
 * Gathers what the player holds in a step and sends it to the server. A step begins with
 * beginStep, captureOverworldInput fills in the buttons, and flushInput compares them with what
 * was last sent. A change or a press of A goes out at once; otherwise the schedule repeats the
 * input after a second without any. The ping runs on a clock of its own.
 */
#include "online/client/InputPacing.h"

#include "input/Input.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/HeldDirection.h"

namespace kirvane::online {

namespace {

constexpr double INPUT_INTERVAL = 1.0 / 20, IDLE_INPUT_INTERVAL = 1, PING_INTERVAL = 10;

}  // namespace

void InputPacing::beginStep() {
  pace_.direction.reset();
  pace_.brake = false;
}

void InputPacing::captureOverworldInput(const Input& input) {
  const Fence& fence = client_.fence();
  if (fence.holdsInput()) {
    // Assigned, not added to: while the fence holds input, an earlier press is dropped, and a new
    // one counts only if an offer is awaited.
    pace_.action = fence.awaitsOffer() && input.wasPressed(Button::a);
    return;
  }
  const PlayerState* player = client_.localPlayer();
  if (player && player->movement && player->movement->forcedKind) return;
  pace_.direction = heldDirection(input);
  pace_.brake = input.isDown(Button::a) || input.isDown(Button::b);
  // Set but not cleared here, so a press outlasts a flushInput that returns early for a pending
  // handoff and goes out with the next input sent.
  if (!fence.rearmsMovement() && input.wasPressed(Button::a)) pace_.action = true;
}

void InputPacing::flushInput(double seconds) {
  const Fence& fence = client_.fence();
  if (fence.location && fence.location->handoffPending) return;
  if (fence.holdsInput()) {
    beginStep();
    pace_.action = pace_.action && fence.awaitsOffer();
  }
  pace_.sinceSchedule += seconds;
  pace_.sinceInput += seconds;

  // The mark is cleared even when there is no prediction, so a rearm counts for one flush only.
  const bool isAwaited = std::exchange(pace_.isRearmed, false) && client_.prediction().exists();
  const bool isChanged = isAwaited || pace_.direction != pace_.sent.direction || pace_.brake != pace_.sent.brake;
  if (isChanged || pace_.action) sendCurrentInput(isChanged);
  // With 0.12 s on the schedule this makes two turns and leaves about 0.02. At most one turn
  // sends, because sending sets sinceInput back to 0.
  for (; pace_.sinceSchedule >= INPUT_INTERVAL; pace_.sinceSchedule -= INPUT_INTERVAL)
    if (pace_.sinceInput >= IDLE_INPUT_INTERVAL) sendCurrentInput(false);
  // What has just begun is to be seen in this very step.
  if (client_.world().continueLocalPrediction()) client_.world().syncWorld();
  client_.connection().flush();
}

void InputPacing::ping(double seconds) {
  pace_.sincePing += seconds;
  if (pace_.sincePing < PING_INTERVAL) return;
  pace_.sincePing -= PING_INTERVAL;
  client_.connection().send(Table::make({{"type"_n, "ping"}, {"nonce"_n, pace_.clientTick}}));
}

void InputPacing::sendCurrentInput(bool isChanged) {
  outbound::HeldInput held{++pace_.clientTick, pace_.direction, pace_.action, pace_.brake, {}};
  if (isChanged) held.presentedStep = client_.prediction().presentedStep();
  const Table record = client_.protocol().input(held);
  client_.connection().send(record);
  // The next flushInput compares with this, so it has to be what the record has just told.
  pace_.sent = {pace_.direction, pace_.brake, static_cast<int64_t>(record.get("seq"_n).number())};
  pace_.sinceInput = 0;
  pace_.action = false;
  if (held.presentedStep) client_.prediction().presentedWith(pace_.sent.seq);
  if (isChanged) client_.world().startPrediction();
}

// The server has let go of the buttons. A step that is on the screen already waits for the answer to the next input,
// which tells of it even if nothing is held any more.
void InputPacing::rearm() {
  client_.prediction().presentedWith(client_.protocol().nextInputSeq());
  pace_.isRearmed = true;
  // Against an empty record of what was sent, a direction that is still held counts as a change at
  // the next flush.
  pace_.sent = {};
  pace_.sinceInput = 0;
}

}  // namespace kirvane::online
