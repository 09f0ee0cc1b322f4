#include "host/net/HttpFailures.h"

#include "base/text/ShortLine.h"

namespace kirvane {

constexpr size_t LONGEST_DETAIL = 160;

Failure fetchFailed(const std::string& url, std::string_view detail) {
  const std::string line = shortLine(detail, LONGEST_DETAIL);
  return {"fetch failed for " + url + ": " + (line.empty() ? "no response" : line)};
}

Failure statusFailure(int status, const std::string& url, std::string_view detail) {
  const std::string line = shortLine(detail, LONGEST_DETAIL);
  return {"HTTP " + std::to_string(status) + " from " + url + (line.empty() ? "" : " (" + line + ")")};
}

}  // namespace kirvane
