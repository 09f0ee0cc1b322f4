#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// Picks one of a monster's moves, above the dialogue box. Options: mon, `moves` in place of the dataset's records,
// onChoose(slot), onCancel, and canChoose(slot), which sends a slot to onRefuse(slot) when it answers false.
class MoveDeleter : public Panel {
 public:
  MoveDeleter(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  Monster monster() const { return Monster(get("mon"_n)); }
  int count() const { return std::min(monster().moves().length(), MoveList::MAX); }
  int index() const;
};

}  // namespace kirvane::gen2
