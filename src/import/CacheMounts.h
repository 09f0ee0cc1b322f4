#pragma once
#include <functional>

#include "core/GameVersion.h"

namespace kirvane {

// Shows an edition's generated files at "data/generated" and "assets/generated" of the game's files, in front of the
// package's. Nothing else of its folder shows there. Fails when there is nothing to play from.
Result<void> mountVersion(const EditionRecord& edition);
bool unmountVersion(const EditionRecord& edition);  // false when nothing was mounted

// Lends a folder of the machine to the game's files for one call, behind all others. False when the call was not made:
// the folder cannot be mounted, or it is mounted already and has to stay.
bool withMounted(const std::string& folder, const std::string& at, const std::function<void()>& look);

}  // namespace kirvane
