#pragma once
#include "core/GameVersion.h"
#include "host/DiskFiles.h"

// What earlier imports have left behind: caches that must make way, and one that lies where older builds kept it.
namespace kirvane {

// A portable game's cache lies in its own folder, and a copy in the save folder would be found first. This takes such
// copies away. Saves stay.
void purgeSaveDirCache();

// The first edition's cache once lay at the top; this moves it into "oxa/". What fails is logged, and the player is
// then asked to import again.
void migrateLegacyOxaCache();
void migrateLegacyOxaCache(DiskFiles home);

}  // namespace kirvane
