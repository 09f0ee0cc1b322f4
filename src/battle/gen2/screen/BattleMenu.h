#pragma once
#include <optional>
#include <string>

#include "base/Result.h"
#include "battle/gen2/records/Slots.h"

namespace kirvane::gen2 {

class BattleState;

// The menu of four and the list of moves, which buttons and mods work alike. Where they stand is on the screen's face:
// `phase`, `menuIndex`, `moveIndex` and `moveSwapIndex`.
class BattleMenu {
 public:
  struct Choice {
    enum Kind { move, party, replace, pack, run, refusal } kind;
    std::string text{};  // the move's id, or why it can't be used
  };
  explicit BattleMenu(BattleState& screen) : screen_(screen) {}

  void open(bool atMoves);
  void close();
  void step();  // takes the buttons
  void draw() const;
  bool decided() const { return choice_.has_value(); }
  void decide(const Choice& choice);
  std::optional<Choice> take() { return std::exchange(choice_, std::nullopt); }
  void resetMoveCursor() { moveIndex() = 1; }

  Result<void> chooseMenu(const std::string& row);  // "fight", "party", "item" or "run"
  Result<void> chooseMove(int slot);
  Result<void> cancelMove();

 private:
  WordSlot phase() const;
  CountSlot menuIndex() const;
  CountSlot moveIndex() const;
  CountSlot moveSwapIndex() const;
  void fight();
  void stepMenu();
  void stepMoves();
  void drawMenu() const;
  void drawMoves() const;

  BattleState& screen_;
  std::optional<Choice> choice_;
};

}  // namespace kirvane::gen2
