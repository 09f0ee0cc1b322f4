#pragma once
#include "core/Strings.h"

namespace kirvane {

// For a text that English says in better words than those by which translations know it.
template <class... T>
std::string reworded(std::string_view source, std::string_view english, const T&... given) {
  const std::string text = Strings::get(source, given...);
  return text == formatText(source, given...) ? formatText(english, given...) : text;
}

}  // namespace kirvane
