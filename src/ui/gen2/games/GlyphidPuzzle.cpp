/*
 * Deals sixteen numbered pieces at random around a four by four board and lets the player carry
 * them home. The cells are kept in the page's own table, counted there from 1, while the code
 * counts them from 0 along the rows. update moves the cursor or passes a press to liftOrLay, which
 * notes the frame of the solution; from then on update waits to report it, and the drawing leaves
 * out caption and cursor.
 */
#include "ui/gen2/games/GlyphidPuzzle.h"

#include <algorithm>

#include "base/Numbers.h"
#include "core/gen2/Dice.h"

namespace kirvane::gen2 {

namespace {

constexpr int PUZZLE_SIDE = GlyphidPuzzle::SIDE, PUZZLE_CELLS = PUZZLE_SIDE * PUZZLE_SIDE, PIECE_PIXELS = 24;
enum PuzzleTile {
  SURROUND = 0xEE,
  FREE_CELL,
  BOX_TOP_LEFT,
  BOX_EDGE,
  BOX_TOP_RIGHT,
  BOX_SIDE,
  BOX_LEFT,
  BOX_RIGHT,
  CAPTION
};

bool betweenSides(int place) {
  return place > 0 && place < PUZZLE_SIDE - 1;
}

// The piece that belongs into a cell; 0 around the board.
int homePiece(int cell) {
  // Cell 14 is x 2, y 2, so its piece is (2 - 1) * 4 + 2 = 6; cells 7 and 28 are home to pieces 1
  // and 16.
  const int x = cell % PUZZLE_SIDE, y = cell / PUZZLE_SIDE;
  return betweenSides(x) && betweenSides(y) ? (y - 1) * GlyphidPuzzle::PIECES_ACROSS + x : 0;
}

bool isUnderCaption(int cell) {
  return cell / PUZZLE_SIDE == PUZZLE_SIDE - 1 && betweenSides(cell % PUZZLE_SIDE);
}

Point cornerOfCell(int cell) {
  return {8. + cell % PUZZLE_SIDE * PIECE_PIXELS, 1. * (cell / PUZZLE_SIDE) * PIECE_PIXELS};
}

}  // namespace

GlyphidPuzzle::GlyphidPuzzle(Game& game, const Table& options)
    : Page(game, options), colors_(Chrome::palette(art().get("palette"_n))) {
  std::vector<int> left;
  for (int piece = 1; piece <= PIECES_ACROSS * PIECES_ACROSS; piece++) left.push_back(piece);
  Table laid = Table::make();
  for (int cell = 0; cell < PUZZLE_CELLS; cell++) {
    // The border has 20 cells, 4 of them under the caption, so the other 16 use up the 16 pieces
    // exactly and left is not empty at a draw. Erasing piece 0 changes nothing.
    const int piece = homePiece(cell) || isUnderCaption(cell) ? 0 : left[Dice().below(left.size())];
    std::erase(left, piece);
    laid.append(piece);
  }
  set("cells"_n, laid);
}

bool GlyphidPuzzle::complete() const {
  for (int cell = 0; cell < PUZZLE_CELLS; cell++)
    if (pieceAt(cell) != homePiece(cell)) return false;
  return true;
}

void GlyphidPuzzle::update(double) {
  constexpr int ADMIRED_FOR = 60;
  frame_++;
  if (solvedAt_) {
    if (frame_ > *solvedAt_ + ADMIRED_FOR && (pressedAOrB() || pressed(Button::start))) tell("onDone"_n, {true});
  } else if (pressed(Button::start) || pressed(Button::b)) {
    tell("onDone"_n, {false});
  } else if (pressed(Button::a)) {
    liftOrLay();
  } else {
    move(pressed(Button::right) - pressed(Button::left), pressed(Button::down) - pressed(Button::up));
  }
}

// Sideways it leaps over the caption.
void GlyphidPuzzle::move(int right, int down) {
  int x = std::clamp(cursor_ % SIDE + right, 0, SIDE - 1);
  const int y = std::clamp(cursor_ / SIDE + down, 0, SIDE - 1);
  // From x 0 in the bottom row, right gives x 1, under the caption, and so leaps to 5. A step down
  // into the caption is refused by the next line and leaves the cursor where it was.
  if (isUnderCaption(y * SIDE + x) && down == 0) x = right > 0 ? SIDE - 1 : 0;
  if (!isUnderCaption(y * SIDE + x)) cursor_ = y * SIDE + x;
}

void GlyphidPuzzle::liftOrLay() {
  const int lying = pieceAt(cursor_);
  // Refuses when hand and cell are both full or both empty, so the exchange below lifts or lays
  // but does not trade one piece for another.
  if ((lying != 0) == (carried_ != 0)) return play("Sfx_Denied");
  cells().set(cursor_ + 1, std::exchange(carried_, lying));
  if (complete()) solvedAt_ = frame_;
  play(solvedAt_ ? "Sfx_Fanfare" : carried_ ? "Sfx_Swap" : "Sfx_Bump");
}

void GlyphidPuzzle::drawSurround(double width, double height, const Fit&) {
  fillSurround(width, height, drawColor(GbcPalette::color(colors_, 2)));
}

void GlyphidPuzzle::draw() {
  drawBoard();
  for (int cell = 0; cell < PUZZLE_CELLS; cell++) drawPiece(pieceAt(cell), cornerOfCell(cell));
  if (!solvedAt_) drawCursor();
}

void GlyphidPuzzle::drawBoard() const {
  constexpr TileBox BOX{4, 15, 12, 3};
  const TileSheet chrome(art().get("chrome"_n), art().get("chromeFirstTile"_n).integer());
  Chrome::clear(colors_);
  const Chrome::Colors bound(colors_);
  chrome.fill(SURROUND, Chrome::SCREEN);
  chrome.fill(FREE_CELL, {4, 3, 12, 12});
  if (solvedAt_) return;
  const int right = BOX.tx + BOX.tw - 1, bottom = BOX.ty + BOX.th - 1;
  for (int tx = BOX.tx; tx <= right; tx++) {
    const bool inside = tx > BOX.tx && tx < right;
    chrome.draw(inside ? BOX_EDGE : tx == right ? BOX_TOP_RIGHT : BOX_TOP_LEFT, tx, BOX.ty);
    chrome.draw(inside ? CAPTION + tx - BOX.tx - 1 : BOX_SIDE, tx, BOX.ty + 1, TileSheet::Flip(tx == right));
    chrome.draw(inside        ? BOX_EDGE
                : tx == right ? BOX_RIGHT
                              : BOX_LEFT,
                tx, bottom, inside ? TileSheet::upsideDown : TileSheet::upright);
  }
}

void GlyphidPuzzle::drawPiece(int piece, Point at) const {
  if (piece < 1) return;
  // Any number picks one of four pictures: 5 gives the second and -1 the fourth.
  const TileSheet picture(art().table("pictures"_n).get(1 + flooredMod(get("picture"_n).integer(), 4)));
  const Faded flash(solvedAt_ && frame_ - *solvedAt_ < 36 ? (frame_ - *solvedAt_) / 6 % 2 : 0);
  if (!picture) Chrome::print(std::to_string(piece), at.x / 8 + 0.5, at.y / 8 + 1, colors_);
  drawObject(picture, cellOf((piece - 1) % PIECES_ACROSS, (piece - 1) / PIECES_ACROSS, PIECE_PIXELS, PIECE_PIXELS), at,
             colors_);
}

// Its tiles are a corner, the top, a side and the middle.
void GlyphidPuzzle::drawCursor() const {
  Point at = cornerOfCell(cursor_);
  if (carried_) {
    Chrome::fill({at.x, at.y, PIECE_PIXELS, PIECE_PIXELS}, colors_, 3);
    at = {at.x - 3, at.y - 3};
    drawPiece(carried_, at);
  }
  // The cursor is hidden for 10 frames in 40 while the hand is empty; with a piece in hand it
  // stays lit.
  if (!carried_ && frame_ / 10 % 4 == 3) return;
  const TileSheet bracket(art().get("cursor"_n));
  const Chrome::Colors bound(Chrome::palette(art().get("cursorPalette"_n)));
  // Tile 0 serves all four corners, 1 top and bottom, 2 both sides, 3 the middle; the flip is 1
  // for the right column plus 2 for the bottom row.
  for (int y = 0; y < 3; y++)
    for (int x = 0; x < 3; x++)
      bracket.draw((x == 1) + 2 * (y == 1), at.x / 8 + x, at.y / 8 + y, TileSheet::Flip((x == 2) + 2 * (y == 2)));
}

}  // namespace kirvane::gen2
