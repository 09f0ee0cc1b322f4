#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

// A loaded mod, as one game tells another of it.
struct ModEntry {
  std::string id;
  std::optional<std::string> version{};
  bool affectsLink = true, language = false;
};
using ModEntries = std::vector<ModEntry>;

// As messages and mods have them.
Table modEntriesRecord(const ModEntries& mods);
ModEntries modEntriesOf(const Table& list);

}  // namespace kirvane
