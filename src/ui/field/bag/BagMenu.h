#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

class Dialogue;

// The list of what the player carries, with USE, TOSS and reordering by SELECT. Options:
//
//   battle      the face of a RunningBattle; then A uses an item at once, and none is tossed
//   onCancel()  after B or CANCEL
//   onClose()   after a use that ends on the map, for the START menu beneath to close too
//
// The game's face remembers the cursor in `bagListScrollOffset` and `bagSavedMenuItem`.
class BagMenu : public ListMenu {
 public:
  static constexpr const char* BUSY = "The bag is busy.\fPlease try again.";  // when the server can't be asked now
  // Lists the moves with their PP. `onChoose(row, list)` gets the place of one as the row's value, and closes the list.
  static void askForMove(Game& game, const Monster& monster, const Function& onChoose);

  explicit BagMenu(Game& game, const Table& options = {});
  void update(double step) override;
  void refreshInventory();  // after a change from outside; the cursor stays on its item

  // For the use of an item.
  void rebuildRows();
  void forgetCursor();
  void closeToMap();
  bool isDone = false;  // in a battle, where the turn ends with the first use

 private:
  static const ObjectClass& type();
  void restoreCursor();
  void select(const ListMenuItem& row);
  void completeSwap();
  void choose(const ListMenuItem& row);
  void toss(Dialogue& then, const std::string& item);
  void use(const std::string& item);
  void pickTarget(const std::string& item, const bool& wanted);
  void picked(const std::string& item, const Monster& member, const Table& picker);
};

}  // namespace kirvane
