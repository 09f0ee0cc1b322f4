#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// The placeholders in dialogue, such as {PLAYER} or {RAM:wNameBuffer}. A handler gets the game and what stands behind
// the colon, and gives the text that is shown instead. Mods add handlers to the dataset's `tokens`.
struct Tokens {
  // What the engine itself fills in: the names of the player and the rival, and the buffers that scripts write.
  static Table builtIn();

  // Replaces every token by what the game's handlers give. A token that has none, or whose handler fails, is left out
  // and logged. Braces around anything else, such as a blank, stay.
  static std::string expand(const Table& game, const std::string& text);
  static std::string expand(const Table& game, const std::string& text, const Table& handlers);
};

}  // namespace kirvane
