#pragma once
#include <span>
#include <string>

#include "base/Value.h"

namespace kirvane {

// The fast-forward levels: how many times faster than the cartridge the game's logic runs. Options, mods and carts may
// hold any value, so everything here takes one and answers with a level.
class GameSpeed {
 public:
  static constexpr int LEVELS[] = {1, 2, 3, 4, 10, 20, 30, 50, 75, 100, 200};
  static constexpr int DEFAULT = 1;
  // Where the player is has a speed of its own, under its own option.
  static constexpr const char* CATEGORIES[] = {"overworld", "battle", "menu"};
  static std::string optionKey(std::string category);

  static std::string levelLabel(const Value& value);
  // The nearest allowed level, of two equally near ones the lower.
  static int clamp(const Value& value);
  // The level one further up (1) or down (-1), beginning anew at either end.
  static int cycle(const Value& value, int direction = 1);

  // Narrows the levels to a cart's speeds; without any standard level among them all are allowed.
  static void setAllowed(const Table& speeds);
  static std::span<const int> allowed();
  static bool isLocked();  // only one is left to choose
};

}  // namespace kirvane
