#pragma once
#include "online/gen2/screens/Counter.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/pc/BoxView.h"

namespace kirvane::gen2::wire {

// "Gen2OnlineBoxMenu", the storage that a server keeps. LEFT and RIGHT lead from the party through the boxes. Options:
// as Counter has them.
class OnlineBoxMenu : public Page {
 public:
  OnlineBoxMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  static constexpr int PARTY = 0;  // in the place of a box's number
  static constexpr int BOXES = (Profile::LAST_SLOT - Profile::LAST_PARTY_SLOT) / Save::MONS_PER_BOX;

  Counter counter() const { return Counter(face()); }
  ListOf<Monster> monsters() const;  // of the party those last who can't come along
  void offerActions(Dialogue& then, const Monster& monster);
  void showSummary(Dialogue& then, const Monster&);
  void deposit(Dialogue& then, const Monster& member);
  void withdraw(Dialogue& then, const Monster& stored);
  void swap(Dialogue& then, const Monster& stored);
  void release(Dialogue& then, const Monster& stored);
  void transfer(Dialogue& then, const Monster& whom, const PcTransfer& transfer);

  int box_ = PARTY;
  ScrollList list_{BoxView::VISIBLE};
  BoxView view_;
};

}  // namespace kirvane::gen2::wire
