#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/pack/ItemList.h"

namespace kirvane::gen2 {

// The four pockets. SELECT moves an item within its pocket. Options: save, onChoose(item), onClose, and one of
//
//   (neither)   use, give, toss and register; what acts on the map goes to the world, and the rest to onChoose
//   battle      whatever has a use there goes to onChoose, and nothing is spent
//   pickOnly    any item goes to onChoose at once
//   readOnly    a game server keeps the pack: see served/ServedMenus.h
//
// Its face tells the open `pocket` and the `item` under the cursor. The game's `packCursor` keeps pocket and rows from
// one opening to the next.
class PackMenu : public Page {
 public:
  static constexpr std::array<const char*, 4> POCKETS{"ITEM", "BALL", "KEY_ITEM", "TM_HM"};

  PackMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 protected:
  enum class Action { use, give, toss, select, quit };

  // What the player does here, which the save takes at once.
  virtual bool mayArrange() const { return true; }
  virtual std::vector<Action> actionsFor(const std::string& item) const;
  virtual void use(Dialogue& then, const std::string& item);
  virtual void discard(Dialogue& then, const std::string& item, int count);

 private:
  static constexpr int ROWS = 4;

  std::vector<std::string> items() const;  // of the open pocket
  void turnTo(int pocket);
  Table remembered() const;
  void finishMoving(const std::vector<std::string>& items);
  void offerActions(Dialogue& then, const std::string& item);
  void toss(Dialogue& then, const std::string& item);
  void drawPocket() const;
  ShadePalette palette(int number) const;

  int pocket_ = 0, moving_ = 0;
  ScrollList list_{ROWS};
};

}  // namespace kirvane::gen2
