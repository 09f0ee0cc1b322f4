#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/TileSheet.h"

namespace kirvane::gen2 {

// Three pages on a monster: how it is, its moves, and its trainer and stats. An egg has one. Options: `mon`, or a list
// as `party` and an `index` in it, through which UP and DOWN leaf; onClose(index).
class SummaryMenu : public Page {
 public:
  SummaryMenu(Game& game, const Table& options);
  void enter(const Values&) override { present(); }
  void update(double) override;
  void draw() override;

 private:
  enum Sheet { CONDITION = 1, MOVES, STATS, SHEETS = STATS };

  ListOf<Monster> list() const { return ListOf<Monster>(get("party"_n)); }
  int index() const { return get("index"_n).integer(1); }
  Monster monster() const { return list().at(index()); }
  void present();

  TileSheet tiles() const;
  static ShadePalette colorsOf(int sheet);
  void drawHeading() const;
  void drawCondition() const;
  void drawExperience() const;
  void drawMoves() const;
  void drawStats() const;
  void drawEgg() const;

  int sheet_ = CONDITION;
  MonPicture picture_;
};

}  // namespace kirvane::gen2
