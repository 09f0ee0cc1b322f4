/*
 * Draws the lower part of the battle screen from the moment it was given. `drawTextArea` lays down
 * the dialogue window first and then, if no message shows, puts the open move list over it, so a
 * message takes precedence over the lists. The message, the command words and the list of moves
 * can also be drawn singly by another layout, which passes its own columns or arrow position.
 * Cursor positions and move slots count from 1 throughout, rows on the screen from 0.
 */
#include "battle/picture/TextArea.h"

#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/TypeChart.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/Theme.h"

namespace kirvane {
namespace {

constexpr double GLYPH = 8;

void drawCursorAt(Point at) {
  Font::drawCode(Theme::cursor, at.x, at.y);
}

void drawAfterCursor(std::string_view label, Point cursor) {
  Font::draw(label, cursor.x + GLYPH, cursor.y);
}

// The tile is whitened first, since the new glyph would otherwise be drawn over the lines of the
// old one.
void replaceGlyph(int code, Point at) {
  Graphics::fill({at.x, at.y, GLYPH, GLYPH}, WHITE);
  Font::drawCode(code, at.x, at.y);
}

}  // namespace

void TextArea::drawTextArea() const {
  if (!now_.bottomVisible) return;
  const Graphics::Scope scope;
  drawDialogue();
  if (now_.messageShows()) return;
  Graphics::setColor(BLACK);
  if (now_.phase == BattlePhase::MOVE_SELECT) drawMoveMenu();
  if (now_.phase == BattlePhase::MIMIC_SELECT) drawCopyMenu();
}

void TextArea::drawDialogue() const {
  constexpr TileBox WINDOW{0, 12, 20, 6};
  const BoxPen pen(now_.battle.game().save());
  pen.box(WINDOW);
  if (now_.messageShows()) return drawMessage(144);
  if (now_.phase == BattlePhase::ONLINE_MENU) return now_.battle.drawOnlineMenu(WINDOW);
  if (now_.phase != BattlePhase::MENU) return;
  // The Safari commands use the full window, so the return comes before the smaller command box is
  // drawn.
  if (now_.battle.variant().isSafari()) return drawSafariCommands({8, 104});
  pen.box({8, 12, 12, 6});
  drawCommands({72, 120}, "battle");
}

void TextArea::drawMessage(double arrowX) const {
  constexpr int SCROLL_STEP = 2, ARROW_PERIOD = 60;
  constexpr double ARROW_Y = 132;
  TextWindow window = now_.battle.textWindow();
  // The step is taken before the lines are drawn: 8 pixels left become 6, 4, 2 and then none.
  // Drawing a message twice in a frame would make it slide twice as fast.
  if (const int left = window.scrollPx(); left > 0)
    window.scrollPx(left > SCROLL_STEP ? std::optional(left - SCROLL_STEP) : std::nullopt);
  for (int row = 1; row <= TextWindow::ROWS; row++) {
    const double y = (row == 1 ? UPPER_LINE : LOWER_LINE) + window.scrollPx();
    double x = 0;
    // `x` grows before each glyph is placed, so the first one stands at 8, inside the border.
    for (const Value code : window.shown().at(row)) Font::drawCode(code.integer(Font::BLANK), x += GLYPH, y);
  }
  // The arrow shows in the first 30 of every 60 frames.
  if ((window.msgWaiting() || window.msgPrompt()) && now_.frame % ARROW_PERIOD < ARROW_PERIOD / 2)
    Font::drawCode(Theme::moreArrow, arrowX, ARROW_Y);
}

Point TextArea::gridPlace(int position, Columns columns) {
  // Odd positions go left and even ones right. With columns 72 and 120, position 3 is at 72, 128.
  return {position % 2 ? columns.left : columns.right, position <= 2 ? UPPER_LINE : LOWER_LINE};
}

void TextArea::drawCommands(Columns columns, std::string_view context) const {
  constexpr int FIGHT = 1, PARTY = 2, ITEM = 3, RUN = 4, PARTY_LABEL = 0xE1, DEMO_MOVES_ON_AFTER = 80;
  const auto drawWord = [&](const char* word, int position) {
    drawAfterCursor(context.empty() ? Strings::get(word) : Strings::in(context, word), gridPlace(position, columns));
  };
  drawWord(Strings::source("FIGHT"), FIGHT);
  drawWord(Strings::source("ITEM"), ITEM);
  drawWord(Strings::source("RUN"), RUN);
  const Point party = gridPlace(PARTY, columns);
  // This label is two glyphs with consecutive codes, not a word, so it does not go through the
  // translations.
  Font::drawCode(PARTY_LABEL, party.x + GLYPH, party.y);
  Font::drawCode(PARTY_LABEL + 1, party.x + 2 * GLYPH, party.y);

  const Variant variant = now_.battle.variant();
  // In a demo the cursor follows the timer, not the stored menu index: on FIGHT up to 80, on ITEM
  // from then on.
  const int ofDemo = variant.demoTimer() <= DEMO_MOVES_ON_AFTER ? FIGHT : ITEM;
  drawCursorAt(gridPlace(variant.demo() ? ofDemo : now_.battle.cursors().menuIndex(), columns));
}

void TextArea::drawSafariCommands(Columns columns) const {
  constexpr double COUNT_X = 56;
  drawAfterCursor(Strings::get("BALLx"), gridPlace(1, columns));
  // The count starts where the five letters of the untranslated label end when the left column is
  // 8: 8 + 8 + 5 * 8 = 56.
  Font::draw(formatText("%2d", now_.battle.variant().safari().balls()), COUNT_X, UPPER_LINE);
  drawAfterCursor(Strings::get("BAIT"), gridPlace(2, columns));
  drawAfterCursor(Strings::get("THROW ROCK"), gridPlace(3, columns));
  drawAfterCursor(Strings::in("battle", "RUN"), gridPlace(4, columns));
  drawCursorAt(gridPlace(now_.battle.cursors().menuIndex(), columns));
}

std::vector<MoveSlot> TextArea::listedMoves() const {
  const Table list = now_.phase == BattlePhase::MIMIC_SELECT ? Table(now_.battle.cursors().mimicMoves())
                                                             : Table(now_.battle.player().curMoves());
  std::vector<MoveSlot> moves;
  // The list ends at the first gap, so a move behind an empty slot is not offered.
  for (int slot = 1; slot <= Monster::MOST_MOVES && !list.table(slot).absent(); slot++)
    moves.emplace_back(list.get(slot));
  return moves;
}

void TextArea::drawMoveNames(Point cursorOfFirst, int cursor) const {
  const std::vector<MoveSlot> moves = listedMoves();
  // Rows without a move still get a dash, so the classic list keeps its height.
  for (int row = 0; row < Monster::MOST_MOVES; row++)
    drawAfterCursor(row < std::ssize(moves) ? MoveDef::nameIn(now_.data, moves[row].id()) : "-",
                    {cursorOfFirst.x, cursorOfFirst.y + GLYPH * row});
  // The cursor counts from 1: at 3 with the first row at 104 it stands at 104 + 8 * 2 = 120.
  drawCursorAt({cursorOfFirst.x, cursorOfFirst.y + GLYPH * (cursor - 1.0)});
}

void TextArea::drawMoveMenu() const {
  constexpr Point FIRST_ROW{40, 104};
  Font::drawBox(0, 8, 11, 5);
  Font::drawBox(4, 12, 16, 6);
  // The upper box's lower edge runs into the list's upper one.
  replaceGlyph(Font::BORDER.horizontal, {32, 96});
  // Tile 10 of row 12 is the upper box's last corner, 80, 96 in pixels; the list's box was drawn
  // over it.
  replaceGlyph(Font::BORDER.bottomRight, {80, 96});

  const Cursors cursors = now_.battle.cursors();
  const int cursor = cursors.moveIndex();
  drawMoveNames(FIRST_ROW, cursor);
  // The hollow cursor is left out where the solid one already stands.
  if (const auto marked = cursors.moveSwapIndex(); marked && marked != cursor)
    Font::drawCode(Theme::cursorHollow, FIRST_ROW.x, FIRST_ROW.y + GLYPH * (*marked - 1.0));

  const Battler player = now_.battle.player();
  // A disabled move shows this notice in place of its type and PP.
  if (player.disabledSlot() == cursor) return void(Font::draw(Strings::get("disabled!"), 8, 80));
  const MoveSlot slot = player.curMoves().at(cursor);
  const MoveDef move = MoveDef::in(now_.data, slot.id());
  if (move.absent()) return;
  Font::draw(Strings::get("TYPE/"), 8, 72);
  Font::draw(TypeChart::displayName(move.type()), 16, 80);
  Font::draw(formatText("%2d/%2d", slot.pp(), slot.fullPp(move.pp())), 40, 88);
}

void TextArea::drawCopyMenu() const {
  Font::drawBox(0, 7, 16, 6);
  drawMoveNames({8, 64}, now_.battle.cursors().mimicIndex());
  Font::draw(Strings::get("WHICH TECHNIQUE?"), GLYPH, UPPER_LINE);
}

}  // namespace kirvane
