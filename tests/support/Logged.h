#pragma once
#include <algorithm>

#include "base/Logger.h"

namespace kirvane {

// How many of the lines that the log remembers hold this text.
inline int timesLogged(std::string_view text) {
  return std::ranges::count_if(Logger::history(),
                               [&](const std::string& line) { return line.find(text) != line.npos; });
}

}  // namespace kirvane
