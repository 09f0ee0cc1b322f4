#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// What follows the title. With a save it offers to go on, and tells that game's day and time. Its options are
// onNewGame(), onContinue(save, report), onOption() and onExit(); without the last, EXIT closes the game as its window
// would.
class MainMenu : public Page {
 public:
  MainMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  enum class Row { goOn, newGame, option, exit };
  int index() const;
  void choose(Row row);
  void drawClock() const;

  std::vector<Row> rows_{Row::newGame, Row::option, Row::exit};
  Save stored_;   // absent when there is none that can be read
  Table report_;  // what its load has had to do (save/LoadReport.h)
  bool showsCard_ = false;
};

}  // namespace kirvane::gen2
