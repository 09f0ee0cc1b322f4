/*
 * Draws a half-spelled name above its page of letters, and lets mods replace that page through a
 * hook. grid gives the page as a record, and page gives it in the form that draw takes. Both
 * choose the built-in page by `lower` and fall back to it when the hook's answer is of no use.
 */
#include "ui/Spelling.h"

#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr Name HOOK = "ui.naming.grid"_n;

// Spots count from 1 and lie 16 pixels apart, so row 1, column 1 is at x 16, y 48.
Point placeOf(LetterPage::Spot spot) {
  return {16.0 * spot.column, 32 + 16.0 * spot.row};
}

// The last column has room for two letters: the word END is drawn narrow.
void drawEnd(Point place) {
  // The strokes fill 14 by 7 pixels: E begins at x 0, N at 5 and D at 10.
  static constexpr Rect STROKES[]{{0, 0, 1, 7},  {1, 0, 3, 1},  {1, 3, 2, 1},  {1, 6, 3, 1},
                                  {5, 0, 1, 7},  {6, 2, 1, 1},  {7, 3, 1, 1},  {8, 0, 1, 7},
                                  {10, 0, 1, 7}, {11, 0, 2, 1}, {11, 6, 2, 1}, {13, 1, 1, 5}};
  for (const Rect& stroke : STROKES)
    Graphics::fill(Rect{place.x + stroke.x, place.y + stroke.y, stroke.width, stroke.height});
}

}  // namespace

Table Spelling::grid(const Game& game) const {
  const LetterPage& plain = LetterPage::builtIn(lower);
  if (!Runtime::wantsHook(HOOK)) return plain.record();
  const Table context =
      Table::make({{"lower"_n, lower}, {"title"_n, title}, {"maxLen"_n, most}, {"game"_n, game.face()}});
  const Table answer(Runtime::call(HOOK, Runtime::unchanged, {plain.record(), context})[0]);
  // An answer without rows would leave nothing to choose from, so the built-in page stays.
  return answer.length() > 0 ? answer : plain.record();
}

LetterPage Spelling::page(const Game& game) const {
  const LetterPage& plain = LetterPage::builtIn(lower);
  // grid has only checked that there are rows. A record that cannot be read as a page ends in the
  // built-in one here.
  return Runtime::wantsHook(HOOK) ? LetterPage::of(grid(game)).value_or(plain) : plain;
}

void Spelling::draw(const LetterPage& page) const {
  drawBlankPage();
  Font::draw(title, 8, 8);
  // Places not yet filled show a dash: 3 glyphs of 7 leave four. The second bound holds the loop
  // to the screen's columns, however large `most` is.
  for (int i = 0; i < most && i < TileBox::COLUMNS; i++)
    Font::draw(i < std::ssize(glyphs) ? glyphs[i] : "-", 56 + TileBox::SIDE * i, 24);

  for (int row = 1; row <= page.rows(); row++)
    for (int column = 1; column <= page.columns(row); column++) {
      const Point place = placeOf({row, column});
      const std::string id = *page.text({row, column}), label = Strings::get(id);
      // The narrow strokes spell the English word, so a translated label is drawn as text instead.
      if (page.end() == LetterPage::Spot{row, column} && label == id)
        drawEnd(place);
      else
        Font::draw(label, place.x, place.y);
    }
  // The page may be shaped unlike the one on which the cursor was moved, so the cursor goes to the
  // nearest spot that this one has.
  const Point place = placeOf(page.nearest(cursor));
  Font::drawCode(Theme::cursor, place.x - TileBox::SIDE, place.y);
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
