#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kirvane {
class Input;
}

namespace kirvane::gen2 {

// Plays recorded buttons in the player's place, whose own are thrown away meanwhile. The game steps it just before its
// input. A stream is pairs of bytes: the buttons, and for how many more steps they are held.
class AutoInput {
 public:
  static constexpr uint8_t NO_INPUT = 0x00, PAD_A = 0x01, PAD_B = 0x02, PAD_RIGHT = 0x10, PAD_DOWN = 0x80;
  static constexpr uint8_t END = 0xFF;     // in place of the buttons
  static constexpr uint8_t PARKED = 0xFF;  // in place of the steps: nothing is pressed, until somebody stops it

  explicit AutoInput(Input& input) : input_(input) {}
  bool isActive() const { return !bytes_.empty(); }

  // Each takes the place of the running stream. False, and no change, when it is empty or there is no such stream.
  bool start(std::string_view name);
  bool start(std::span<const uint8_t> bytes);
  bool startPointer(int bank, int address);
  const std::string& unknownPointer() const { return unknownPointer_; }  // the last that named none

  // For a stream that a menu reads: from now on its pauses are left out. True when it stood before one.
  bool skipIdle();
  bool stop();  // true when one was running
  bool step();  // true while the buttons are the stream's

 private:
  bool dropIdlePairs();
  uint8_t advance();
  void disarm();
  void handBack();

  Input& input_;
  std::vector<uint8_t> bytes_;
  size_t pos_ = 0;
  int length_ = 0;
  uint8_t current_ = NO_INPUT;
  bool pollPaced_ = false, restorePending_ = false;
  std::string unknownPointer_;
};

}  // namespace kirvane::gen2
