#pragma once
#include <map>
#include <string>
#include <string_view>

#include "base/Result.h"

namespace kirvane {

// Runs source that nobody has agreed to run, for the table of texts that it returns; other entries are left out. It
// runs in a heap of its own that has no global names, and fails when it takes too many steps, or too much memory or
// time.
Result<std::map<std::string, std::string>> runForTextTable(std::string_view source);

}  // namespace kirvane
