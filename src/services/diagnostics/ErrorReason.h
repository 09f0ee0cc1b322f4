#pragma once
#include <string>

namespace kirvane {

// All that a report keeps of an error's text. The fallback stands where the text tells nothing.
std::string errorReason(std::string_view error, const std::string& fallback);

}  // namespace kirvane
