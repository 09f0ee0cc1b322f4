#pragma once
#include <algorithm>

#include "core/Data.h"

namespace kirvane {

// How many species make the catalogue complete: all but one, since a cartridge may have one that nobody ever meets.
// What mods add is not asked for.
inline int completeCatalogue(const Table& data) {
  constexpr int MOST = 150;
  return std::clamp(Data(data).constants().get("dexSize"_n).integer(MOST + 1) - 1, 1, MOST);
}

}  // namespace kirvane
