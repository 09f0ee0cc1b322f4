#pragma once
#include <memory>

#include "mods/releases/IndexEntry.h"

namespace kirvane::launcher {

struct Listing : IndexEntry {
  std::string sourceBase;  // of its relative addresses
};
using ListedEntry = std::shared_ptr<const Listing>;  // an action may hold one beyond the next refresh

inline const std::string& titleOf(const IndexEntry& entry) {
  return entry.title.empty() ? entry.id : entry.title;
}

}  // namespace kirvane::launcher
