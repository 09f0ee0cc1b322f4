/*
 * Runs the menu of four and the list of moves, and turns buttons or calls from mods into one
 * pending choice. Buttons only move the cursors and then go through `chooseMenu`, `chooseMove` and
 * `cancelMove`, so both ways meet the same checks. `open` sets the phase that these calls require,
 * and `decide` closes the menu and keeps the choice until `take` collects it. Phase and cursors
 * live on the screen's face, where others can change them, so they are read afresh and brought
 * into range before use.
 */
#include "battle/gen2/screen/BattleMenu.h"

#include "base/Numbers.h"
#include "battle/gen2/screen/BattleState.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "core/Strings.h"
#include "render/font/Font.h"
#include "systems/gen2/BugContest.h"
#include "ui/gen2/Chrome.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

constexpr const char *AT_MENU = "menu", *AT_MOVES = "moves", *AT_EVENTS = "events";

// The list of moves, in columns and rows: four lines with room between them just fill the box. The PP keep off the
// frame unless a long name needs the room.
constexpr int LONGEST_NAME = 12, NAMES_LEFT = 2;
// The four lines start 0.875, 2, 3.125 and 4.25 rows below the top of the box.
constexpr double FIRST_MOVE = Chrome::DIALOGUE.ty + 0.875, MOVE_STEP = 1.125, PP_RIGHT = 18.5, PP_COLUMNS = 5.25;

constexpr ShadePalette PP_LEFT = Chrome::onPaper({255, 255, 255}, {49, 82, 156});
constexpr ShadePalette PP_GONE = Chrome::onPaper({255, 255, 255}, {214, 66, 49});

// Two by two.
constexpr struct {
  // The order is part of the layout: in a row's index from 0 to 3 the low bit is the column and
  // the next bit the line. `menuIndex` is that index plus one.
  std::string_view id;
  const char* label;
} MENU_ROWS[] = {{"fight", Strings::source("FIGHT")},
                 {"party", Strings::source("KRVN")},
                 {"item", Strings::source("PACK")},
                 {"run", Strings::source("RUN")}};

}  // namespace

WordSlot BattleMenu::phase() const {
  return {screen_.face(), "phase"_n};
}
CountSlot BattleMenu::menuIndex() const {
  return {screen_.face(), "menuIndex"_n};
}
CountSlot BattleMenu::moveIndex() const {
  return {screen_.face(), "moveIndex"_n};
}
CountSlot BattleMenu::moveSwapIndex() const {
  return {screen_.face(), "moveSwapIndex"_n};
}

void BattleMenu::open(bool atMoves) {
  phase() = atMoves ? AT_MOVES : AT_MENU;
  menuIndex() = std::clamp(menuIndex().value(), 1, 4);
  // The cursor stays where it was if it still fits. The inner maximum keeps the upper bound from
  // falling below the lower one when there are no moves, which `std::clamp` does not allow.
  moveIndex() = std::clamp(moveIndex().value(), 1, std::max(1, screen_.battle().player().moves().length()));
}

// In this phase `step` and `draw` do nothing and the choosing calls fail. A swap that was only
// half made is forgotten.
void BattleMenu::close() {
  phase() = AT_EVENTS;
  moveSwapIndex().clear();
}

void BattleMenu::decide(const Choice& choice) {
  close();
  choice_ = choice;
}

Result<void> BattleMenu::chooseMenu(const std::string& row) {
  if (!phase().is(AT_MENU)) return Failure{"battle menu is not active"};
  const auto* chosen = rowWithId(MENU_ROWS, row);
  if (!chosen) return Failure{"unknown battle menu choice"};
  // Set here as well as by the buttons, so that the cursor follows a mod's choice.
  menuIndex() = chosen - MENU_ROWS + 1;
  if (row == "fight") fight();
  // Party and pack decide nothing yet; the screen takes over from here.
  if (row == "party") screen_.openParty(false);
  if (row == "item") screen_.openPack();
  if (row == "run") decide({Choice::run});
  return {};
}

// With no move to choose there is no list; the rules see to the struggle.
void BattleMenu::fight() {
  const Monster monster = screen_.battle().player();
  // A forced move comes before the check for usable ones, so a locked monster sees neither the
  // list nor the struggle.
  if (const std::string forced = MoveLocks::forcedMove(monster); !forced.empty()) return decide({Choice::move, forced});
  if (!MoveLocks::hasUsableMoves(monster)) return decide({Choice::move, knownMoves::STRUGGLE});
  open(true);
}

Result<void> BattleMenu::chooseMove(int slot) {
  if (!phase().is(AT_MOVES)) return Failure{"move menu is not active"};
  const Monster monster = screen_.battle().player();
  const MoveEntry move = monster.moves().at(slot);
  if (move.absent()) return Failure{"invalid move slot"};
  // Moved before the checks below, so the cursor rests on a refused move too. An empty slot has
  // already returned and leaves it alone.
  moveIndex() = slot;
  if (MoveLocks::moveDisabled(monster, move.id())) {
    // A refusal is told twice: as a choice whose text the screen can show, and as a Failure for
    // the caller. The menu is closed by then and has to be opened again.
    decide({Choice::refusal, Strings::get("The move is\nDISABLED!")});
    return Failure{"move is disabled"};
  }
  if (move.pp() <= 0) {
    decide({Choice::refusal, Strings::get("There's no PP left\nfor this move!")});
    return Failure{"move has no PP"};
  }
  decide({Choice::move, move.id()});
  return {};
}

Result<void> BattleMenu::cancelMove() {
  if (!phase().is(AT_MOVES)) return Failure{"move menu is not active"};
  // The first cancel only drops the mark of a swap; the next one goes back to the menu of four.
  moveSwapIndex().present() ? moveSwapIndex().clear() : open(false);
  return {};
}

void BattleMenu::step() {
  // The return matters: choosing FIGHT changes the phase, and without it the same press of A would
  // also pick a move.
  if (phase().is(AT_MENU)) return stepMenu();
  if (phase().is(AT_MOVES)) stepMoves();
}

void BattleMenu::stepMenu() {
  // The mask keeps any stored number within the table; 0, for one, becomes cell 3. Each direction
  // then sets or clears one bit, so the cursor stops at the edges: down from FIGHT (0) gives PACK
  // (2), and down again stays there.
  int cell = (menuIndex().value() - 1) & 3;
  if (screen_.pressed(Button::left)) cell &= ~1;
  if (screen_.pressed(Button::right)) cell |= 1;
  if (screen_.pressed(Button::up)) cell &= ~2;
  if (screen_.pressed(Button::down)) cell |= 2;
  menuIndex() = cell + 1;
  if (!screen_.pressed(Button::a)) return;
  screen_.beep();
  std::ignore = chooseMenu(std::string(MENU_ROWS[cell].id));
}

void BattleMenu::stepMoves() {
  const int count = std::max(1, screen_.battle().player().moves().length());
  const int moved = screen_.pressed(Button::down) - screen_.pressed(Button::up);
  // The list wraps round: with four moves, up from slot 1 gives -1, which becomes 3 and so slot 4.
  const int slot = flooredMod(moveIndex().value() - 1 + moved, count) + 1;
  moveIndex() = slot;

  // While a slot is marked, A and SELECT both finish the swap, so A can't choose a move until the
  // mark is gone. B is tested first and removes the mark.
  const auto picked = moveSwapIndex().known();
  if (screen_.pressedAOrB()) screen_.beep();
  if (screen_.pressed(Button::b)) {
    std::ignore = cancelMove();
  } else if (picked && (screen_.pressed(Button::select) || screen_.pressed(Button::a))) {
    moveSwapIndex().clear();
    screen_.swapMoves(*picked, slot);
  } else if (screen_.pressed(Button::select)) {
    moveSwapIndex() = slot;
  } else if (screen_.pressed(Button::a)) {
    // The Failure can be dropped, as a refused move has already left its text as the choice.
    std::ignore = chooseMove(slot);
  }
}

void BattleMenu::draw() const {
  if (phase().is(AT_MENU)) drawMenu();
  if (phase().is(AT_MOVES)) drawMoves();
}

// In the contest the pack's place shows the balls that are left, and needs the room of the question. In the lesson the
// last words stay there.
void BattleMenu::drawMenu() const {
  const bool contest = screen_.setting().contest();
  const int left = contest ? 0 : 7;
  if (!contest && !screen_.setting().tutorial()) {
    Chrome::box(0, 12, left, 6);
    Chrome::printWrapped(Strings::get("What now?"), 1, 14, 5, 2, 2);
  }
  Chrome::box(left, 12, TileBox::COLUMNS - left, 6);
  for (int cell = 0; cell < 4; cell++) {
    // The right column stays at 15 in both layouts; the left one starts at 9, or at 2 in the
    // contest.
    const int tx = cell % 2 == 0 ? left + 2 : 15, ty = 14 + cell / 2 * 2;
    const bool counts = contest && MENU_ROWS[cell].id == "item";
    Chrome::print(counts ? Strings::get("BALL×%2d", BugContest(screen_.battle().save()).ballsLeft())
                         : Strings::get(MENU_ROWS[cell].label),
                  tx, ty);
    if (cell + 1 == menuIndex().value()) Chrome::cursor(tx - 1, ty);
  }
}

void BattleMenu::drawMoves() const {
  const Battle& battle = screen_.battle();
  const Monster monster = battle.player();
  const MoveList moves = monster.moves();
  Chrome::box(Chrome::DIALOGUE);
  const auto nameAt = [&](int slot) {
    const MoveEntry move = moves.at(slot);
    return move.absent() ? "-" : std::string(cutToColumns(screen_.data().moveName(move.id()), LONGEST_NAME));
  };
  // One edge serves all four lines, so it is found before anything is drawn. A name 12 tiles wide
  // needs 2 + 12 + 5.25 = 19.25 and pushes the edge out; up to 11.25 tiles it stays at 18.5.
  double ppRight = PP_RIGHT;
  for (int slot = 1; slot <= MoveList::MAX; slot++)
    ppRight = std::max(ppRight, NAMES_LEFT + Font::width(nameAt(slot)) / TileBox::SIDE + PP_COLUMNS);
  for (int slot = 1; slot <= MoveList::MAX; slot++) {
    const MoveEntry move = moves.at(slot);
    const double row = FIRST_MOVE + (slot - 1) * MOVE_STEP;
    // On the marked slot itself the full cursor hides the hollow one.
    if (slot == moveIndex().value())
      Chrome::cursor(1, row);
    else if (slot == moveSwapIndex().value())
      Chrome::hollowCursor(1, row);
    Chrome::print(nameAt(slot), NAMES_LEFT, row);
    if (move.absent()) continue;
    const bool usable = move.pp() > 0 && !MoveLocks::moveDisabled(monster, move.id());
    Chrome::printRight(formatText("%d/%2d", move.pp(), move.maxPp()), ppRight, row, usable ? PP_LEFT : PP_GONE);
  }

  const std::string id = moves.idAt(moveIndex().value()), type = battle.moveDef(id).type();
  // A type that has no name in the chart is shown by its id.
  const std::string name = battle.typeChart().table("types"_n).table(Value(type)).get("name"_n).text(type);
  Chrome::box(0, 9, 10, 3);
  // Eight columns are what the frame leaves of a box ten wide.
  Chrome::print(cutToColumns(MoveLocks::moveDisabled(monster, id) ? Strings::get("DISABLED") : name, 8), 1, 10);
}

}  // namespace kirvane::gen2
