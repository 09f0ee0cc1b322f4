#pragma once
#include <algorithm>
#include <string>

#include "base/text/Ascii.h"

namespace kirvane {

// Whether the word is one of a list whose words are parted by commas or white space.
inline bool listsWord(std::string list, const std::string& word) {
  std::ranges::replace_if(list, isSpace, ',');
  return ("," + list + ",").find("," + word + ",") != std::string::npos;
}

}  // namespace kirvane
