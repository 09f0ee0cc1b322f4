/*
 * Asks whether an old move should make way, then lets the player pick it from a list. `selecting`
 * is true only while that list takes input; the questions are text boxes above this widget, and
 * their answers move it on. Refusing leads to a second question, and refusing that one leads back
 * to the first, so it ends only with a move chosen or the new one given up. `onDone` gets whether
 * it was learned, and under `requestOnly` also the slot's number.
 */
#include "ui/field/growth/MoveLearnMenu.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Kirvane.h"
#include "kirvane/rules/MoveDef.h"
#include "render/font/Font.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

// A list in the dataset replaces the five names here entirely, so it has to hold every move that
// may not be forgotten.
bool isFieldMove(const Table& data, const std::string& move) {
  const Table listed = Data(data).constants().table("hmMoves"_n);
  return isListed(listed.absent() ? Table::list({"CUT", "FLY", "SURF", "STRENGTH", "FLASH"}) : listed, move);
}

}  // namespace

const ObjectClass& MoveLearnMenu::type() {
  static thread_local const ObjectClass shown({{"monName"_n, method(&MoveLearnMenu::monName)},
                                               {"confirmAbandon"_n, method(&MoveLearnMenu::confirmAbandon)},
                                               {"finish"_n, method(&MoveLearnMenu::finish)},
                                               {"onVRPointer"_n, method(&MoveLearnMenu::onVRPointer)}},
                                              &Screen::type());
  return shown;
}

MoveLearnMenu::MoveLearnMenu(Game& game, const Monster& monster, const std::string& newMoveId, const Value& onDone,
                             const Value& options)
    : Widget(game, type()) {
  // `options` may be the sound's name itself or a table with `learnedSound`; with neither, the
  // sound is Get_Item1. `index` counts from 1, as the slots do.
  with(face(), {{"mon"_n, monster},
                {"newMoveId"_n, newMoveId},
                {"onDone"_n, onDone},
                {"learnedSound"_n, options.text(Table(options).get("learnedSound"_n).text("Get_Item1"))},
                {"requestOnly"_n, Table(options).get("requestOnly"_n).truthy()},
                {"index"_n, 1},
                {"selecting"_n, false}});
}

// A mod's name goes before the monster's own in the questions and the closing texts.
std::string MoveLearnMenu::monName() const {
  if (const auto name = byMod<std::string>("monName"_n)) return *name;
  return monster().displayName(game().data());
}

std::string MoveLearnMenu::moveName(const Value& id) const {
  return MoveDef::nameIn(game().data(), id.text());
}

void MoveLearnMenu::enter(const Values&) {
  prompt();
}

void MoveLearnMenu::prompt() {
  set("selecting"_n, false);
  const std::string name = monName(), move = moveName(get("newMoveId"_n));
  TextBox::ask(game(),
               romText(game().data(), "_NoRoomForMoveText",
                       "%s is\ntrying to learn\v%s!\fBut, %s\ncan't learn more\vthan 4 moves!\f"
                       "Delete an older\nmove to make room\vfor %s?",
                       {name, move, name, move}),
               boundTo(*this, &MoveLearnMenu::answerPrompt));
}

void MoveLearnMenu::answerPrompt(bool yes) {
  // No doesn't leave yet, but asks first whether to abandon the move.
  yes ? set("selecting"_n, true) : confirmAbandon();
}

void MoveLearnMenu::confirmAbandon() {
  // A mod that handles this takes over the whole step, and then has to bring the menu to its end
  // or back to the list itself.
  if (byMod("confirmAbandon"_n)) return;
  set("selecting"_n, false);
  TextBox::ask(game(),
               romText(game().data(), "_GiveUpMoveText", "Abandon learning\n%s?", {moveName(get("newMoveId"_n))}),
               boundTo(*this, &MoveLearnMenu::answerAbandon));
}

void MoveLearnMenu::answerAbandon(bool yes) {
  yes ? finish(false) : prompt();
}

void MoveLearnMenu::update(double) {
  // While a question is open the buttons belong to its box, and the list mustn't move or choose
  // beneath it.
  if (!is("selecting"_n)) return;
  const int rows = monster().moves().length(), row = rowNumber(index(), 1);
  if (pressed(Button::up))
    set("index"_n, wrapped(row - 1, rows));
  else if (pressed(Button::down))
    set("index"_n, wrapped(row + 1, rows));
  else if (pressed(Button::b))
    confirmAbandon();
  else if (pressed(Button::a))
    choose();
}

void MoveLearnMenu::choose() {
  const Table data = game().data();
  const MoveSlot old = monster().moves().at(index());
  // An index without a slot chooses nothing, and the list stays open.
  if (old.absent()) return;
  if (isFieldMove(data, old.id())) {
    // `selecting` stays true, so the player is back at the list once this text is closed.
    TextBox::show(game(), romText(data, "_MoveStaysText", "HM techniques\ncan't be deleted!"));
  } else if (is("requestOnly"_n)) {
    set("selecting"_n, false);
    // The monster is left as it is: the caller gets the slot's number and makes the change itself.
    // No closing text is shown either.
    leave();
    call(get("onDone"_n), {true, index()});
  } else {
    // The new move takes the old one's place, so the others keep their order. The old name is kept
    // in `forgot` for the text in `finish`.
    monster().moves().set(index(), Kirvane::freshSlot(data, get("newMoveId"_n).text()));
    set("forgot"_n, moveName(old.id()));
    finish(true);
  }
}

void MoveLearnMenu::finish(bool learned) {
  if (byMod("finish"_n, learned)) return;
  set("selecting"_n, false);
  // Leaves before the closing text opens, so that the list isn't behind it and `onDone` finds this
  // menu gone.
  leave();
  const Table data = game().data();
  const std::string name = monName(), move = moveName(get("newMoveId"_n));
  // Called when the text is closed. It reads `onDone` from the menu's record, which it is given as
  // its first argument.
  const Function tell =
      boundTo(face(), [learned](const Values& given) { return call(Table(given[0]).get("onDone"_n), {learned}); });
  if (!learned) {
    TextBox::show(game(), romText(data, "_MoveGivenUpText", "%s\ndid not learn\v%s!", {name, move}), tell);
    return;
  }
  // The built-in wording begins with a page break but a dataset's may not, so one is put in below
  // when it is missing. Without it the text would run on directly after "Poof!".
  const std::string forgot = romText(data, "_MoveForgottenText", "\f%s forgot\n%s!\fAnd...", {name, get("forgot"_n)});
  TextBox::show(game(),
                romText(data, "_CountToThreeText", "1, 2 and...") + romText(data, "_MoveVanishesText", " Poof!") +
                    (forgot.starts_with('\f') ? "" : "\f") + forgot + "\f" +
                    romText(data, "_MoveLearnedText", "%s learned\n%s!", {name, move}),
                tell, TextBox::soundOpts(game(), get("learnedSound"_n)));
}

// Draws nothing during the questions, whose boxes are on the screen by themselves.
void MoveLearnMenu::draw() {
  if (!is("selecting"_n)) return;
  constexpr TileBox LIST{4, 7, 16, 6}, QUESTION{0, 12, 20, 6};
  LIST.draw();
  int row = 0;
  // `row` is raised before it is used, so the first move is on row 1, level with the cursor for an
  // `index` of 1.
  for (const MoveSlot& slot : monster().moves()) Font::draw(moveName(slot.id()), LIST.x(2), LIST.y(++row));
  Font::drawCode(Theme::cursor, LIST.x(1), LIST.y(rowNumber(index(), 1)));
  QUESTION.draw();
  Font::draw(Strings::get("Which move should"), QUESTION.x(1), QUESTION.y(2));
  Font::draw(Strings::get("be forgotten?"), QUESTION.x(1), QUESTION.y(4));
  Graphics::setColor(WHITE);
}

bool MoveLearnMenu::onVRPointer(double, double y) {
  constexpr int FIRST_MOVE_TOP = 64;
  // Not taken while a question is open, when there is no list to point at.
  if (!is("selecting"_n)) return false;
  const int row = rowUnderPointer(y, FIRST_MOVE_TOP, TileBox::SIDE);
  // Pointing above or below the moves keeps the choice as it was, yet still counts as handled. The
  // pointer only moves the cursor; choosing is left to A.
  if (row >= 1 && row <= monster().moves().length()) set("index"_n, row);
  return true;
}

}  // namespace kirvane
