#pragma once
#include "ui/gen2/Panel.h"
#include "ui/widgets/TileBox.h"

namespace kirvane::gen2 {

// The list or the grid that a script's menu header describes. Options: header, style ("vertical" or "2d"), and
// onDone(choice), from 1, or 0 after B and for a header without rows.
class ScriptMenu : public Panel {
 public:
  ScriptMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  void move(int down, int right);
  Point placeOf(int choice) const;  // of its cursor, in tiles

  std::vector<std::string> labels_;
  TileBox box_;
  int flags_, rows_, columns_ = 1, spacing_ = 0, choice_;
  int firstRow_ = 2, rowStep_ = 2;
};

}  // namespace kirvane::gen2
