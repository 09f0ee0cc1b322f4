#pragma once
#include <algorithm>

#include "base/Result.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"

namespace kirvane {

// For readers of manifests and carts, which stop at the first fault: they `demand` inside `unlessRefused`.

template <class... T>
void demand(bool holds, std::string_view fault, const T&... given) {
  if (!holds) throw Error(formatText(fault, given...));
}

template <class Read>
auto unlessRefused(Read read) -> Result<decltype(read())> {
  try {
    return read();
  } catch (const Error& fault) {
    return Failure{fault.what()};
  }
}

template <class Words>
bool isAmong(const Words& words, const Value& value) {
  return std::ranges::any_of(words, [&](const char* word) { return value.text() == word; });
}

inline bool isLowercaseHex(std::string_view text, size_t digits) {
  return text.size() == digits && std::ranges::all_of(text, isHexDigit) && text == lowerCase(text);
}

}  // namespace kirvane
