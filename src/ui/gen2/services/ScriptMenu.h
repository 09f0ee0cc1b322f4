#pragma once
#include "ui/gen2/Panel.h"
#include "ui/widgets/Menu.h"

namespace kirvane::gen2 {

// The list or the grid that a script's menu header describes. Options: header, style ("vertical" or "2d"), and
// onDone(choice), from 1, or 0 after B and for a header without rows. Its face has `items` of {label}, and `index`.
class ScriptMenu : public Panel {
 public:
  ScriptMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  ListOf<MenuItem> items() const { return ListOf<MenuItem>(get("items"_n)); }
  int index() const;
  void move(int down, int right);
  Point placeOf(int choice) const;  // of its cursor, in tiles

  TileBox box_;
  int flags_, rows_, columns_ = 1, spacing_ = 0;
  int firstRow_ = 2, rowStep_ = 2;
};

}  // namespace kirvane::gen2
