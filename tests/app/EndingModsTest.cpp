// Mods that end a game, a battle or a screen in the very moment in which they are asked.
#include "app/gen2/SecondGame.h"

namespace kirvane {
namespace {

// `listen` is run before `play`, and `play` sets how many calls of `ask` it takes until the mod
// acts.
struct Moment {
  const char *edition, *listen;  // which calls `ask` once
  const char* play;
};

class EndingMods : public SecondGame {
 protected:
  // Sets up a game, lets the mod's code run in the middle of a scene, and then checks that the
  // game that follows can still be played.
  void expectToPlayOnAfter(const Moment& moment, const std::string& ask) {
    SCOPED_TRACE(moment.listen);
    const bool isFirst = moment.edition == std::string("oxa");
    isFirst ? play() : begin(moment.edition);
    // The mod acts when the count reaches 0: at the first call for 1, at the sixth for 6. Before
    // `play` sets it, and after the mod has acted, it is below 0 and does nothing.
    lua("asks = 0 function ask() asks = asks - 1 if asks ~= 0 then return end " + ask + " tell('goes on') end");
    lua(moment.listen);
    lua(moment.play);
    // Turns between "right" and "a" to get through whatever waits for a key, for at most 80
    // rounds. The picture is needed too, as some hooks are called in drawing.
    for (int round = 0; round < 80 && lua("return asks > 0").isTrue(); round++)
      tap(round % 2 ? "a" : "right"), frames(8), picture();
    EXPECT_EQ(told(), "goes on");
    frames(30), tap("start"), frames(2), picture();
    // The start menu opens only if the new game stands in its world and takes keys.
    EXPECT_EQ(screens(), isFirst ? "? StartMenu" : "Gen2StartMenu");
  }
};

TEST_F(EndingMods, BeginAnotherGameFromWithinAnyScene) {
  constexpr const char* LESSON =
      "asks = 1 game.world.vm:start({{op = 'loadwildmon', args = {'NIBBIN', 2}}, {op = 'catchtutorial', args = {3}}})";
  // Where a map is set first, `asks` is set after it, so what that step pushes is not counted.
  for (const Moment& moment :
       {Moment{"orvo", "on('battle.started', ask)", LESSON}, Moment{"orvo", "on('screen.pushed', ask)", LESSON},
        Moment{"orvo", "on('map.entered', ask)", "asks = 1 game.world:warpToMapId('FERNWICK_TOWN', 5, 8)"},
        Moment{"oxa", "on('screen.pushed', ask)",
               "game.overworld:setMap('WISKET_TOWN', 8, 16, 'down') "
               "asks = 1 game.overworld:engageTrainer(game.overworld.npcs[1])"}})
    expectToPlayOnAfter(moment, "game:startNewGame({intro = false})");
}

TEST_F(EndingMods, TakeAwayWhatIsDrawnHeardOrUpdated) {
  constexpr const char* FIGHT =
      "game.options.battleScene = true game.world.vm.giveVoskFn('FERNYX', 50) asks = 6 "
      "game.world.vm:start({{op = 'loadwildmon', args = {'NIBBIN', 2}}, {op = 'startbattle'}})";
  // Here the new game is also updated from within the callback, so it is already running when the
  // interrupted scene gets control back.
  for (const Moment& moment :
       {Moment{"orvo", "hook('screen.render_visible', function(next) ask() return next() end)",
               "game:newGame() asks = 2"},
        Moment{"orvo", "on('sound.played', function() if game.world.battleActive then ask() end end)", FIGHT},
        Moment{"orvo", "on('world.stepped', ask)", "asks = 1"},
        Moment{"oxa", "hook('battle.status_hud_visible', function(next) ask() return next() end)",
               "game.overworld:queueScript({{'give_kirvane', 'RIPPLIN', 9, true, false}, "
               "{'start_battle', 'wild', 'PECKIT', 3}}) asks = 9"}})
    expectToPlayOnAfter(moment, "game:startNewGame({intro = false}) game:update(1 / 60)");
}

}  // namespace
}  // namespace kirvane
