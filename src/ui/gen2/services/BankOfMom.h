#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// Six digits for an amount to leave with the mother or to take. Options: kind ("deposit" or "withdraw"), savings,
// wallet, and onDone(amount), with 0 after B.
class BankOfMom : public Panel {
 public:
  BankOfMom(Game& game, const Table& options) : Panel(game, options) {}
  void update(double) override;
  void draw() override;

 private:
  static constexpr int DIGITS = 6;
  std::array<int, DIGITS> digits_{};
  int place_ = DIGITS - 1, clock_ = 0;
};

}  // namespace kirvane::gen2
