/*
 * Builds the menu that START opens and carries out the rows that ask a question first. The row
 * table sits among the class's methods as ITEMS; it is filtered, turned into menu items and passed
 * through a hook before the constructor hands it to Menu. A chosen row runs a dialogue, pushes the
 * screen it names, or has no action of its own. The cursor goes through the save: the constructor
 * reads it, and update writes it back.
 */
#include "ui/field/StartMenu.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Flags.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/Save.h"
#include "ui/field/SaveCard.h"
#include "ui/field/Saving.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/InGame.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr int MOST_ROWS = 8;

// Labels are kept as source strings and looked up in itemOf each time the menu is built, since
// type() makes this table once per thread and keeps it.
Table builtInRows() {
  const auto row = [](const char* id, const char* label, const Value& screen = {}) {
    return Table::make({{"id"_n, id}, {"label"_n, label}, {"screen"_n, screen}});
  };
  // Adds the `online` mark by which isOffered hides a row in an offline game.
  const auto online = [&](const char* id, const char* label, const Value& screen = {}) {
    return with(row(id, label, screen), {{"online"_n, true}});
  };
  return Table::list(
      {row("voskdex", Strings::source("VOSKDEX"), "VoskdexMenu"), row("party", Strings::source("KIRVANE"), "PartyMenu"),
       row("bag", Strings::source("ITEM"), "BagMenu"), row("card", "{PLAYER}", "TrainerCard"),
       online("players", Strings::source("PLAYERS"), "NearbyPlayersMenu"),
       online("duel", Strings::source("DUEL"), "NearbyPvpMenu"),
       online("watch", Strings::source("WATCH"), "NearbySpectateMenu"),
       online("friends", Strings::source("FRIENDS"), "FriendsMenu"),
       online("server", Strings::source("SERVER"), "RuntimeHandoffMenu"), online("home", Strings::source("GO HOME")),
       row("save", Strings::source("SAVE")), row("options", Strings::source("OPTION"), "OptionsMenu"),
       row("quit", Strings::source("QUIT")), row("close", Strings::source("BACK"))});
}

void offerToSave(Dialogue& then) {
  Game& game = then.game();
  const auto card = Held<SaveCard>::make(game, game.save(), TileBox{0, 0, 14, SaveCard::HEIGHT});
  // Pushed before the question so that the card is there while the player answers. It is removed
  // by its face whatever the answer is.
  game.stack().push(card);
  const bool wanted = then.ask(Strings::get("Save your\nprogress?"));
  game.stack().remove(card.face());
  // The second question is put only after a yes to the first; a no to either leaves without
  // writing.
  if (!wanted || !mayReplaceSavedGame(then.sequence())) return;
  if (!game.writeSave()) return tellSaveFailed(game);
  then.sequence().sayWithJingle(Strings::get("{PLAYER} saved\nthe game."), "Save");
}

void offerToQuit(Dialogue& then) {
  if (then.askWarily(then.game().online()
                         ? Strings::get("Return to the\ntitle screen?")
                         : Strings::get("What you have not\nsaved is lost.\fReturn to the\ntitle screen?")))
    then.game().returnToTitle();
}

void offerToGoHome(Dialogue& then) {
  if (!then.askWarily(Strings::get("Go back to your\nhome town?"))) return;
  // Without a server nothing is sent or said. The busy line is for a server that did not accept
  // the move.
  OnlineRequests* server = OnlineRequests::of(then.game());
  if (server && !server->sendFieldMove("home")) then.say(Strings::get("The way home is\nbusy.\fPlease try again."));
}

// itemOf looks an id up here before it looks at the row's screen, so a row with one of these ids
// asks even if it also names a screen.
constexpr std::pair<const char*, void (*)(Dialogue&)> ROWS_THAT_ASK[] = {
    {"save", offerToSave}, {"quit", offerToQuit}, {"home", offerToGoHome}};

// A row with a screen needs that screen to exist, whatever its id. The remaining tests go by id:
// the VOSKDEX waits for its event flag, and the party for its first member.
bool isOffered(const Game& game, const Table& row) {
  const std::string id = row.get("id"_n).text(), screen = row.get("screen"_n).text();
  if (!screen.empty() && !Screens::exists(game, screen)) return false;
  // Online only the save row is dropped here; offline it stays, and the rows marked `online` go.
  if (game.online() ? id == "save" : row.get("online"_n).truthy()) return false;
  if (id == "voskdex") return Flags::get(game.save(), "EVENT_HAS_VOSKDEX");
  return id != "party" || Save(game.save()).party().length() > 0;
}

MenuItem itemOf(Game& game, const Table& row) {
  const std::string id = row.get("id"_n).text(), screen = row.get("screen"_n).text();
  const std::string label = TextBox::substitute(game, Strings::get(row.get("label"_n).text()));
  for (const auto& [about, ask] : ROWS_THAT_ASK)
    if (id == about) return MenuItem::make(label, inGame(game, [ask](Game& live) { Dialogue::run(live, {}, ask); }));
  // Neither a question nor a screen, as with "close": the item gets a label and no action here.
  if (screen.empty()) return MenuItem::make(label);
  // The bag alone is given onClose, so that an item whose use ends on the map can close this menu
  // too, once the bag above it has gone.
  if (id == "bag")
    return MenuItem::make(label,
                          inGame(game,
                                 [screen](Game& live) {
                                   const Function close = inGame(live, StartMenu::closeIn);
                                   Screens::push(live, screen, {Table::make({{"onClose"_n, close}})});
                                 }),
                          true);
  return MenuItem::make(label, inGame(game, [screen](Game& live) { Screens::push(live, screen); }), true);
}

Table itemsOf(Game& game) {
  Table items = Table::make();
  // Filtering comes before the hook, so what a mod adds there is not tested by isOffered.
  for (const Table& row : ListOf<Table>(StartMenu::type().methods().get("ITEMS"_n)))
    if (isOffered(game, row)) items.append(with(itemOf(game, row), {{"id"_n, row.get("id"_n)}}));
  return hookedList("ui.start_menu.items"_n, "the vanilla items", {game.face(), items}, 1);
}

}  // namespace

const ObjectClass& StartMenu::type() {
  static thread_local const ObjectClass shown({}, &Menu::type());
  // Filled only while ITEMS is absent, so later calls keep what has been changed in the table.
  if (shown.methods().get("ITEMS"_n).absent()) with(shown.methods(), {{"ITEMS"_n, builtInRows()}, {"lastIndex"_n, 1}});
  return shown;
}

StartMenu::StartMenu(Game& game)
    : Menu(game, itemsOf(game),
           Table::make({{"anchor"_n, "topright"}, {"maxVisible"_n, MOST_ROWS}, {"startCloses"_n, true}}), type()) {
  // A save may remember a row that is no longer shown: 9 with six rows becomes 6. The upper bound
  // is at least 1 because std::clamp needs it no lower than the lower one, even with no rows.
  index(std::clamp(game.save().get("startMenuIndex"_n).integer(1), 1, std::max(1, items().length())));
}

void StartMenu::closeIn(Game& game) {
  // The test keeps this from popping some other screen that has come to the top.
  if (game.stack().top().get("screenId"_n).is("StartMenu")) game.stack().pop();
}

void StartMenu::rememberCursor() const {
  game().save().set("startMenuIndex"_n, index());
  type().methods().set("lastIndex"_n, index());
}

// Only while it is on top: what a row has done may have replaced the save.
void StartMenu::update(double step) {
  Menu::update(step);
  if (game().stack().top().is(face())) rememberCursor();
}

}  // namespace kirvane
