#pragma once
#include "battle/picture/BattleMoment.h"

namespace kirvane {

// The bottom of the screen: the message, the commands and the lists of moves. The classic layer, and the pieces that
// the wide layout arranges in its own way.
class TextArea {
 public:
  // Where the cursor stands before the commands of each column.
  struct Columns {
    double left, right;
  };
  static constexpr double UPPER_LINE = 112, LOWER_LINE = 128;

  explicit TextArea(const BattleMoment& now) : now_(now) {}
  void drawTextArea() const;

  // The one thing that moves by being drawn: a line that was pushed up slides into its place.
  void drawMessage(double arrowX) const;
  // Translations of the words are looked for under `context` first.
  void drawCommands(Columns columns, std::string_view context = "") const;
  void drawSafariCommands(Columns columns) const;
  static Point gridPlace(int position, Columns columns);  // among two rows of two, counted from 1

  // What the list that is open offers, up to its first empty slot.
  std::vector<MoveSlot> listedMoves() const;

 private:
  void drawDialogue() const;
  void drawMoveMenu() const;
  void drawCopyMenu() const;
  void drawMoveNames(Point cursorOfFirst, int cursor) const;

  const BattleMoment& now_;
};

}  // namespace kirvane
