#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// Sixteen pieces lie around a board, and are carried onto it one by one. A lifts a piece and lays it on a free cell;
// START or B gives up. Options: picture (from 0), onDone(solved).
//
// Its face has `cells`: six rows of six, each with the number of its piece from 1, or 0.
class GlyphidPuzzle : public Page {
 public:
  static constexpr int SIDE = 6, PIECES_ACROSS = 4;
  GlyphidPuzzle(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  Table art() const { return game().data().table("gen2MenuGfx"_n).table("glyphidPuzzle"_n); }
  Table cells() const { return Table(get("cells"_n)); }
  int pieceAt(int cell) const { return cells().get(cell + 1).integer(); }
  bool complete() const;
  void move(int right, int down);
  void liftOrLay();

  void drawSurround(double width, double height, const Fit&) override;
  void drawBoard() const;
  void drawPiece(int piece, Point at) const;
  void drawCursor() const;

  ShadePalette colors_;
  int cursor_ = 0, carried_ = 0, frame_ = 0;
  std::optional<int> solvedAt_;
};

}  // namespace kirvane::gen2
