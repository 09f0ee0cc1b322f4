#pragma once
#include "Cartridge.h"

namespace kirvane::cartridge {

// The second generation's format for graphics and tile maps, with its terminator.
Bytes compressLz3(const Bytes& plain);

}  // namespace kirvane::cartridge
