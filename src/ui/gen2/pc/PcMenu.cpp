/*
 * Shows the storage menu above a summary of the current box and the party. The constructor builds
 * the rows and passes them through a hook, then keeps rows and cursor as fields of the page, where
 * index and entries read them back. Each update moves the cursor, then chooses or closes; the
 * longer tasks run as conversations started by talk.
 */
#include "ui/gen2/pc/PcMenu.h"

#include "core/Strings.h"
#include "hooks/RecordCall.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Mail.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/pc/BoxPicker.h"
#include "ui/gen2/talk/Backdrop.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

// The labels stay as source text here and are looked up in the constructor. The ids are what
// choose compares, so both places must agree.
constexpr std::pair<const char*, const char*> STORAGE_ROWS[] = {{"withdraw", Strings::source("WITHDRAW KIRVANE")},
                                                                {"deposit", Strings::source("DEPOSIT KIRVANE")},
                                                                {"changeBox", Strings::source("CHANGE BOX")},
                                                                {"move", Strings::source("MOVE <KR><VN> W/O MAIL")},
                                                                {"close", Strings::source("SEE YA!")}};
constexpr int STORAGE_ROWS_IN_VIEW = 5;

void changeBox(Dialogue& then) {
  enum { SWITCH = 1, NAME };
  then.browse(made<BoxPicker, Table>, {}, [&](const Values& picked) {
    const int box = picked[0].integer();
    const auto row = then.choose("", {Strings::get("SWITCH"), Strings::get("NAME"), Strings::get("QUIT")}, {11, 4, 9});
    // A successful switch returns false, which ends the box picker; a failed one returns true and
    // leaves it open. Naming, QUIT and backing out keep it open too.
    if (row == SWITCH) return !Boxes::setCurrent(then.save(), box);
    if (row == NAME) {
      const Table options = Table::make({{"kind"_n, "box"}, {"default"_n, Boxes::name(then.save(), box)}});
      Boxes::rename(then.save(), box, then.visit("Gen2NamingScreen", options)[0].text());
    }
    return true;
  });
}

void openBoxes(Dialogue& then, const std::string& mode) {
  // Only moving is refused while a party member holds mail; withdrawing and depositing go straight
  // to the box screen.
  if (mode == "move" && Mail::anyMonHoldingMail(then.save())) {
    then.say(then.line("_MailHolderInPartyText", Strings::source("A KIRVANE is\nholding MAIL.")));
    return then.say(then.line("_MailRemoveFirstText", Strings::source("Please remove the\nMAIL first.")));
  }
  then.visit("Gen2BoxMenu", Table::make({{"mode"_n, mode}}));
}

}  // namespace

const ObjectClass& PcMenu::type() {
  static thread_local const ObjectClass shown({{"choose"_n, method(&PcMenu::choose)}}, &Page::type());
  return shown;
}

PcMenu::PcMenu(Game& game, const Table& options) : Page(game, options, type()) {
  Table rows = Table::make();
  for (const auto& [id, label] : STORAGE_ROWS)
    rows.append(Table::make({{"id"_n, id}, {"label"_n, Strings::get(label)}}));
  set("entries"_n, hookedList("ui.pc.items"_n, "the vanilla items", {game.face(), rows}, 1));
  set("index"_n, 1);
}

int PcMenu::index() const {
  // The row is wrapped against the present length on each read, as the list and the index are
  // fields that can change between reads.
  return wrapped(rowNumber(get("index"_n), 1), entries().length());
}

void PcMenu::update(double) {
  set("index"_n, wrapped(index() + pressed(Button::down) - pressed(Button::up), entries().length()));
  if (!pressedAOrB()) return;
  beep();
  // A wins when both buttons are pressed at once.
  pressed(Button::a) ? choose() : close();
}

void PcMenu::choose() {
  if (byMod("choose"_n)) return;
  const Table entry = entries().at(index());
  const std::string id = entry.get("id"_n).text();
  // A row's own onSelect comes before the built-in ids, so it can also replace what one of those
  // does. A row with neither does nothing.
  if (entry.get("onSelect"_n).truthy())
    callField(entry, "onSelect"_n, {}, "storage row", labelText(entry.get("label"_n)));
  else if (id == "withdraw" || id == "deposit" || id == "move")
    talk([id](Dialogue& then) { openBoxes(then, id); });
  else if (id == "changeBox")
    talk(changeBox);
  else if (id == "close")
    close();
}

void PcMenu::close() {
  // With a callback, closing is left to whoever set it, and the page doesn't leave the stack here.
  if (!is("onClose"_n)) return leave();
  tell("onClose"_n);
}

void PcMenu::draw() {
  const int count = entries().length(), scroll = scrolledTo(index(), 0, STORAGE_ROWS_IN_VIEW);
  Backdrop::draw(Backdrop::PC);
  Backdrop::drawWindow({4, 6, 152, 88});
  // Rows are two tiles apart: the first in view is at 1.75 and the fifth at 9.75. The cursor below
  // uses the same formula, so the two must change together.
  for (int row = 1; row <= std::min(count, STORAGE_ROWS_IN_VIEW); row++)
    Chrome::print(cutToColumns(labelText(entries().at(scroll + row).get("label"_n)), 17), 2, 2 * row - 0.25);
  Chrome::cursor(1, 2 * (index() - scroll) - 0.25);
  if (scroll + STORAGE_ROWS_IN_VIEW < count) Chrome::glyph(Chrome::DOWN_ARROW, 18, 10.75);

  Backdrop::drawWindow({4, 100, 152, 38});
  Chrome::print(Boxes::name(save(), Boxes::current(save())), 1, 13.125);
  Chrome::printRight(formatText("%d/%d", Boxes::count(save()), Boxes::MONS_PER_BOX), 19, 13.125);
  Chrome::print(Strings::get("PARTY"), 1, 15.5);
  // Icons stand 17 pixels apart, slot 1 at 52 and slot 2 at 69.
  for (int slot = 1; slot <= std::min(save().party().length(), Party::MAX); slot++)
    MonIcon::drawWithItem(game().data(), save().party().at(slot), {35.0 + 17 * slot, 118}, 0);
}

}  // namespace kirvane::gen2
