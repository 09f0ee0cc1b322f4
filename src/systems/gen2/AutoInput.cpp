/*
 * Replaces the player's input with a stream of button bytes, one step at a time. A start copies
 * the stream, `step` presses what `advance` reads from it, and `stop` or the end of the stream
 * gives the input back. The stream counts as running exactly while `bytes_` isn't empty. When it
 * ends by itself, that step still belongs to it with nothing pressed, and the next one hands back.
 */
#include "systems/gen2/AutoInput.h"

#include "core/gen2/Opcodes.h"
#include "input/Input.h"

namespace kirvane::gen2 {

namespace {

// The place in this array is the bit in the stream's byte: 0x10 is bit 4, right.
constexpr Button BUTTON_BITS[] = {Button::a,     Button::b,    Button::select, Button::start,
                                  Button::right, Button::left, Button::up,     Button::down};

// A cache holds no streams, so a script can name only these, by where the cartridge has them.
// clang-format off
const struct {
  std::string_view name, pointer;
  // The second byte counts further steps: {0, 0x50} waits 81 steps, and {PAD_A, 0} presses for
  // one.
  std::vector<uint8_t> bytes;
} STREAMS[] = {
    {"CATCH_TUTORIAL", "08:79fc", {0, AutoInput::PARKED}},
    {"DEMO_A", "70:4dfe", {0, 0x50,  AutoInput::PAD_A, 0,  0, AutoInput::PARKED}},
    {"DEMO_RIGHT_A", "70:4e04", {0, 8,  AutoInput::PAD_RIGHT, 0,  0, 8,  AutoInput::PAD_A, 0,  0, AutoInput::PARKED}},
    {"DEMO_DOWN_A", "70:4e0e", {0, 0xFE,  0, 0xFE,  0, 0xFE,  0, 0xFE,  AutoInput::PAD_DOWN, 0,
                                0, 0xFE,  0, 0xFE,  0, 0xFE,  0, 0xFE,  AutoInput::PAD_A, 0,  0, AutoInput::PARKED}},
};
// clang-format on

}  // namespace

bool AutoInput::start(std::string_view name) {
  for (const auto& stream : STREAMS)
    if (stream.name == name) return start(stream.bytes);
  return false;
}

bool AutoInput::start(std::span<const uint8_t> bytes) {
  // Checked before `disarm`, so that an empty stream leaves the running one alone.
  if (bytes.empty()) return false;
  disarm();
  bytes_.assign(bytes.begin(), bytes.end());
  // Every stream starts with its pauses kept, so a menu has to call `skipIdle` for each.
  pollPaced_ = false;
  input_.reset();
  return true;
}

bool AutoInput::startPointer(int bank, int address) {
  const std::string key = Opcodes::key(bank, address);
  for (const auto& stream : STREAMS)
    if (stream.pointer == key) return start(stream.bytes);
  unknownPointer_ = key;
  return false;
}

bool AutoInput::skipIdle() {
  pollPaced_ = true;
  // Whatever is being held ends at once, a pause under way included.
  length_ = 0;
  current_ = NO_INPUT;
  return dropIdlePairs();
}

bool AutoInput::stop() {
  const bool wasActive = isActive();
  disarm();
  restorePending_ = false;
  if (wasActive) handBack();
  return wasActive;
}

bool AutoInput::step() {
  if (!isActive()) {
    if (std::exchange(restorePending_, false)) handBack();
    return false;
  }
  const uint8_t held = advance();
  // Runs at each step, which discards the player's own presses along with those of the step
  // before.
  input_.reset();
  for (int bit = 0; const Button button : BUTTON_BITS)
    if (held >> bit++ & 1) input_.sourcePress(button, std::string("auto:") + buttonName(button));
  return true;
}

bool AutoInput::dropIdlePairs() {
  // A parked pair is not skipped, though it has no buttons either: the stream has to wait there.
  const size_t before = pos_;
  while (pos_ + 1 < bytes_.size() && bytes_[pos_] == NO_INPUT && bytes_[pos_ + 1] != PARKED) pos_ += 2;
  return pos_ != before;
}

uint8_t AutoInput::advance() {
  if (length_ > 0) {
    length_--;
    return current_;
  }
  if (pollPaced_) dropIdlePairs();
  // A lone last byte also ends the stream, as there is no pair left to read.
  if (pos_ + 1 >= bytes_.size() || bytes_[pos_] == END) {
    disarm();
    restorePending_ = true;
    return NO_INPUT;
  }
  length_ = bytes_[pos_ + 1];
  current_ = length_ == PARKED ? NO_INPUT : bytes_[pos_];
  // A parked pair is not passed. When its 255 steps have run out it is read again, so it lasts
  // until `stop` or a new start.
  if (length_ != PARKED) pos_ += 2;
  return current_;
}

void AutoInput::disarm() {
  bytes_.clear();
  pos_ = length_ = 0;
  current_ = NO_INPUT;
}

void AutoInput::handBack() {
  // Clears the stream's last presses before the input is reconciled.
  input_.reset();
  input_.reconcile();
}

}  // namespace kirvane::gen2
