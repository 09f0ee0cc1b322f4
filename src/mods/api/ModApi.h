#pragma once
#include "mods/api/ModCommons.h"

namespace kirvane {

// The table `mod` that an entry is given: its whole view of the engine, with every member bound to that one mod.
// samples/README.md lists them for authors. From now on other mods find its `exports`.
Table makeModApi(const std::shared_ptr<ModCommons>& commons, const ModManifest& manifest);

}  // namespace kirvane
