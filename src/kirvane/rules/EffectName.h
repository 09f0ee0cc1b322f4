#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// An effect that lasts is called by the move that causes it on this cartridge.
std::string moveNameFor(const Table& data, std::string_view effect, std::string_view otherwise);

}  // namespace kirvane
