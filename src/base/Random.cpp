/*
 * Draws numbers from a single 64-bit state, and writes that state as hex text or reads it back.
 * Each draw moves the state on, so the number of draws before decides what comes next. The two
 * shared generators exist once per thread and are seeded apart, so that drawing from one leaves
 * the other's sequence alone.
 */
#include "base/Random.h"

#include <charconv>
#include <chrono>
#include <random>

namespace kirvane {

// Shifting and xoring would keep a state of 0 at 0 for ever, so seed 0 draws the same sequence as
// seed 1.
Random::Random(uint64_t seed) : state_(seed ? seed : 1) {
  for (int i = 0; i < 8; i++) draw();  // close seeds begin far apart
}

// xorshift64*; its state is never 0.
uint64_t Random::draw() {
  state_ ^= state_ >> 12;
  state_ ^= state_ << 25;
  state_ ^= state_ >> 27;
  return state_ * 0x2545F4914F6CDD1Dull;
}

double Random::next() {
  // 53 bits fit a double exactly, so the largest result is 1 - 2^-53 and is not rounded up to 1.
  return static_cast<double>(draw() >> 11) * 0x1p-53;
}
int Random::below(int count) {
  return count < 1 ? 0 : static_cast<int>(next() * count);
}
int Random::between(int lowest, int highest) {
  // The width is reckoned as a double, since the difference of two ints may overflow. between(3,
  // 5) scales by 3 and adds 0, 1 or 2.
  return lowest + static_cast<int>(next() * (static_cast<double>(highest) - lowest + 1));
}

std::string Random::state() const {
  char digits[17];
  auto end = std::to_chars(digits, digits + sizeof digits, state_, 16).ptr;
  return "0x" + std::string(digits, end);
}
bool Random::restore(std::string_view state) {
  uint64_t value = 0;
  if (!state.starts_with("0x")) return false;
  state.remove_prefix(2);
  auto [end, error] = std::from_chars(state.data(), state.data() + state.size(), value, 16);
  // Text left over, as in "0x12g", is refused, and so is 0. The state is assigned only after every
  // check.
  if (error != std::errc() || end != state.data() + state.size() || !value) return false;
  state_ = value;
  return true;
}

static uint64_t freshSeed() {
  std::random_device device;
  return (static_cast<uint64_t>(device()) << 32 | device()) ^
         static_cast<uint64_t>(std::chrono::system_clock::now().time_since_epoch().count());
}
Random& gameRandom() {
  static thread_local Random random(freshSeed());
  return random;
}
Random& idRandom() {
  static thread_local Random random(freshSeed());
  return random;
}

}  // namespace kirvane
