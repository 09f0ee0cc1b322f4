#pragma once
#include "base/Value.h"

namespace kirvane {

// One event of a mod's score, such as {note = "C#", len = 4}, as first-generation commands.
struct AssembledEvent {
  std::vector<int> bytes;
  std::optional<Value> target;  // of a call or a loop: its address belongs behind the bytes
  Value label;                  // that the event sets
};

// Raises Error with what is wrong; the caller knows where.
AssembledEvent assembleEvent(const Value& event, int hardware);

}  // namespace kirvane
