#pragma once
#include <algorithm>
#include <vector>

#include "base/Logger.h"

namespace kirvane {

// How many of the lines that the log remembers hold this text.
inline int timesLogged(std::string_view text) {
  return std::ranges::count_if(Logger::history(),
                               [&](const std::string& line) { return line.find(text) != line.npos; });
}

// What is logged from now on. The log remembers only its last lines, so its length cannot tell where that began: a
// line of our own marks the place.
class LogWatch {
 public:
  LogWatch() {
    static int watches = 0;
    Logger::debug("watch %d begins", ++watches);
    mark_ = Logger::history().back();
  }

  std::vector<std::string> lines() const {
    const auto& all = Logger::history();
    return {std::find(all.rbegin(), all.rend(), mark_).base(), all.end()};
  }

 private:
  std::string mark_;
};

}  // namespace kirvane
