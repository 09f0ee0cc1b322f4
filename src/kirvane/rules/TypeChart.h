#pragma once
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane {

// How well one type does against others, in tenths, and what kind of type it is. It keeps the chart that was loaded
// last; every battle loads its dataset's anew. Main thread only.
struct TypeChart {
  static constexpr int NEUTRAL = 10;

  static void load(const Table& data);
  // Both also answer before any load, from the built-in types.
  static std::optional<std::string> category(std::string_view type);  // "physical" or "special"
  static std::string displayName(std::string_view type);

  // Both raise Error before any load. The rows are in the chart's order, which matters: damage is rounded down after
  // each.
  static std::vector<int> rows(std::string_view moveType, const Table& defenderTypes);
  static int effectiveness(std::string_view moveType, const Table& defenderTypes);

  static const BuiltInRecords& types();
  // The types, and then each row of this dataset's chart as "ATTACKER>DEFENDER".
  static BuiltInRecords builtIn(const Table& data);
};

}  // namespace kirvane
