#pragma once
#include "Cartridge.h"
#include "Ids.h"

namespace kirvane::cartridge {

// Fills the sound banks and the manifest's section "audio" from the sources in sound/.
void writeSound(const Sources& sources, const Ids& ids, Cartridge& cartridge);

}  // namespace kirvane::cartridge
