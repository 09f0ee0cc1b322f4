#pragma once
#include <string_view>

#include "core/GameVersion.h"

namespace kirvane::gen2 {

// How readily a wild monster runs from a battle; the battle has the odds.
enum class Shyness { stays, sometimesFlees, oftenFlees, alwaysFlees };
Shyness shynessOf(std::string_view species, const EditionRecord& edition = GameVersion::active());

}  // namespace kirvane::gen2
