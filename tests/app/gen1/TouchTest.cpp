/*
 * Follows a finger to whoever gets it: the pad on the screen, a hotkey of a skin, or the pointer
 * hook of a mod. The fixture switches touch on by a variable that is set before a test starts its
 * game. land() takes points of the window, so the tests that use it first set its size to 800 by
 * 400.
 */
#include "app/Booted.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

class Fingers : public Booted {
 protected:
  void land(int64_t id, double x, double y) { shell->handle(event::TouchPressed{{id, x, y}}); }
  // Runs the given Lua with the row of that id in reach as row. The screen on top must have rows.
  std::string row(const std::string& id, const std::string& source) {
    return lua("for _, row in ipairs(game.stack:top().rows) do if row.id == '" + id + "' then " + source + " end end")
        .shown();
  }
  TempVariable touch{"OSTREVAN_TOUCH", "1"};
};

TEST_F(Fingers, OnThePadNeverReachMods) {
  TestWindow::resize({800, 400});
  play();
  lua("hook('input.pointer', function(next, game, event) tell(event.phase, event.id) end)");
  land(1, 749, 274);
  land(2, 400, 200);
  // Both fingers move to the same point, so only the place where they landed sets them apart. The
  // first keeps a down and the mod never hears of it; the second is told in all three phases.
  for (int64_t id : {1, 2}) shell->handle(event::TouchMoved{{id, 683, 349}});
  lua("tell(game.input:isDown('a'), game.input:isDown('b'))");
  for (int64_t id : {1, 2}) shell->handle(event::TouchReleased{{id, 683, 349}});
  EXPECT_EQ(told(), "pressed 2; moved 2; true false; released 2");
}

TEST_F(Fingers, OnASkinsHotkeysAreLetGoWithTheFocus) {
  TestWindow::resize({800, 400});
  // At a width of 800 the controls lie at 80, 400 and 720, which is where the three fingers land.
  // Each one carries two actions.
  files.saves.put("skins/keys/skin.lua", R"(return {pages = {{controls = {{bind = "b|hold_fast_forward", x = 0.1},
    {bind = "toggle_fast_forward|key:2", x = 0.5}, {bind = "reset|menu_toggle", x = 0.9}}}}})");
  play();
  lua("game.save.options.touchControls.skin = 'keys' game:applyOptions() game.speedOverride = 2");
  const std::string state = "tell(game:logicSpeed(), game.input:isDown('b'))";
  land(1, 80, 200);
  lua(state);
  // The finger is never lifted. Losing the focus alone must bring the speed from 4 back to 2 and
  // let go of b.
  shell->handle(event::FocusChanged{false});
  lua(state);
  EXPECT_EQ(told(), "4 true; 2 false");
  // If the second press noted the raised speed as the one to return to, the releases would not end
  // at 2.
  lua("for _, held in ipairs({true, true, false, false}) do game:touchSkinHotkey('fast_forward_hold', held) end");
  EXPECT_EQ(lua("return game.speedOverride").integer(), 2) << "a press or a release may come twice";

  const std::string colors = storedOptions().get("colors"_n).text();
  land(2, 400, 200);
  EXPECT_EQ(storedOptions().get("speedOverworld"_n).integer(), 2);
  EXPECT_NE(storedOptions().get("colors"_n).text(), colors);
  land(3, 720, 200);
  EXPECT_EQ(lua("return game.stack:top().screenId").text(), "TitleState");
}

TEST_F(Fingers, ReachNoHandlerOfAModFromBeforeAReload) {
  TestWindow::resize({800, 400});
  files.saves.put("skins/keys/skin.lua", "return {pages = {{controls = {{bind = 'menu_toggle'}}}}}");
  boot({.developer = true});
  lua("game:startNewGame({intro = false})");
  frames(1);
  lua("game.save.options.touchControls.skin = 'keys' game:writeOptions()");
  // An empty function stands in for a mod's handler. If it outlived the reload, the finger would
  // open no menu.
  lua("game.touchControls:setHotkeyHandler(function() end)");
  key("f5");
  land(1, 400, 200);
  EXPECT_TRUE(lua("return game.stack:top().isTouchSkinMenu").truthy());
}

TEST_F(Fingers, HaveTheirRowsAmongTheOptions) {
  play();
  lua("game.save.options.touchControls.scale = 1.5 game.save.options.haptics = 'medium' game:touchSkinHotkey('menu', "
      "true)");
  // One step leads from medium to strong. The pad has the new value at once, without a restart.
  EXPECT_EQ(row("haptics", "row.step(game, 1) return row.value(game) .. game.touchControls.haptics"), "STRONGstrong");
  // Switching the pad off changes only that: the scale of 1.5 is kept for when it is switched on
  // again.
  EXPECT_EQ(row("touchControls", "row.step(game, 1) return row.value(game) .. game.save.options.touchControls.scale"),
            "OFF1.5");
  EXPECT_FALSE(lua("return game.touchControls:visible()").truthy());
}

}  // namespace
}  // namespace kirvane
