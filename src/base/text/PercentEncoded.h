#pragma once
#include "base/text/Ascii.h"
#include "base/text/Format.h"

namespace kirvane {

// Any text as one piece of an address.
inline std::string percentEncoded(std::string_view text) {
  std::string encoded;
  for (const char c : text)
    encoded += isNamePart(c) || c == '-' || c == '.' || c == '~' ? std::string(1, c)
                                                                 : formatText("%%%02X", static_cast<unsigned char>(c));
  return encoded;
}

}  // namespace kirvane
