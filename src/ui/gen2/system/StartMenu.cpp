/*
 * Builds and runs the menu that opens over the map. The class table holds the full list of rows
 * and the last cursor position, shared by all menus of a thread; a new menu filters that list,
 * fills in the labels and passes the result through a hook. Updates then move the cursor and hand
 * the chosen row on: to its own function, to a question asked here, or to the owner through
 * onChoose. Drawing depends on whether the menu is on top of the stack, as questions and other
 * screens lie above it.
 */
#include "ui/gen2/system/StartMenu.h"

#include "audio/Sound.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "core/ReleaseRuntime.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/gen2/Equipment.h"
#include "kirvane/gen2/Mon.h"
#include "systems/gen2/BugContest.h"
#include "ui/Screens.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/ItemUse.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Marquee.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

namespace {

// Eight rows of two lines and two lines of border make 18.
constexpr int START_COLUMN = 10, START_WIDTH = 10, START_ROWS = 8;

// Labels stay untranslated here, because the list outlives a single menu while language and player
// name may differ for the next. A row's `screen` must exist for the row to be offered.
Table startRows() {
  const auto row = [](const char* id, const char* label, const char* description, const Value& screen = {}) {
    return Table::make({{"id"_n, id}, {"label"_n, label}, {"description"_n, description}, {"screen"_n, screen}});
  };
  // The mark keeps a row out of the menu while the game is played offline.
  const auto online = [&](const char* id, const char* label, const char* description, const Value& screen = {}) {
    return with(row(id, label, description, screen), {{"online"_n, true}});
  };
  return Table::list(
      {row("voskdex", Strings::source("VOSKDEX"), Strings::source("All you\nhave met")),
       row("kirvane", Strings::source("KIRVANE"), Strings::source("See your\nteam")),
       row("pack", Strings::source("PACK"), Strings::source("What you\ncarry")),
       row("dozirive", Strings::source("GEAR"), Strings::source("Clock,\ncards")),
       row("status", "{PLAYER}", Strings::source("Your own\ncard")),
       online("players", Strings::source("PLAYERS"), Strings::source("Who is\nnearby"), "Gen2OnlinePlayersMenu"),
       online("friends", Strings::source("FRIENDS"), Strings::source("Who is\nplaying"), "FriendsMenu"),
       online("teleport", Strings::source("GO HOME"), Strings::source("Straight\nhome")),
       online("switch_server", Strings::source("SERVER"), Strings::source("Play it\nelsewhere"), "RuntimeHandoffMenu"),
       row("save", Strings::source("SAVE"), Strings::source("Keep the\ngame")),
       row("retire", Strings::source("RETIRE"), Strings::source("Go to be\njudged")),
       row("option", Strings::source("OPTION"), Strings::source("Change\nsettings")),
       row("mods", Strings::source("MODS"), Strings::source("Switch\nmods"), "ManagerState"),
       row("update", Strings::source("UPDATE"), Strings::source("Fetch a\nnew one")),
       row("quit", Strings::source("QUIT"), Strings::source("To the\ntitle"))});
}

void retire(Game& game) {
  // Without field actions there is nothing to retire from, and the choice has no effect.
  if (FieldActions* field = fieldActionsOf(game)) field->retireFromContest();
}

}  // namespace

const ObjectClass& StartMenu::type() {
  static thread_local const ObjectClass shown({}, &Screen::type());
  // Filled once, on the first call in a thread, so changes made to the list or to lastIndex
  // afterwards are kept. Both `ITEMS` and `items` begin as the same table; a menu then sets
  // `items` of its own.
  if (shown.methods().get("ITEMS"_n).absent()) {
    const Table rows = startRows();
    with(shown.methods(), {{"ITEMS"_n, rows}, {"items"_n, rows}, {"lastIndex"_n, 1}});
  }
  return shown;
}

// Searches the full list, so it also finds rows that the current menu doesn't offer. An unknown id
// gives an absent table.
Table StartMenu::rowOf(const std::string& id) {
  for (const Table& row : ListOf<Table>(type().methods().get("ITEMS"_n)))
    if (row.get("id"_n).is(id)) return row;
  return {};
}

StartMenu::StartMenu(Game& game, const Table& options) : Panel(game, options, type()) {
  Table earned = Table::make();
  for (const Table& row : ListOf<Table>(type().methods().get("ITEMS"_n))) {
    if (!isOffered(row)) continue;
    const std::string label = TextBox::substitute(game, Strings::get(row.get("label"_n).text()));
    // The row is copied before its label is replaced. Otherwise "{PLAYER}" would be overwritten in
    // the shared list, and later menus would keep the old name.
    earned.append(with(Merge::shallowCopy(row), {{"label"_n, label}}));
  }
  set("items"_n, hookedList("ui.start_menu.items"_n, "the vanilla items", {game.face(), earned}, 1));
  set("list"_n, Table::make());
  // The list may have become shorter since the last menu: a remembered 9 with 7 rows becomes 7.
  // The inner max keeps the upper bound at 1 or more when the hook leaves no rows, as clamp needs
  // ordered bounds.
  moveTo(std::clamp(rowNumber(type().methods().get("lastIndex"_n), 1), 1, std::max(1, items().length())));
  Sound::play(game.data(), "Sfx_Menu");
}

bool StartMenu::isOffered(const Table& row) const {
  const std::string id = row.get("id"_n).text(), screen = row.get("screen"_n).text();
  // Comes first, so a row whose screen isn't there is left out whatever its other conditions say.
  if (!screen.empty() && !Screens::exists(game(), screen)) return false;
  // Online the save row goes; offline the rows marked `online` go.
  if (isOnline() ? id == "save" : row.get("online"_n).truthy()) return false;
  // Without the server's profile nothing is known to be earned. What everybody has is shown, and whoever opens it says
  // why it can't be seen.
  if (isOnline() && !is("onlineProfileReady"_n) && (id == "kirvane" || id == "voskdex" || id == "dozirive"))
    return id == "kirvane";
  return isEarned(id);
}

bool StartMenu::isEarned(const std::string& id) const {
  if (id == "voskdex") return save().engineFlag(ENGINE_VOSKDEX);
  if (id == "dozirive") return save().engineFlag(ENGINE_DOZIRIVE);
  if (id == "kirvane") return save().party().length() > 0;
  // Pack and retire exclude each other: the contest takes away the one and brings the other.
  if (id == "pack") return !BugContest(save()).isActive();
  if (id == "retire") return BugContest(save()).isActive();
  if (id == "mods") return game().face().table("modStatus"_n).table("available"_n).length() > 0;
  // Ids not named above are offered without a condition, except the update, which needs an updater
  // to run.
  return id != "update" || ReleaseRuntime::updaterPath();
}

int StartMenu::index() const {
  return wrapped(rowNumber(list().get("index"_n), 1), items().length());
}

// Keeps cursor, scroll and remembered row in step, so the cursor should be moved through here. A
// missing list is made again first.
void StartMenu::moveTo(int row) {
  if (list().absent()) set("list"_n, Table::make());
  with(list(), {{"index"_n, row}, {"scroll"_n, scrolledTo(row, rowNumber(list().get("scroll"_n), 0), START_ROWS)}});
  type().methods().set("lastIndex"_n, row);
}

void StartMenu::update(double) {
  // Runs without a press too, which brings a cursor back into range when the rows or the index
  // were changed from outside.
  moveTo(wrapped(index() + pressed(Button::down) - pressed(Button::up), items().length()));
  if (pressed(Button::a)) {
    beep();
    choose(items().at(index()));
  } else if (pressed(Button::b) || pressed(Button::start)) {
    beep();
    tell("onClose"_n);
  }
}

void StartMenu::choose(const Table& row) {
  const Value id = row.get("id"_n), onSelect = row.get("onSelect"_n);
  // Set before a question can appear, because draw() uses it to hide the menu behind one.
  asks_ = id.is("save") || id.is("quit") || id.is("retire");
  // A row's own function takes precedence over its id, so even a row called "save" or "quit" can
  // be given another action. The menu is closed before the call, unless the row asks to stay open.
  if (onSelect.kind() == Kind::function) {
    if (!row.get("keepOpen"_n).truthy()) tell("onClose"_n);
    call(onSelect);
  } else if (id.is("quit")) {
    confirm(isOnline() ? Strings::get("End the online\nsession?")
                       : Strings::get("What you have not\nsaved is lost.\fReturn to the\ntitle screen?"),
            [](Game& live) { live.returnToTitle(); });
  } else if (id.is("retire")) {
    confirm(Strings::get("Stop here, and go\nto the judging?"), retire);
  } else if (!id.absent()) {
    tell("onChoose"_n, {id});
  }
}

void StartMenu::confirm(const std::string& question, void (*yes)(Game&)) {
  // The question is copied and the game comes from the sequence, so the answer doesn't depend on
  // this menu. The cursor starts on no, as both uses end something that can't be resumed from
  // here.
  Sequence::run(game(), [question, yes](Sequence& then) {
    if (then.ask(question, Table::make({{"defaultNo"_n, true}}))) yes(then.game());
  });
}

void StartMenu::draw() {
  const int count = items().length(), scroll = rowNumber(list().get("scroll"_n), 0),
            shown = std::min(count, START_ROWS);
  const bool onTop = game().stack().top().is(face());
  // The mark stays set after the question, but once the menu is on top again it no longer matters.
  if (asks_ && !onTop) return;
  Chrome::box(START_COLUMN, 0, START_WIDTH, 2 * shown + 2);
  for (int line = 1; line <= shown; line++) {
    const std::string label = labelText(items().at(scroll + line).get("label"_n));
    const bool chosen = scroll + line == index();
    // The width of 10 less two for the border and one for the cursor leaves 7 letters. Longer
    // labels are cut, and the chosen one scrolls.
    const int room = START_WIDTH - 3;
    Chrome::print(chosen ? Marquee::scroll(label, room, label) : Marquee::clip(label, room), START_COLUMN + 2,
                  2 * line);
    // The hollow cursor keeps the chosen place visible while another screen has the buttons.
    if (chosen) onTop ? Chrome::cursor(START_COLUMN + 1, 2 * line) : Chrome::hollowCursor(START_COLUMN + 1, 2 * line);
  }
  if (scroll > 0) Chrome::glyph(Chrome::UP_ARROW, TileBox::COLUMNS - 2, 1);
  if (scroll + shown < count) Chrome::glyph(Chrome::DOWN_ARROW, TileBox::COLUMNS - 2, 2 * shown - 1);
  if (BugContest(save()).isActive()) drawContest();

  const std::string description = items().at(index()).get("description"_n).text();
  if (!onTop || description.empty() || !context().options().menuAccount()) return;
  Chrome::box(0, 12, START_COLUMN, 6);
  Chrome::printWrapped(Strings::get(description), 1, 14, START_COLUMN - 2, 2, 2);
}

void StartMenu::drawContest() const {
  const BugContest contest(save());
  const Monster caught = contest.caughtMon();
  Chrome::box(0, 0, START_COLUMN, 9);
  Chrome::print(Strings::get("BALLS"), 1, 1);
  Chrome::printRight(std::to_string(contest.ballsLeft()), START_COLUMN - 1, 1);
  Chrome::print(Strings::get("CAUGHT"), 1, 3);
  const std::string name = caught.absent() ? Strings::get("None") : Mon::displayName(caught);
  // Scrolls by the key of the chosen row's label, the same that the row itself uses above.
  Chrome::print(Marquee::scroll(name, START_COLUMN - 2, labelText(items().at(index()).get("label"_n))), 1, 5);
  if (!caught.absent()) Chrome::print(Strings::get("LEVEL %d", caught.level()), 1, 7);
}

}  // namespace kirvane::gen2
