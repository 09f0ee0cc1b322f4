/*
 * Shows who is calling, in a box across the top of the screen.
 */
#include "ui/gen2/boxes/CallerBox.h"

#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

// Both texts become fields of the face, and draw reads them from there each time.
CallerBox::CallerBox(Game& game, const std::string& name, const std::string& className)
    : Overlay(game, Table::make({{"name"_n, name}, {"className"_n, className}})) {}

void CallerBox::draw() {
  constexpr int PHONE_GLYPH = 0x62;
  Chrome::box(0, 0, TileBox::COLUMNS, 4);
  Chrome::glyph(PHONE_GLYPH, 1, 1);
  Chrome::print(get("name"_n).text() + ":", 3, 1);
  Chrome::print(get("className"_n).text(), 6, 2);
}

}  // namespace kirvane::gen2
