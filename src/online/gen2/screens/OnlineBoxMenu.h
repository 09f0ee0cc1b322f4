#pragma once
#include "online/gen2/screens/Counter.h"
#include "ui/gen2/pc/BoxMenu.h"

namespace kirvane::gen2::wire {

// "Gen2OnlineBoxMenu", the storage that a server keeps. Options: as Counter has them.
class OnlineBoxMenu : public BoxMenu {
 public:
  OnlineBoxMenu(Game& game, const Table& options) : BoxMenu(game, Counter::withSave(options), Action::move, PARTY) {}

 private:
  int boxes() const override { return (Profile::LAST_SLOT - Profile::LAST_PARTY_SLOT) / Save::MONS_PER_BOX; }
  ListOf<Monster> party() const override;  // those last who can't come along
  std::vector<Action> actionsFor(const Monster& monster, int box) const override;
  void perform(Dialogue& then, Action action, Spot spot) override;
};

}  // namespace kirvane::gen2::wire
