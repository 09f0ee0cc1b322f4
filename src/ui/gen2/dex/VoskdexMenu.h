#pragma once
#include "ui/gen2/dex/DexPage.h"
#include "ui/gen2/talk/Repeat.h"

namespace kirvane::gen2 {

// The catalogue's list, from which its other pages open: A an entry, SELECT the orders and the letters, START the
// search. With `entry` it is only that species' entry, as after a catch. Options: save, entry, onClose.
class VoskdexMenu : public DexPage {
 public:
  static Table build(Game& game, const Values& arguments);

  VoskdexMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  void list(std::vector<std::string> species, bool found);
  void listAll();
  void moveTo(int row);
  void converse(void (VoskdexMenu::*body)(Dialogue&));
  void showEntry(Dialogue& then);
  void offerOrders(Dialogue& then);
  void search(Dialogue& then);
  void drawSummary() const;
  void drawRows() const;

  std::vector<std::string> rows_;
  bool found_ = false;  // the rows are those of a search
  int row_ = 1, scroll_ = 0;
  Repeat repeat_;
  MonPicture picture_;
};

}  // namespace kirvane::gen2
