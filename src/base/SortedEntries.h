#pragma once
#include <algorithm>
#include <tuple>

#include "base/Value.h"

namespace kirvane {

// A table's entries in an order that is the same in every run: number keys rising, then text keys.
inline std::vector<std::pair<Value, Value>> sortedEntries(const Table& table) {
  auto entries = table.entries();
  std::ranges::sort(entries, {}, [](const auto& entry) {
    return std::tuple(entry.first.kind(), entry.first.number(), entry.first.text());
  });
  return entries;
}

}  // namespace kirvane
