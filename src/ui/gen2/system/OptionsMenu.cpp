/*
 * Shows the settings as a scrolling list, changes them in place and hands the options back at the
 * end. Rows, cursor and scroll live in fields of the page's table rather than in C++ members, and
 * are therefore read anew and brought into range whenever they are used. An update moves the
 * cursor first, then lets the row under it act. Leaving through close() gives the options to
 * onDone, while another way out makes exit() write them.
 */
#include "ui/gen2/system/OptionsMenu.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "ui/gen2/Chrome.h"
#include "ui/options/OptionCatalogue.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Marquee.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

static constexpr int OPTIONS_IN_VIEW = 5;

const ObjectClass& OptionsMenu::type() {
  static thread_local const ObjectClass shown({}, &Page::type());
  return shown;
}

OptionsMenu::OptionsMenu(Game& game, const Table& options) : Page(game, options, type()) {
  // Without options from the caller the menu works on the game's own table.
  if (!is("options"_n)) set("options"_n, game.options());
  Table own = buildOptionRows(game, 2);
  own.append(Table::make({{"id"_n, "cancel"}, {"label"_n, Strings::get("CANCEL")}, {"cancel"_n, true}}));
  // The hook may add, drop or reorder rows, the way out included, so nothing below relies on the
  // list built here.
  const Table rows = hookedList("ui.options.rows"_n, "the vanilla rows", {game.face(), own}, 1);
  with(face(), {{"rows"_n, rows}, {"index"_n, 1}, {"scroll"_n, 0}});
}

int OptionsMenu::index() const {
  return wrapped(rowNumber(get("index"_n), 1), rows().length());
}

// The number of rows hidden above the view: the first line shows row scroll() + 1.
int OptionsMenu::scroll() const {
  return scrolledTo(index(), rowNumber(get("scroll"_n), 0), OPTIONS_IN_VIEW);
}

void OptionsMenu::update(double) {
  set("index"_n, wrapped(index() + pressed(Button::down) - pressed(Button::up), rows().length()));
  set("scroll"_n, scroll());
  if (pressed(Button::b) || pressed(Button::start))
    close();
  else if (pressed(Button::left) || pressed(Button::right) || pressed(Button::a))
    operate(rows().at(index()));
}

// The order decides what A does: it activates a row that can be activated, otherwise steps forward
// like RIGHT, and closes the menu just on a `cancel` row that does neither.
void OptionsMenu::operate(const OptionRow& row) {
  if (pressed(Button::a) && row.activates())
    row.activate(game());
  else if (row.steps())
    row.step(game(), pressed(Button::left) ? -1 : 1);
  else if (pressed(Button::a) && row.get("cancel"_n).truthy())
    close();
}

void OptionsMenu::close() {
  beep();
  // Set before the call, since onDone may take this screen down at once, and exit() would then
  // write the options as well.
  isHandedBack_ = true;
  tell("onDone"_n, {get("options"_n)});
}

// A server's battle may end it, or a soft reset.
void OptionsMenu::exit() {
  if (!isHandedBack_) game().writeOptions();
}

void OptionsMenu::draw() {
  constexpr int LABEL_ROOM = 16, VALUE_ROOM = 14, LAST_COLUMN = TileBox::COLUMNS - 2;
  Chrome::box(Chrome::SCREEN);
  for (int line = 0; line < OPTIONS_IN_VIEW; line++) {
    const OptionRow row = rows().at(scroll() + line + 1);
    if (row.absent()) break;
    const double top = 3 * line + 2;
    const bool chosen = scroll() + line + 1 == index();
    // The zero byte keeps label and value apart in the key: "AB" with "C" differs from "A" with
    // "BC".
    const std::string label = row.label(), value = row.value(game()), key = label + '\0' + value;
    const auto fitted = [&](const std::string& text, int room) {
      return chosen ? Marquee::scroll(text, room, key) : Marquee::clip(text, room);
    };
    Chrome::print(fitted(label, LABEL_ROOM), 2, top);
    if (!value.empty()) Chrome::print(fitted(value, VALUE_ROOM), 4, top + 1.25);
    if (chosen) Chrome::cursor(1, top);
  }
  if (scroll() > 0) Chrome::glyph(Chrome::UP_ARROW, LAST_COLUMN, 1);
  if (scroll() + OPTIONS_IN_VIEW < rows().length()) Chrome::glyph(Chrome::DOWN_ARROW, LAST_COLUMN, TileBox::ROWS - 2);
}

}  // namespace kirvane::gen2
