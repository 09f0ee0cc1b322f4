#pragma once
#include "ui/gen2/games/CardTable.h"
#include "ui/gen2/games/GamePage.h"

namespace kirvane::gen2 {

// The card game of CardTable, a round for three coins.
class CardFlip : public GamePage {
 public:
  CardFlip(Game& game, const Table& options);
  void draw() override;

 private:
  enum class Stage { empty, picking, betting, turning, turned };
  void perform() override;
  void playRound();
  void steer(Stage stage, const std::function<void(int right, int down)>& move);  // until A

  void drawTable() const;
  void drawCards() const;
  void drawCursor(const Rect& around) const;

  CardTable table_;
  CardTable::Bet bet_;
  CardTable::Card card_;
  Stage stage_ = Stage::empty;
  int picked_ = 0;
};

}  // namespace kirvane::gen2
