#pragma once
#include "mods/legacy/LegacyContext.h"

namespace kirvane {

// What an older mod finds in place of the language's own libraries.
Table ioShim(const LegacyMod& mod);
Table osShim(const LegacyMod& mod);  // only what the sandbox's `os` lacks
Table packageShim(const LegacyMod& mod);
Table chunkLoaders(const LegacyMod& mod);  // loadfile and dofile

}  // namespace kirvane
