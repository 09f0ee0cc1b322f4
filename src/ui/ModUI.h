#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// What mods get as `mod.ui`: the widgets, `push(game, id, ...)` for any screen, and edits of the lists that hooks hand
// them, by label (insertBefore, insertAfter, removeLabel) or by id (insertStepBefore, insertStepAfter, removeStep).
struct ModUI {
  // A widget is asked of the resolver by its module's path when a mod first reads it, and again for as long as that
  // gives nothing. Raises Error when the resolver cannot be called.
  static Table newFacade(const Value& resolver);
  static Table face();  // a facade over `module`, with `newFacade`

  // What this room lends under a path such as "src/ui/Screens"; absent for any other.
  static Table module(const std::string& path);
  // Classes outlive a session: at its end the facade and all that it has lent get back their members and metatables.
  static void restore();
};

}  // namespace kirvane
