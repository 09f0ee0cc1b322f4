#pragma once
#include <span>

#include "base/Value.h"

namespace kirvane {

class Game;

// What a generation calls its colour modes, and how they take effect.
struct ColorSettings {
  Name mode;  // its key in the options
  std::span<const std::string_view> modes;
  std::string (*label)(std::string_view mode);
  // Gives the palette a mode in which it can be seen: when the picker opens, and at each choice.
  void (*settle)(Table options, bool opens);
  void (*chosen)(Game& game);  // has a choice take effect

  static const ColorSettings FIRST, SECOND;
};

// The palette picker's way to a game's settings: a record of palette, get(), set(id), modes, getMode() and setMode(id).
// Each choice takes effect at once. They are settled as soon as this is made.
Table livePaletteChoice(Game& game, const ColorSettings& settings);

}  // namespace kirvane
