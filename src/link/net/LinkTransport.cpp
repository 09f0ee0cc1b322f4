/*
 * Turns received text into values for the transports, and records a failure by setting the error
 * and closing the link in one step.
 */
#include "link/net/LinkTransport.h"

#include "base/Logger.h"
#include "base/text/Json.h"
#include "core/Strings.h"

namespace kirvane {

std::string badLinkDataText() {
  return Strings::get("The other side\nsent bad data.");
}

void LinkTransport::fail(std::string error) {
  state_.error = std::move(error);
  state_.closed = true;
}

Value LinkTransport::decoded(std::string_view text, const char* warning) {
  constexpr size_t QUOTED = 60;
  Value value = Json::decode(text, MAX_LINE).valueOr({});
  // Past the limit bad text still gives an absent value, only without a log line.
  if (value.absent() && warnings_ < MOST_LINK_WARNINGS) {
    warnings_++;
    Logger::warn(warning, text.substr(0, QUOTED));
  }
  return value;
}

}  // namespace kirvane
