#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/pc/BoxServer.h"
#include "ui/gen2/pc/BoxView.h"

namespace kirvane::gen2 {

// Withdraws from the current box, deposits into it, or moves between the party and all boxes; and releases. Options:
// save, mode ("withdraw", "deposit" or "move"), onClose. Where a server keeps them it always shows all, and asks for
// the rest.
class BoxMenu : public Page {
 public:
  BoxMenu(Game& game, const Table& options, const BoxServer* server = nullptr);
  void update(double) override;
  void draw() override;

 private:
  static constexpr int PARTY = 0;  // in the place of a box's number
  struct Spot {
    int box, slot;
  };

  ListOf<Monster> monstersOf(int box) const;
  void offerActions(Dialogue& then, Spot spot);
  void carry(Dialogue& then, Spot from, int to);
  void release(Dialogue& then, Spot spot);

  const BoxServer* server_;
  BoxAction mode_;
  int box_;
  std::optional<Spot> lifted_;  // it stays where it is until it is put down
  ScrollList list_{BoxView::VISIBLE};
  BoxView view_;
};

}  // namespace kirvane::gen2
