#pragma once
#include "base/Value.h"

namespace kirvane {

// The {species, level} that a step has met, as mods leave it through "encounter.species": a record of its own.
Table askModsAboutWild(const Table& data, const Table& wild, const std::string& mapId, const std::string& terrain);

}  // namespace kirvane
