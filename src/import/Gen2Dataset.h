#pragma once
#include "base/Value.h"

namespace kirvane::gen2 {

// Reads the active edition's cache as a second-generation game has it (core/gen2/Data.h). Nothing of the cache is ever
// run. Raises Error when a module cannot be read; the cache then stops being ready.
struct Gen2Dataset {
  static void load(Table data);
  static Table loadGenerated(const std::string& module);
  static std::string moduleOf(std::string_view key);  // behind a key of the dataset; empty for none
};

}  // namespace kirvane::gen2
