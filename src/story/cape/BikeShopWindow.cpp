/*
 * Offers a choice between the bicycle and cancelling, above the last words of the question. The
 * constructor puts the state into the widget's own table, `update` changes the index there and
 * reports the choice, and `draw` reads the same fields.
 */
#include "story/cape/BikeShopWindow.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

BikeShopWindow::BikeShopWindow(Game& game, const std::string& footer, const Value& onChoose) : Widget(game) {
  // Only the last page is kept. Without pages the footer has no lines, and `draw` leaves out its
  // box.
  const auto pages = TextBox::paginate(TextBox::substitute(game, footer));
  Table lines = Table::make();
  if (!pages.empty())
    for (const auto& line : pages.back()) lines.append(line.text);
  with(face(), {{"onChoose"_n, onChoose}, {"index"_n, BICYCLE}, {"active"_n, true}, {"footer"_n, lines}});
}

void BikeShopWindow::update(double) {
  if (!is("active"_n)) return;
  if (pressed(Button::up)) return set("index"_n, BICYCLE);
  if (pressed(Button::down)) return set("index"_n, CANCEL);
  if (!pressedAOrB()) return;
  // `active` is cleared before the callback, so a later update cannot choose again. B gives false
  // wherever the cursor stands.
  beep();
  set("active"_n, false);
  call(get("onChoose"_n), {pressed(Button::a) && index() == BICYCLE});
}

void BikeShopWindow::draw() {
  constexpr TileBox WINDOW{0, 0, 17, 6};
  WINDOW.draw();
  Font::draw(Data(game().data()).itemName("BICYCLE"), WINDOW.x(2), WINDOW.y(2));
  Font::draw("¥1000000", WINDOW.x(8), WINDOW.y(3));
  Font::draw(Strings::get("CANCEL"), WINDOW.x(2), WINDOW.y(4));
  // The rows are two tiles apart: index 1 puts the cursor at y 2 beside the bicycle, and index 2
  // at y 4 beside CANCEL.
  Font::drawCode(Theme::cursor, WINDOW.x(1), WINDOW.y(2 * index()));
  if (const Table footer(get("footer"_n)); footer.length() > 0) {
    const TileBox box = Theme::textBox.box;
    box.draw();
    for (int line = 1; line <= footer.length(); line++) Font::draw(footer.get(line).text(), box.x(1), box.y(2 * line));
  }
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
