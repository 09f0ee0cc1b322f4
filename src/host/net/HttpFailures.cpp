#include "host/net/HttpFailures.h"

#include <algorithm>

#include "base/text/ShortLine.h"

namespace kirvane {

constexpr size_t LONGEST_DETAIL = 160;

std::string withoutLogin(std::string address) {
  const size_t host = address.find("://") == address.npos ? 0 : address.find("://") + 3;
  const size_t end = std::min(address.find_first_of("/?#", host), address.size());
  if (const size_t at = address.rfind('@', end); at != address.npos && at >= host) address.erase(host, at + 1 - host);
  return address;
}

Failure fetchFailed(const std::string& url, std::string_view detail) {
  const std::string line = shortLine(detail, LONGEST_DETAIL);
  return {"fetch failed for " + withoutLogin(url) + ": " + (line.empty() ? "no response" : line)};
}

Failure statusFailure(int status, const std::string& url, std::string_view detail) {
  const std::string line = shortLine(detail, LONGEST_DETAIL);
  return {"HTTP " + std::to_string(status) + " from " + withoutLogin(url) + (line.empty() ? "" : " (" + line + ")")};
}

}  // namespace kirvane
