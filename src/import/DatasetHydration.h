#pragma once
#include "base/Value.h"
#include "core/GameVersion.h"

namespace kirvane {

// Completes a dataset that was just read, so that every rule and setting that mods may change has a value. It works on
// the record it is given and on nothing else, whichever edition is active.
class DatasetHydration {
 public:
  static void apply(const Table& data, const EditionRecord& edition);  // the one of these two that fits
  // Adds what is absent, and repairs what imports are known to get wrong.
  static void seedDefaults(Table data, const EditionRecord& edition);
  static void applyGen2(Table data);  // once for a dataset: it adds rows
};

}  // namespace kirvane
