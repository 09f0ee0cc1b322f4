#pragma once
#include <map>
#include <string>

#include "core/Data.h"

namespace kirvane {

// The species that the catalogue lists; numbers may be left out. Of two with one number the first in the alphabet is
// listed, the same one in every run.
std::map<int, std::string> speciesByNumber(const Data& data);

// How many species make the catalogue complete: all but one, since a cartridge may have one that nobody ever meets.
// What mods add is not asked for.
int completeCatalogue(const Table& data);

}  // namespace kirvane
