#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// Shows a line that is too long for its field: it rests at its start, steps to its tail, rests there and snaps back.
// Lengths count characters. It keeps real time, so fast-forward doesn't make it unreadable.
struct Marquee {
  static constexpr double HOLD = 1.0, STEP = 0.25;  // seconds

  static std::string at(std::string_view text, int maxChars, double elapsed);
  // By the clock. One row scrolls at a time: a new key starts the cycle again, and texts under one key step together.
  static std::string scroll(std::string_view text, int maxChars, std::string_view key);
  static std::string scroll(std::string_view text, int maxChars, std::string_view key, double now);
  static std::string clip(std::string_view text, int maxChars);
};

}  // namespace kirvane
