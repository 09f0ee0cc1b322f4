#pragma once
#include <optional>
#include <string_view>

#include "core/PaletteZone.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

// The bars of HP and experience, with the cartridge's own arithmetic. `palettes` is the dataset's `gen2Palettes`.
// Without a window nothing is drawn.
struct HpBar {
  static constexpr int LENGTH_TILES = 6, TILE_WIDTH = 8, LENGTH_PX = LENGTH_TILES * TILE_WIDTH, CHANNEL_PX = 3;
  static constexpr int GREEN_PIXELS = LENGTH_PX * 50 / 100, YELLOW_PIXELS = LENGTH_PX * 21 / 100;
  static constexpr std::string_view GREEN = "green", YELLOW = "yellow", RED = "red";
  struct Colors {
    Rgb background, fill;
  };

  static int pixels(int hp, int maxHp);  // never none while any HP is left
  static std::string_view palette(int pixels);
  static std::string_view paletteFor(int hp, int maxHp) { return palette(pixels(hp, maxHp)); }
  static std::optional<Colors> colors(const Table& palettes, std::string_view key);

  // At the top left pixel of the channel; the frame lies around it.
  static void draw(const Table& palettes, int hp, int maxHp, int px, int py);
  static void drawExp(const Table& palettes, double fraction, int px, int py);
  // At a tile, after "HP:". Gives the column behind the bar.
  static int drawWithLabel(const Table& palettes, int hp, int maxHp, int tx, int ty);

  // How far it is from its level to the next, from 0 to 1.
  static double expFraction(const Monster& monster, const GrowthCurve& growth);
  static double expFraction(int level, int experience, const GrowthCurve& growth);
};

}  // namespace kirvane::gen2
