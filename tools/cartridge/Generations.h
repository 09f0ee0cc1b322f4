#pragma once
#include "Cartridge.h"
#include "Source.h"

// Each generation has tables of its own. These fill a cartridge and its manifest with them, for the sources' edition.
namespace kirvane::cartridge {

// Gives the colour packs that go with it, by their path in the package.
std::map<std::string, std::string> writeFirstGeneration(const Sources& sources, Cartridge& cartridge);
// Gives tables that go with it, by their path in the package: the names of the flags, which the first two editions
// share, and the items of online games, which only the first one has.
std::map<std::string, Table> writeSecondGeneration(const Sources& sources, Cartridge& cartridge);

}  // namespace kirvane::cartridge
