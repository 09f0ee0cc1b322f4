#pragma once
#include "ui/options/OptionCatalogue.h"

namespace kirvane::gen2 {

// A key of the second generation's options: its own setting of that name, or else the one that both generations have.
const OptionSetting& settingOf(std::string_view key);

// The rows of its options screen, the way out last.
Table buildOptionRows(const Game& game);

}  // namespace kirvane::gen2
