#pragma once
#include "base/Value.h"

namespace kirvane::gen2 {

// Reads the active edition's cache as a second-generation game has it (core/gen2/Data.h). No table is required here:
// whoever needs one says what its absence means. Nothing of the cache is ever run, and nothing raises.
struct Gen2Dataset {
  static void load(Table data);
  static Table loadGenerated(const std::string& module);  // absent when it is missing, too large or damaged
  static std::string moduleOf(std::string_view key);      // behind a key of the dataset; empty for none
};

}  // namespace kirvane::gen2
