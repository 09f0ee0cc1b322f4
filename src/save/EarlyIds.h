#pragma once
#include "save/SaveScope.h"

namespace kirvane {

// An early build kept the id of a game beside its slot in the options, from the moment in which a mod first stored
// something for it, and only the next save took it along. So a save may lie there without an id, while others have kept
// something of its under one. A new game that was given up has left such an id as well.
struct EarlyIds {
  static std::string idOf(const Table& options, const SaveScope& scope, const std::string& slot);  // or else empty
  static void forget(SaveState& state, const SaveScope& scope, const std::string& slot);
};

}  // namespace kirvane
