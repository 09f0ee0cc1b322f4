#pragma once
#include <string_view>

namespace kirvane::gen2 {

// The part of the day, as one bit of the masks that scripts and phone contacts carry. A dark map has none.
enum class Daytime { dark = 0, morning = 1, day = 2, night = 4 };

constexpr Daytime clockDaytime(int hour) {
  return hour < 4 || hour >= 18 ? Daytime::night : hour < 10 ? Daytime::morning : Daytime::day;
}

// As the keys of palettes and encounter tables spell it.
constexpr const char* daytimeWord(Daytime daytime) {
  switch (daytime) {
    case Daytime::morning:
      return "MORN";
    case Daytime::day:
      return "DAY";
    case Daytime::night:
      return "NITE";
    default:
      return "DARK";
  }
}

constexpr bool timeMatches(int mask, Daytime daytime) {
  return mask & static_cast<int>(daytime);
}

}  // namespace kirvane::gen2
