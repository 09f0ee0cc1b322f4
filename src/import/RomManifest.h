#pragma once
#include "base/Value.h"
#include "core/GameVersion.h"

namespace kirvane {

// Reads an edition's import manifest out of the package: a JSON file that tells where the cartridge keeps its tables,
// and what it doesn't hold itself. Raises Error when it is missing, damaged, or does not name the dump of this hash:
// the tables of another printing lie elsewhere, and would be read as garbage.
class RomManifest {
 public:
  static Table decode(const EditionRecord& edition, const std::string& romSha1);
  static std::string hashOf(const EditionRecord& edition);
};

}  // namespace kirvane
