/*
 * Places the texts of the link screens on a grid of tiles, turning rows and slots into pixels.
 * title() has to come first, as it blanks the page under the other calls. Nothing is kept between
 * calls: cursor and arrow follow from the arguments.
 */
#include "link/screens/LinkLook.h"

#include <algorithm>

#include "host/graphics/Graphics.h"
#include "link/screens/CodeEntry.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {
constexpr double LOOK_TILE = TileBox::SIDE, LOOK_WIDTH = TileBox::COLUMNS * LOOK_TILE;
}  // namespace

void LinkLook::title(std::string_view text) {
  drawBlankPage();
  line(text, 1);
  Graphics::fill(Rect{LOOK_TILE, 2 * LOOK_TILE + 2, LOOK_WIDTH - 2 * LOOK_TILE, 1});
}

void LinkLook::line(std::string_view text, double row) {
  // With 3 pixels to spare the text starts at 3, with a whole tile or more at one tile, and when
  // too wide at 0.
  drawWithMarks(text, std::clamp(LOOK_WIDTH - Font::width(text), 0.0, LOOK_TILE), row * LOOK_TILE);
}

void LinkLook::centered(std::string_view text, double row) {
  drawWithMarks(text, std::max(static_cast<int>(LOOK_WIDTH - Font::width(text)) / 2, 0), row * LOOK_TILE);
}

void LinkLook::menu(const std::vector<std::string>& labels, int index) {
  for (int i = 0; i < std::ssize(labels); i++) {
    const double y = (FIRST_ROW + 2 * i) * LOOK_TILE;
    if (i + 1 == index) Font::drawCode(Theme::cursor, LOOK_TILE, y);
    Font::draw(labels[i], 2 * LOOK_TILE, y);
  }
}

void LinkLook::entry(const CodeEntry& entry, size_t groupsOf) {
  constexpr double Y = 7 * LOOK_TILE;
  const size_t slots = entry.text().size(), group = std::max<size_t>(groupsOf, 1);
  // Six slots in groups of three take 6 + 5 / 3 = 7 tiles; without groups they take 6 + 5 = 11.
  double x = (LOOK_WIDTH - static_cast<double>(slots + (slots - 1) / group) * LOOK_TILE) / 2;
  for (size_t slot = 1; slot <= slots; slot++, x += LOOK_TILE) {
    Font::draw(std::string(1, entry.charAt(slot)), x, Y);
    if (slot == entry.pos()) Font::drawCode(Theme::moreArrow, x, Y + LOOK_TILE + 2);
    if (slot % group != 0 || slot == slots) continue;
    x += LOOK_TILE;
    if (groupsOf) Font::draw(".", x, Y);
  }
}

}  // namespace kirvane
