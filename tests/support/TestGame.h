#pragma once
#include <string>

#include "core/Game.h"
#include "core/StateStack.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "input/Input.h"

namespace kirvane {

// A game without a window, files or mods, for the tests of screens, scripts and the world. Its logic steps as the real
// one's does. One at a time: its buses are those of the runtime.
//
//   TestGame game;
//   game.stack().push(menu);
//   game.press(Button::down);
//   EXPECT_EQ(game.lua("return game.stack:top().index").integer(), 2);
class TestGame : public Game {
 public:
  // Without a save it has a small one of a new game.
  explicit TestGame(const Table& data = Table::make(), const Table& save = {});
  ~TestGame() override;

  void step(int times = 1);
  // Steps until this holds, which it may at once; false when it still doesn't after that many.
  bool stepUntil(const std::function<bool()>& done, int most = 2000);
  void press(Button button, int steps = 1);  // held for that many steps, then let go
  void hold(Button button);
  void release(Button button);

  // Runs source as a mod would, and gives what it returns. It sees `game`, and whatever is in `globals`.
  Value lua(const std::string& source);

  void use(Overworld& overworld, const Table& itsFace);
  void use(Renderer& renderer);

  // What screens asked of the game is counted.
  int generation() const override { return ofGeneration; }
  void startNewGame(const Table&) override { newGames++; }
  void returnToTitle() override { returnsToTitle++; }
  bool writeSave() override { return savesWritten++, writesSucceed; }
  bool writeOptions() override { return optionsWritten++, writesSucceed; }
  void applyOptions() override { optionsApplied++; }
  void restartWithMods() override { restarts++; }
  int newGames = 0, returnsToTitle = 0, savesWritten = 0, optionsWritten = 0, optionsApplied = 0, restarts = 0;
  bool writesSucceed = true;
  int ofGeneration = 1;

  Table globals = Table::make();
  Table modErrors = Table::make();  // what was reported to the mod manager
  std::shared_ptr<EventBus> events = std::make_shared<EventBus>();
  std::shared_ptr<HookBus> hooks = std::make_shared<HookBus>();

 private:
  StateStack ownStack_;
  Input ownInput_;
};

}  // namespace kirvane
