#pragma once
#include <string>

#include "core/Game.h"
#include "core/StateStack.h"
#include "input/Input.h"
#include "support/TestMods.h"

namespace kirvane {

// A game without a window or files, for the tests of screens, scripts and the world. Its logic steps as the real one's
// does. Source that runs as a mod sees it as `game`.
//
//   TestGame game;
//   game.stack().push(menu);
//   game.press(Button::down);
//   EXPECT_EQ(game.lua("return game.stack:top().index").integer(), 2);
class TestGame : public Game, public TestMods {
 public:
  // Without a save it has a small one of a new game.
  explicit TestGame(const Table& data = Table::make(), const Table& save = {});

  void step(int times = 1);
  // Steps until this holds, which it may at once; false when it still doesn't after that many.
  bool stepUntil(const std::function<bool()>& done, int most = 2000);
  void press(Button button, int steps = 1);  // held for that many steps, then let go
  void hold(Button button);
  void release(Button button);

  void use(Overworld& overworld, const Table& itsFace);
  void use(Renderer& renderer);

  // What screens asked of the game is counted.
  int generation() const override { return ofGeneration; }
  void startNewGame(const Table&) override { newGames++; }
  void returnToTitle() override { returnsToTitle++; }
  bool writeSave() override { return savesWritten++, writesSucceed; }
  bool writeOptions() override {
    optionsWritten++;
    if (onWriteOptions) onWriteOptions();
    return writesSucceed;
  }
  std::function<void()> onWriteOptions{};  // for who wants them on the disk
  void applyOptions() override { optionsApplied++; }
  void restartWithMods() override { restarts++; }
  int newGames = 0, returnsToTitle = 0, savesWritten = 0, optionsWritten = 0, optionsApplied = 0, restarts = 0;
  bool writesSucceed = true;
  int ofGeneration = 1;

 private:
  StateStack ownStack_;
  Input ownInput_;
};

}  // namespace kirvane
