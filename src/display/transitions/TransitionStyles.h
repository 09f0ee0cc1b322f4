#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// The records of the fades and battle wipes: `frames`, and `framesIn`, `flash`, `draw` or `order` where they have them.
// Mods change and add to them in the dataset's `transitions`.
class TransitionStyles {
 public:
  static Table builtIn();                                 // by id; new records each time
  static Table find(const Table& data, const Value& id);  // the dataset's, else ours; absent when neither has it
  // A callback of the style has raised.
  static void reportFailure(const Table& data, const std::string& id, const std::string& message);
};

}  // namespace kirvane
