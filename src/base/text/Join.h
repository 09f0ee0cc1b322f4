#pragma once
#include <string>
#include <string_view>
#include <utility>

namespace kirvane {

// The text of each element, with the separator between them.
template <class Range, class Describe>
std::string joinedBy(std::string_view separator, const Range& range, Describe describe) {
  std::string text;
  bool first = true;
  for (const auto& element : range) {
    if (!std::exchange(first, false)) text += separator;
    text += describe(element);
  }
  return text;
}

template <class Range>
std::string joinedBy(std::string_view separator, const Range& texts) {
  return joinedBy(separator, texts, [](const auto& text) { return text; });
}

}  // namespace kirvane
