#pragma once
#include <set>

#include "base/Value.h"

namespace kirvane {

// Every leaf of a table under its path, to compare what holds functions: they count by identity. No cycles.
inline std::set<std::string> outline(const Value& value, const std::string& path = "") {
  const Table table(value);
  if (table.empty()) return {path + " = " + (table.absent() ? value.shown() : "{}")};
  std::set<std::string> leaves;
  for (const auto& [key, member] : table.entries()) leaves.merge(outline(member, path + "." + key.shown()));
  return leaves;
}

}  // namespace kirvane
