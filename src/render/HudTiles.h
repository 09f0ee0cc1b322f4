#pragma once
#include <optional>

#include "base/Value.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// Whose HP bar it is. Only the player's ends in a double line.
enum class BarType { enemy, player, party };

struct HPBarStyle {
  BarType type = BarType::enemy;
  bool grayFill = false;  // for screens whose zones colour the bar
  int segments = 6;
  std::optional<double> pixels;  // its length on the scale of 48 instead of the monster's HP, while it drains
  bool capped = true;            // otherwise the tile that ends it is left out
};

// The glyphs of the battle HUD and the status screen, and the HP bar made of them. They have codes of their own, apart
// from the font's, and show in their own greys whatever the draw colour. Mods reskin them through the pages of the font
// record that Font has loaded.
class HudTiles {
 public:
  static constexpr int BAR_START = 0x62, BAR_EMPTY = 0x63, BAR_FULL = 0x6B, BAR_END = 0x6C, BAR_END_DOUBLE = 0x6D;
  static constexpr int LEVEL = 0x6E, HALF_ARROW = 0x6F, HP_LABEL = 0x71, LINE = 0x76, CORNER = 0x77;

  static void tile(int code, double x, double y, const Color& tint = WHITE);
  static void statusTile(int code, double x, double y, const Color& tint = WHITE);
  static int capTile(BarType type) { return type == BarType::player ? BAR_END_DOUBLE : BAR_END; }
  // At a tile, three tiles wider than its segments. Of the monster it reads `hp` and `stats.hp`.
  static void drawHPBar(const Table& data, int tx, int ty, const Table& mon, const HPBarStyle& style = {});
  static void invalidate();
};

}  // namespace kirvane
