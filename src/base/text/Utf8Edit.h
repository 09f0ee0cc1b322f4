#pragma once
#include <algorithm>
#include <string>

// For texts that are being typed.
namespace kirvane {

// Takes the last character away.
inline void utf8Back(std::string& text) {
  while (!text.empty()) {
    const bool continues = (text.back() & 0xC0) == 0x80;
    text.pop_back();
    if (!continues) return;
  }
}

inline std::string utf8Cap(std::string text, size_t maxChars) {
  size_t at = 0;
  for (size_t count = 0; count < maxChars && at < text.size(); count++) {
    const auto lead = static_cast<unsigned char>(text[at]);
    at += lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
  }
  text.resize(std::min(at, text.size()));
  return text;
}

}  // namespace kirvane
