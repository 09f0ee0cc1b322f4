#pragma once
#include "host/DiskFiles.h"

// What earlier runs and older builds have left behind.
namespace kirvane {

// For the start of the process, before anyone asks which editions are ready. Finishes imports that were cut short; what
// fails is logged.
void tidyCaches();

// A portable game's cache lies in its own folder, and a copy in the save folder would be found first. This takes such
// copies away. Saves stay.
void purgeSaveDirCache();

// The first edition's cache once lay at the top; this moves it into "oxa/". What fails is logged, and the player is
// then asked to import again.
void migrateLegacyOxaCache();
void migrateLegacyOxaCache(DiskFiles home);

}  // namespace kirvane
