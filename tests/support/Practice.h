#pragma once
#include <string>

#include "base/Value.h"

// The practice cartridge for tests. The build makes and imports it once; all test programs share that cache and only
// read it.
namespace kirvane::practice {

const std::string& cartridge();
// An absolute path. It holds "oxa/" as a save folder does after the import: copy that to start a game of its own.
std::string cacheFolder();
std::string packageFolder();  // holds only what an import needs: the manifest and the accepted hash

// Makes the first edition the active one and shows its generated files in Files::game(), at "data/generated" and
// "assets/generated". Unless the game's files are open already, it opens them, with a temporary save folder that goes
// when the program ends.
void mount();
// Mounts, and reads a dataset with its defaults that nobody else holds.
Table dataset();

}  // namespace kirvane::practice
