#pragma once
#include "kirvane/gen2/Boxes.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/pc/BoxView.h"

namespace kirvane::gen2 {

// Withdraws from the current box, deposits into it, or moves between the party and all boxes; and releases. Options:
// save, mode ("withdraw", "deposit" or "move"), onClose.
class BoxMenu : public Page {
 public:
  BoxMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 protected:
  enum class Action { withdraw, deposit, move, stats, release, swap };
  static constexpr int PARTY = 0;  // in the place of a box's number
  struct Spot {
    int box, slot;
  };
  BoxMenu(Game& game, const Table& options, Action mode, int box);

  static bool asksToRelease(Dialogue& then, const Monster& monster);
  ListOf<Monster> monstersOf(int box) const { return box == PARTY ? party() : Boxes::box(save(), box); }

  // What the player sees and does here, as the save has it and takes it at once.
  virtual int boxes() const { return Boxes::NUM_BOXES; }
  virtual ListOf<Monster> party() const { return save().party(); }
  virtual std::vector<Action> actionsFor(const Monster& monster, int box) const;
  virtual void perform(Dialogue& then, Action action, Spot spot);

 private:
  void offerActions(Dialogue& then, Spot spot);
  void carry(Dialogue& then, Spot from, int to);
  void release(Dialogue& then, Spot spot);

  Action mode_;
  int box_;
  std::optional<Spot> lifted_;  // it stays where it is until it is put down
  ScrollList list_{BoxView::VISIBLE};
  BoxView view_;
};

}  // namespace kirvane::gen2
