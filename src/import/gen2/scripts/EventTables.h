#pragma once
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

// What commands of scripts name by a number: the phone book, trades, floors, decorations and the like.
struct EventTables {
  Table record;
  std::vector<RomPlace> scripts;  // those that it points at, and often nothing else does
};
EventTables readEventTables(const RomExtractorGen2& in);

}  // namespace kirvane::gen2::stages
