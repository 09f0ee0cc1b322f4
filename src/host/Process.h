#pragma once
#include <string>
#include <vector>

#include "base/Result.h"

namespace kirvane {

// Other programs. A command is the program, by its path or its name, and then its arguments: no shell reads them.
// They get our environment without the libraries that were put before ours, or that our package brings along.

struct ProcessEnd {
  int status = 0;  // what it returned, or 128 and the signal that ended it
  std::string output;
};

enum class Complaints { shown, dropped };  // what it prints as errors

// Waits for its end; of what it prints, the first `maxOutput` bytes are kept.
Result<ProcessEnd> runProcess(const std::vector<std::string>& command, size_t maxOutput = 1024 * 1024,
                              Complaints complaints = Complaints::shown);
// Hands it a text of up to 64 KiB as its input and waits for its end, unheard. Gives its status.
Result<int> feedProcess(const std::vector<std::string>& command, std::string_view input);
// Starts one that goes its own way, unheard, and lives on when we end.
Result<void> startDetached(const std::vector<std::string>& command);
// Makes this process that program. It comes back only when it cannot.
Failure replaceProcess(const std::vector<std::string>& command);

}  // namespace kirvane
