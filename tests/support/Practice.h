#pragma once
#include <string>

#include "base/Value.h"

// The practice cartridges for tests. The build makes and imports them once; all test programs share that cache and only
// read it.
namespace kirvane::practice {

const std::string& cartridge(const std::string& edition = "oxa");
// An absolute path. It holds "oxa/" and the like as a save folder does: copy one to start a game of its own.
std::string cacheFolder();
std::string packageFolder();  // the game's package, as the build has joined it

// Makes an edition the active one and shows its generated files in Files::game(), at "data/generated" and
// "assets/generated". Unless the game's files are open already, it opens them, with a temporary save folder that goes
// when the program ends.
void mount(const std::string& id = "oxa");
// Mounts, and reads a dataset with its defaults that nobody else holds.
Table dataset(const std::string& edition = "oxa");

}  // namespace kirvane::practice
