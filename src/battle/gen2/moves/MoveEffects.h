#pragma once
#include "base/Value.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// The registry `move_effects`: the effects that land a status, and those whose handler runs in place of a hit. All
// others are rules of MoveUse, or nothing.
struct MoveEffects {
  static constexpr const char *PRIMARY = "primary", *SECONDARY = "secondary";
  static const BuiltInRecords& builtIn();
  static Table recordFor(const Table& data, std::string_view effect);
};

}  // namespace kirvane::gen2
