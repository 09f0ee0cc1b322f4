#pragma once
#include "base/Value.h"

namespace kirvane {

// The platform as mods know it, under the global name `vannor`. Only what is listed here exists for them: nothing of it
// writes a file, and it reads none but the game's own.
struct Vannor {
  static Value member(const Value& key);  // a new table for a service, the function for a callback
  static Value memberInJob(const Value& key);
};

}  // namespace kirvane
