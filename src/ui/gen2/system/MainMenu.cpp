/*
 * Runs the menu from which a game is begun or continued. The constructor loads the save once, and
 * that copy feeds the clock, the card and what onContinue receives. Choosing to go on first shows
 * the card, and a second press of A confirms it. The cursor's row is kept in the page's `index`
 * field, counted from 1, while the rows themselves count from 0.
 */
#include "ui/gen2/system/MainMenu.h"

#include "core/Strings.h"
#include "core/gen2/Clock.h"
#include "host/Event.h"
#include "save/gen2/SaveFile.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/system/SaveCard.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

MainMenu::MainMenu(Game& game, const Table& options) : Page(game, options) {
  set("index"_n, 1);
  if (const auto loaded = SaveFile().load()) {
    stored_ = loaded->save;
    report_ = loaded->forPlayer();
  }
  // A file that exists but can't be read still gets its row, so that choosing it can tell the
  // player. It goes in front, where the cursor starts.
  if (!stored_.absent() || SaveFile().exists()) rows_.insert(rows_.begin(), Row::goOn);
}

int MainMenu::index() const {
  // The field is read afresh and brought into range, so the result minus 1 is a valid place in
  // rows_.
  return wrapped(rowNumber(get("index"_n), 1), std::ssize(rows_));
}

void MainMenu::update(double) {
  // While the card is up the cursor can't move. A and B both put the card away, but B goes no
  // further.
  if (showsCard_) {
    if (!pressedAOrB()) return;
    beep();
    showsCard_ = false;
    if (pressed(Button::a)) tell("onContinue"_n, {stored_, report_});
  } else if (pressed(Button::a)) {
    beep();
    choose(rows_[index() - 1]);
  } else {
    set("index"_n, wrapped(index() + pressed(Button::down) - pressed(Button::up), std::ssize(rows_)));
  }
}

void MainMenu::choose(Row row) {
  switch (row) {
    case Row::goOn:
      // A new game in its place would look as if the old one had never been.
      if (stored_.absent()) return void(TextBox::show(game(), Strings::get("The saved game\ncannot be read!")));
      showsCard_ = true;
      return;
    case Row::newGame:
      return void(tell("onNewGame"_n));
    case Row::option:
      return void(tell("onOption"_n));
    case Row::exit:
      return is("onExit"_n) ? void(tell("onExit"_n)) : pushEvent(event::Quit{});
  }
}

void MainMenu::draw() {
  // The order has to match the enum Row, whose value is the index here.
  constexpr const char* LABELS[] = {Strings::source("CONTINUE"), Strings::source("NEW GAME"), Strings::source("OPTION"),
                                    Strings::source("EXIT")};
  Chrome::clear();
  Chrome::box(0, 0, 17, 2 * std::ssize(rows_) + 2);
  int line = 0;
  for (const Row row : rows_) Chrome::print(Strings::get(LABELS[static_cast<int>(row)]), 2, line += 2);
  showsCard_ ? Chrome::hollowCursor(1, 2 * index()) : Chrome::cursor(1, 2 * index());
  if (showsCard_)
    drawSaveCard(stored_, 6, 8);
  else if (!stored_.absent())
    drawClock();
}

void MainMenu::drawClock() const {
  const int hour = Clock::hour(stored_);
  Chrome::box(0, 14, TileBox::COLUMNS, 4);
  Chrome::print(Strings::get(Clock::weekdayName(Clock::weekday(stored_) + 1).value_or("")), 1, 15);
  // Hours are told from 1 to 12: hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
  Chrome::printRight(
      formatText("%s %d:%02d", Strings::get(Clock::daytimeLabel(hour)), (hour + 11) % 12 + 1, Clock::minute(stored_)),
      TileBox::COLUMNS - 1, 16);
}

}  // namespace kirvane::gen2
