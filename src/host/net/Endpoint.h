#pragma once
#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>

#include "base/text/Ascii.h"

namespace kirvane {

// Where to call, as a player or a setting writes it: "host", "host:port" or "[IPv6 address]:port".
struct Endpoint {
  std::string host;
  int port;  // -1 for digits that no int holds

  static Endpoint parse(std::string_view text, int defaultPort) {
    int port = defaultPort;
    const size_t colon = text.rfind(':');
    if (const std::string_view digits = colon == text.npos ? "" : text.substr(colon + 1);
        !digits.empty() && std::ranges::all_of(digits, isDigit)) {
      if (std::from_chars(digits.data(), digits.data() + digits.size(), port).ec != std::errc()) port = -1;
      text = text.substr(0, colon);
    }
    if (text.starts_with('[') && text.ends_with(']')) text = text.substr(1, text.size() - 2);
    return {std::string(text), port};
  }
};

}  // namespace kirvane
