/*
 * Works out and draws the bars of HP and experience, both through one routine that paints a framed
 * channel. HP first becomes a length of 0 to 48 pixels, and that length, not the HP itself, picks
 * the colour, so the two cannot disagree. The arithmetic needs no window.
 */
#include "ui/gen2/hud/HpBar.h"

#include <algorithm>

#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

namespace {

// As three shades of one palette, so that the bar follows the colour mode and a flash like all around it.
void drawChannel(int px, int py, int height, int filled, Rgb fill) {
  const ShadePalette colors{{{255, 255, 255}, fill, fill, {}}};
  const double x = px, y = py, rows = height;
  // Each rectangle covers part of the one before, so the order matters: frame, empty channel,
  // filled part.
  Chrome::fill({x - 1, y - 1, HpBar::LENGTH_PX + 2, rows + 2}, colors, 3);
  Chrome::fill({x, y, HpBar::LENGTH_PX, rows}, colors, 0);
  if (filled > 0) Chrome::fill({x, y, static_cast<double>(filled), rows}, colors, 2);
  Graphics::setColor(BLACK);
}

}  // namespace

int HpBar::pixels(int hp, int maxHp) {
  if (hp <= 0 || maxHp <= 0) return 0;
  const int coarseness = maxHp >= 256 ? 4 : 1;  // the cartridge divides by one byte
  // Whole-number division drops remainders: 100 of 300 HP is 100 * 48 / 4 = 1200, over 300 / 4 =
  // 75, which gives 16. One HP of 300 comes to 0 and is raised to 1. The product is made in 64
  // bits so that large HP cannot overflow it.
  const int64_t filled = int64_t{hp} * LENGTH_PX / coarseness / (maxHp / coarseness);
  return static_cast<int>(std::clamp<int64_t>(filled, 1, LENGTH_PX));
}

// Of 48 pixels, 24 and more are green, 10 to 23 yellow and fewer red; 100 of 300 HP, at 16, is
// yellow.
std::string_view HpBar::palette(int pixels) {
  return pixels >= GREEN_PIXELS ? GREEN : pixels >= YELLOW_PIXELS ? YELLOW : RED;
}

std::optional<HpBar::Colors> HpBar::colors(const Table& palettes, std::string_view key) {
  const Table pair = palettes.table("hpBar"_n).table(Value(key));
  const auto background = readRgb(pair.get(1)), fill = readRgb(pair.get(2));
  return background && fill ? std::optional(Colors{*background, *fill}) : std::nullopt;
}

void HpBar::draw(const Table& palettes, int hp, int maxHp, int px, int py) {
  if (!Graphics::ready()) return;
  const auto found = colors(palettes, paletteFor(hp, maxHp));
  drawChannel(px, py, CHANNEL_PX, pixels(hp, maxHp), found ? found->fill : Rgb{26, 26, 26});
}

int HpBar::drawWithLabel(const Table& palettes, int hp, int maxHp, int tx, int ty) {
  constexpr int LABEL_TILES = 2;
  if (Graphics::ready()) Chrome::print("HP:", tx, ty);
  draw(palettes, hp, maxHp, (tx + LABEL_TILES) * TILE_WIDTH, ty * TILE_WIDTH + 2);
  return tx + LABEL_TILES + LENGTH_TILES;
}

void HpBar::drawExp(const Table& palettes, double fraction, int px, int py) {
  if (!Graphics::ready()) return;
  const Table pair = palettes.table("expBar"_n);
  const auto fill = readRgb(pair.get(pair.get(2).absent() ? 1 : 2));
  // Unlike HP, a small share may show nothing: 0.01 of 48 pixels is cut to 0.
  const int filled = fraction > 0 ? static_cast<int>(std::min(fraction, 1.0) * LENGTH_PX) : 0;
  drawChannel(px, py, 1, filled, fill.value_or(Rgb{77, 140, 242}));
}

double HpBar::expFraction(const Monster& monster, const GrowthCurve& growth) {
  if (monster.absent() || growth.absent()) return 0;
  return expFraction(monster.level(), monster.experience(), growth);
}

double HpBar::expFraction(int level, int experience, const GrowthCurve& growth) {
  const double base = Mon::experienceForLevel(growth, level), next = Mon::experienceForLevel(growth, level + 1);
  // A curve that does not rise to the next level gives 0 instead of a division by zero. Between
  // 1000 and 1331, an experience of 1100 gives 100 / 331, about 0.30.
  return next > base ? std::clamp((experience - base) / (next - base), 0.0, 1.0) : 0;
}

}  // namespace kirvane::gen2
