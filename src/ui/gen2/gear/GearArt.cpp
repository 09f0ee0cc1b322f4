#include "ui/gen2/gear/GearArt.h"

#include <algorithm>

#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

constexpr int FIRST_GLYPH_TILE = 0x60;  // from here on a card's tiles are the font's

}  // namespace

GearArt::GearArt(const Table& data, const Save& save)
    : record_(data.table("gen2MenuGfx"_n).table("dozirive"_n)),
      tiles_(record_.get("tiles"_n)),
      marks_(record_.get("sprites"_n)) {
  const Table hers = record_.table("palettesFemale"_n);
  palettes_ = palettesOf(save.isFemale() && !hers.absent() ? hers : record_.table("palettes"_n));
}

int GearArt::paletteOf(int tile) const {
  const int number = tile >= 0 && tile < FIRST_GLYPH_TILE ? record_.table("palMap"_n).get(tile + 1).integer(1) : 1;
  return number >= 1 && number <= std::ssize(palettes_) ? number - 1 : 0;
}

void GearArt::drawTile(int tile, double tx, double ty) const {
  const Chrome::Colors bound(paletteAt(palettes_, paletteOf(tile)));
  tiles_.draw(tile, tx, ty);
}

// A palette at a time: each change of them is another order for the graphics card.
void GearArt::drawScreen(const Table& tiles) const {
  constexpr int COLUMNS = TileBox::COLUMNS, CELLS = COLUMNS * TileBox::ROWS;
  Chrome::clear(caseColors());
  std::array<std::pair<int, int>, CELLS> cells;
  for (int at = 0; at < CELLS; at++) {
    const int tile = tiles.get(at + 1).integer(-1);
    cells[at] = {tile, paletteOf(tile)};
    if (tile >= FIRST_GLYPH_TILE) Chrome::glyph(tile, at % COLUMNS, at / COLUMNS, caseColors());
  }
  for (int palette = 0; palette < std::max<int>(1, palettes_.size()); palette++) {
    const Chrome::Colors bound(paletteAt(palettes_, palette));
    for (int at = 0; at < CELLS; at++)
      if (cells[at].second == palette) tiles_.draw(cells[at].first, at % COLUMNS, at / COLUMNS);
  }
}

// Two lines hang a little over what is below, so that they keep off each other and off the edges.
void GearArt::drawHeader(std::string words) const {
  constexpr int LEFT = 8, WIDE = TileBox::COLUMNS - LEFT;
  constexpr double SIDE = TileBox::SIDE, ONE_LINE = 0.5, FIRST = 0.25, SECOND = 1.375, FOOT = 2.5;
  Chrome::fill(TileBox{0, 0, TileBox::COLUMNS, 2}.pixels(), caseColors(), 3);
  if (words.empty()) return;
  std::ranges::replace(words, '\n', ' ');  // a place's name has a break, which it may not need here
  const std::vector<std::string> lines = wrapToColumns(words, WIDE - 1);
  const bool isLong = lines.size() > 1;
  Chrome::fill({LEFT * SIDE, 0, WIDE * SIDE, (isLong ? FOOT : 2) * SIDE}, caseColors());
  Chrome::printCentered(lines[0], LEFT + WIDE / 2., isLong ? FIRST : ONE_LINE, caseColors());
  if (isLong) Chrome::printCentered(lines[1], LEFT + WIDE / 2., SECOND, caseColors());
}

void GearArt::drawTitle(const std::string& title) const {
  Chrome::fill({0, 0, 63, 16}, caseColors(), 1);
  Chrome::printCentered(cutToColumns(title, 7), 4, 0.5, caseColors());
}

void GearArt::drawMark(Mark mark, Point at) const {
  constexpr ShadePalette MARK_COLORS{{{255, 255, 255}, {255, 247, 140}, {230, 58, 49}, {33, 16, 16}}};
  constexpr Rect PARTS[] = {{0, 0, 16, 16}, {0, 16, 16, 16}, {0, 32, 8, 8}, {8, 32, 8, 8}};
  drawObject(marks_, PARTS[mark], at, MARK_COLORS);
}

}  // namespace kirvane::gen2
