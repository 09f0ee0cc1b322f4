#pragma once
#include "mods/legacy/LegacyContext.h"

namespace kirvane {

// What an older mod finds in place of the services of `vannor` that are refused: filesystem, system and event.
Table hostShims(const LegacyMod& mod);

}  // namespace kirvane
