#pragma once
#include <gmock/gmock.h>

#include "display/Renderer.h"
#include "support/TestGame.h"
#include "support/TestWindow.h"

namespace kirvane {

// A game with the practice cartridge's dataset, font and sounds, for the tests of widgets and screens. Its Lua has
// `tell(...)` to say what happened; every sound effect tells its name there too.
class WidgetTest : public testing::Test {
 protected:
  explicit WidgetTest(const std::string& edition = "oxa");
  ~WidgetTest() override;

  Table record(const std::string& fields) { return Table(game.lua("return {" + fields + "}")); }
  Function teller(const std::string& what);  // tells this, its arguments, and how many screens are on the stack
  void wrap(const char* hook, const std::string& function) { game.hooks->wrap(hook, game.lua("return " + function)); }
  std::string told();  // since the last time, with commas between

  // One step for each: u, d, l, r, A, B, S for START, s for SELECT, and a full stop for none.
  void press(std::string_view buttons);
  void hear(double seconds);  // sounds take no time otherwise
  Table top() { return game.stack().top(); }

  // The stack as the renderer composes it, in a window of this size, coloured by the highest screen that has zones.
  PixelData frame(Size window = {160, 144});

  TestGame game;
  Renderer renderer;

 private:
  std::string told_;
};

// Side by side, to keep related pictures in one reference.
PixelData sheetOf(const std::vector<PixelData>& pictures);
PixelData gridOf(const std::vector<PixelData>& pictures, int columns);  // in rows of so many

}  // namespace kirvane
