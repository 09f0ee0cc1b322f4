/*
 * Checks which screens open a game when a mod or the boot record names its own, and what is shown
 * when such a screen cannot be made. The tests put constructors into game.data.screens, choose
 * them by name in bootConfig().screens, and then compare the order of what the Lua side has told.
 */
#include "app/Booted.h"

namespace kirvane {
namespace {

using Opening = Booted;

TEST_F(Opening, AModsTitleThatCannotBeMadeGivesWayToOurs) {
  const std::pair<const char*, const char*> cases[] = {
      {"function() return {mine = true} end", "TitleState true"},
      {"function() error('no logo') end", "TitleState nil"},
      {"function() end", "TitleState nil"},
      {"nil", "TitleState nil"},
  };
  for (const auto& [constructor, shown] : cases) {
    boot();
    // The screen's id is TitleState in all four cases, so only the mine flag tells whose title it
    // is: true for the mod's table, nil after an error, an empty result or no constructor at all.
    lua(std::string("game.data.screens = {Grand = ") + constructor + "}");
    lua(R"(game:bootConfig().screens = {title = 'Grand'}
           game:returnToTitle()
           tell(game.stack:top().screenId, game.stack:top().mine))");
    EXPECT_EQ(told(), shown) << constructor;
  }
}

TEST_F(Opening, TheBootRecordNamesItsScreens) {
  lua(R"(on('game.ready', function()
           game:bootConfig().screens = {splash = 'Splash', title = 'Title', newGame = 'Talk'}
           game.data.screens = {Splash = function(_, done) splashDone = done return {} end,
                                Title = function(_, given) choices = given return {} end,
                                Talk = function() return {} end}
         end)
         on('screen.pushed', function(event) tell(event.state.screenId or 'map') end)
         on('save.created', function() tell('save') end))");
  boot();
  // Continuing with nothing stored pushes no screen, hence no word before "nothing stored". A new
  // game then tells three: the save is made, the map is pushed, and Talk goes on top of it.
  lua("game.stack:pop() splashDone() choices.onContinue() tell('nothing stored') choices.onNewGame()");
  EXPECT_EQ(told(), "save; Splash; TitleState; nothing stored; save; map; Talk");
  lua("function game:startNewGame() tell('theirs') end choices.onNewGame()");
  EXPECT_EQ(told(), "theirs");

  shell.reset();
  lua("splashDone() choices.onContinue() choices.onNewGame()");
  EXPECT_EQ(told(), "") << "they have outlived their game";
}

}  // namespace
}  // namespace kirvane
