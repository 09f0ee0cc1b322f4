#pragma once
#include <string>
#include <vector>

#include "base/Result.h"

namespace kirvane {

// Other programs. A command is the program, by its path or its name, and then its arguments: no shell reads them.

struct ProcessEnd {
  int status = 0;  // what it returned, or 128 and the signal that ended it
  std::string output;
};

// Waits for its end; of what it prints, the first `maxOutput` bytes are kept.
Result<ProcessEnd> runProcess(const std::vector<std::string>& command, size_t maxOutput = 1024 * 1024);
// Starts one that goes its own way, and lives on when we end.
Result<void> startDetached(const std::vector<std::string>& command);
// Makes this process that program. It comes back only when it cannot.
Failure replaceProcess(const std::vector<std::string>& command);

}  // namespace kirvane
