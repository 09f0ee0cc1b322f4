#pragma once
#include <string>
#include <vector>

#include "base/Value.h"
#include "core/GameVersion.h"

namespace kirvane {

// The names that the rules know by heart, such as the item that heals 20 HP. The build collects them, with their place
// in a manifest and what each stands for (tools/collect-names). A thing that the manifest calls otherwise does nothing.
class KnownNames {
 public:
  static std::string fileOf(const EditionRecord& edition);  // in the package
  // What a manifest lacks of that list, and what it names itself and doesn't have; a text for each kind: "items POTION,
  // ETHER". A cartridge may truly have no such thing.
  static std::vector<std::string> missingIn(const Table& manifest, const std::string& list);
  // Of two things with one name in an order, such as "BUMP in constants.moveOrder", the game finds only one.
  static std::vector<std::string> repeatedIn(const Table& manifest);
};

}  // namespace kirvane
