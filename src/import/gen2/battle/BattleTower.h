#pragma once
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

// The opponents of the battle tower and their monsters; nothing for an edition without one.
Value readBattleTowerRoster(const RomExtractorGen2& in);

// The item of a trainer or of a trainer's monster; nothing for none.
Value carriedItem(const RomExtractorGen2& in, int number);

}  // namespace kirvane::gen2::stages
