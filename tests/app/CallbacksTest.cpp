// What older mods assign to `vannor`, in a running shell.
#include "app/Booted.h"
#include "host/Files.h"
#include "mods/services/ModSession.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

class Callbacks : public Booted {
 protected:
  Callbacks() {
    play();
    // This screen tells of each key and update that gets through to the game, so silence shows
    // that a mod has kept one back.
    lua("push({onKeyPressed = function(_, key) tell('game', key) end, update = function() tell('step') end})");
    mods.emplace(Files::game());
    mods->given = lua("return tell");
  }
  std::optional<ModSession> mods;
};

TEST_F(Callbacks, ModsWrapThemOneOverAnotherUntilTheSessionEnds) {
  for (const char* id : {"demo", "other"})
    mods->run(
        "local old = vannor.keypressed function vannor.keypressed(key, held) given(key) old(key .. '+', held) end", id);
  key("k");
  // The mod that came last is called first: "other" tells "k" and passes "k+" to "demo", which
  // tells that and passes "k++" to the game.
  EXPECT_EQ(told(), "k; k+; game k++");
  mods->services().release("other");
  key("k");
  EXPECT_EQ(told(), "k; game k+");

  EXPECT_EQ(
      mods->run("vannor.keypressed = nil vannor.update = function() given('no step') end return vannor.keypressed"),
      "nil");
  mods->run("function vannor.draw() vannor.graphics.clear(1, 0, 0) end");
  key("k");
  frames(1);
  // The key leaves no word, as its callback is nil, and the frame leaves the mod's word in place
  // of "step".
  EXPECT_EQ(told(), "no step");
  EXPECT_EQ(picture().at(80, 72), (Pixel{255, 0, 0}));

  mods.reset();
  key("k");
  frames(1);
  EXPECT_EQ(told(), "game k; step");
}

TEST_F(Callbacks, OneThatFailsIsLoggedAndOursTakesOver) {
  mods->run("function vannor.keypressed() error('a slip in a callback') end");
  key("k");
  key("l");
  EXPECT_EQ(told(), "game k; game l");
  // Two keys have reached the game, but the failure is logged once.
  EXPECT_EQ(timesLogged("a slip in a callback"), 1);
}

TEST_F(Callbacks, AModCanHoldOneQuitBackAndCannotCauseOne) {
  EXPECT_EQ(mods->run("return vannor.quit()"), "false");
  EXPECT_FALSE(nextEvent());
  mods->run("function vannor.quit() return true end");
  EXPECT_FALSE(shell->mayQuit({}));
  // The mod's function would still return true, yet the second request goes through.
  EXPECT_TRUE(shell->mayQuit({}));
}

}  // namespace
}  // namespace kirvane
