#pragma once
#include "core/Strings.h"

namespace kirvane {

// An item as talk tells of it: its name, and how many if there are several.
inline std::string someOf(const std::string& item, int count) {
  return count > 1 ? Strings::get("%s x%d", item, count) : item;
}

}  // namespace kirvane
