#pragma once

namespace kirvane::launcher {

// Whoever changes which mods there are, or which run, notes it here: then they are listed anew before they next show.
struct ModChanges {
  int count = 0;
  void note() { count++; }
};

}  // namespace kirvane::launcher
