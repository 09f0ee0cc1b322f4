#pragma once
#include <optional>
#include <string>

#include "host/Geometry.h"
#include "kirvane/Sprites.h"

namespace kirvane {

// Where on the classic screen a battle's pictures stand, and how large. At any scale they keep to their ground line.
struct PicPlacement {
  static constexpr double FRONT_SCALE = 1, BACK_SCALE = 2;

  // Mods scale a picture by its path, in `battle_sprite_scales`, or by its species.
  static std::optional<double> imageBattleScale(const Table& scales, const std::string& path);
  static double resolveBattleScale(const Table& data, Side side, const std::string& path, const std::string& species);

  // Each gives the top left corner.
  static Point backPlacement(int height, int padBottom, int padLeft, double scale);  // on the text box, at the left
  static Point frontPlacement(Point unscaled, Size size, double scale);
  static Point enemyPicXY(Size size);  // at the bottom of the enemy's slot, in the middle
};

}  // namespace kirvane
