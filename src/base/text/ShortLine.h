#pragma once
#include "base/text/Ascii.h"

namespace kirvane {

// Text from outside, fit for one line of a message: trimmed, one space for each run of white space, so many bytes at
// most.
inline std::string singleSpaced(std::string_view text, size_t most) {
  std::string line;
  for (const char c : trimmed(text)) {
    if (line.size() == most) break;
    if (!isSpace(c) || !line.ends_with(' ')) line += isSpace(c) ? ' ' : c;
  }
  return line;
}

// The same, ending in dots where it was cut.
inline std::string shortLine(std::string_view text, size_t most) {
  constexpr std::string_view MORE = "...";
  std::string line = singleSpaced(text, most + 1);
  if (line.size() > most) line.erase(most - MORE.size()).append(MORE);
  return line;
}

}  // namespace kirvane
