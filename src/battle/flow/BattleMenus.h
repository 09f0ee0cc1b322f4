#pragma once
#include "base/Result.h"
#include "battle/records/TurnAction.h"
#include "input/Button.h"
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// The player's decision. Buttons and mods' intents come to the same operations, which refuse with a reason.
class BattleMenus {
 public:
  static constexpr const char *NO_COMMAND_MENU = "battle menu is not active",
                              *UNKNOWN_COMMAND = "unknown battle menu choice",
                              *NO_MOVE_MENU = "move menu is not active", *NO_SUCH_MOVE = "invalid move slot",
                              *NO_SAFARI_MENU = "safari menu is not active";

  explicit BattleMenus(BattleState& battle) : battle_(battle) {}

  // One frame of each.
  void stepCommands();
  void stepSafari();
  void stepMoves();
  void stepCopyList();

  Result<void> chooseMenu(const std::string& choice);  // "fight", "party", "item" or "run"
  static bool isCommand(const std::string& choice);
  Result<void> chooseMove(int slot);
  Result<void> cancelMove();
  Result<void> chooseSafari(const std::string& action);  // "ball", "bait", "rock" or "run"
  void swapMoves(int one, int other);

  // A headset's pointer only moves the cursors.
  bool vrPointerEnabled() const;
  bool onVRPointer(double x, double y);

  // What a battler must do, or an absent action. The first skips the command menu, the second only the list of moves.
  static TurnAction menuLockedAction(const Battler& battler);
  TurnAction fightLockedAction(const Battler& battler) const;
  TurnAction lockedAction(const Battler& battler) const;
  bool playerHasPP() const;
  void clearTurnFlinches();

 private:
  bool modTakesStart() const;
  int moveInGrid();
  std::optional<int> moveInList(int index, int count) const;
  bool clicked(Button button) const;
  void fight();
  bool swapsMarked();

  BattleState& battle_;
};

}  // namespace kirvane
