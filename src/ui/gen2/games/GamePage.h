#pragma once
#include "ui/gen2/show/Show.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// What the games of the game corner share. They play for the coins of `save`, and call `onDone` when the player leaves.
class GamePage : public Show {
 protected:
  GamePage(Game& game, const Table& options, const Name& art, const ShadePalette& colors);
  Table art() const { return art_; }
  int coins() const;
  bool stake(int coins);   // false, and said, when the case has too few
  void payOut(int coins);  // one by one; `owed` counts them down
  int owed() const { return owed_; }
  void drawBoard(const TileBox& area) const;  // the tile map of the first sheet, in the colours that are bound

  const ShadePalette colors_;
  std::string status_;  // for the dialogue box, while no other is open

 private:
  void drawSurround(double width, double height, const Fit&) override;

  Table art_;
  std::string board_;
  int owed_ = 0;
};

}  // namespace kirvane::gen2
