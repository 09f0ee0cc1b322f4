#pragma once
#include "services/diagnostics/DiagnosticsContract.h"

namespace kirvane {

// All that a report keeps of an error's text.
struct ErrorCategory {
  DiagnosticsReport::Source source;
  std::string reason;
};

// The fallbacks stand where the text tells nothing.
ErrorCategory errorCategory(std::string_view error, const std::string& fallbackModule,
                            const std::string& fallbackReason);

}  // namespace kirvane
