/*
 * Checks how the time of a frame becomes steps of the game: what decides the speed, how many steps
 * one update may hold, what an error in a step brings down, and what keeps to real time meanwhile.
 * The tests push screens and hooks into a running game, advance it by frames() or shell->update(),
 * and compare what these have counted or told. Sounding also opens the sound output by hand, so
 * that it can measure what is mixed.
 */
#include "app/Booted.h"
#include "audio/Music.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "display/Tilt.h"
#include "host/sound/Sound.h"
#include "link/screens/LinkState.h"
#include "support/Hearing.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

using Stepping = Booted;

// One of the engine's own: a mod's screen would only be closed.
class Failing : public Screen {
 public:
  void update(double) override {
    if (fails) throw Error("bad turn");
  }
  // Off at first, so that the screen can lie on top for some frames before it breaks.
  bool fails = false;
};

TEST_F(Stepping, SpeedGoesByFixedScreensThenTheOverrideThenModsThenThePlace) {
  // Each row starts with 2 for the map, 3 for battle and 4 for menus. A plain screen over the map
  // keeps 2, over nothing it gets 4, over a battle 3. The hook's 150 is cut to 100 and its 0 / 0
  // becomes 1. An override of 7 gives 4 and shuts out the hook's 150. A minigame, a fixed screen
  // or a link gives 1 whatever else is set.
  const std::pair<const char*, int> cases[] = {
      {"push({})", 2},
      {"game.stack:clear() push({})", 4},
      {"push({isBattle = true}) push({})", 3},
      {"answer = 150", 100},
      {"answer = 0 / 0", 1},
      {"answer = 150 game.speedOverride = 7", 4},
      {"game.speedOverride = 200 push({isMinigame = true}) push({})", 1},
      {"answer = 150 push({isFixedSpeed = true})", 1},
      {"answer = 150 game.speedOverride = 200 game.linkSession = true", 1},
  };
  boot();
  lua("hook('core.logic_speed', function(next) return answer or next() end)");
  for (const auto& [setting, speed] : cases) {
    // Five names get three values, so Lua sets answer and the override to nil, which clears what
    // the row before has left.
    lua(R"(game:startNewGame({intro = false})
           local options = game.save.options
           options.speedOverworld, options.speedBattle, options.speedMenu, answer, game.speedOverride = 2, 3, 4)");
    lua(setting);
    EXPECT_EQ(lua("return game:logicSpeed()").integer(), speed) << setting;
  }
}

TEST_F(Stepping, DuringALinkAScreensErrorEndsOnlyTheLink) {
  play();
  lua("on('link.ended', function(ended) tell(ended.reason) end)");
  auto [near, far] = Net::loopbackPair();
  Game& game = *objectOf<Game>(lua("return game"));
  const auto screen = LinkState::newFromSession(game, std::move(near), "trade", LinkRole::host);
  // This screen's exit fails too, so ending the link has to get past a second error while it
  // clears the stack.
  lua("net = game.stack:top().net game.linkNet = net push({exit = function() error('stuck') end})");
  const auto failing = Held<Failing>::make();
  game.stack().push(failing);
  far->send(LinkMessage::make("bye"));
  frames(2);
  // The "bye" has arrived but is still unread, because the link's own screen is covered.
  EXPECT_TRUE(objectOf<Session>(lua("return net"))->hasPending());  // pumped under other screens

  failing->fails = true;
  frames(2);
  EXPECT_EQ(told(), "error");
  EXPECT_EQ(objectOf<Session>(lua("return net"))->getStatus(), Session::Status::draining);
  // Left are the map and the message. The broken screen, the one that fails on exit and the link's
  // screen are gone.
  EXPECT_TRUE(lua(R"(return not game.linkSession and not game.linkNet and #game.stack.states == 2
                        and game.stack:top().pages[1][2] == 'broken.')")
                  .isTrue());
  game.stack().push(failing);
  EXPECT_THROW(frames(2), Error) << "without a link";
}

TEST_F(Stepping, AFrameHoldsAllItsStepsAndAStallDoesNot) {
  play();
  lua("push({update = function() steps = steps + 1 end})");
  const auto stepsIn = [&](double seconds, int speed) {
    lua("steps, game.speedOverride = 0, " + std::to_string(speed));
    shell->update(seconds);
    return lua("return steps").integer();
  };
  const double before = lua("return game.save.playTime").number();
  // At speed 200 a sixtieth of a second is 200 steps, all in one update. At speed 1 a whole second
  // would be 60, but is held to 15.
  EXPECT_EQ(stepsIn(1.0 / 60, 200), 200);
  EXPECT_EQ(stepsIn(1, 1), 15) << "the ceiling has come down again";
  EXPECT_EQ(stepsIn(0, 1), 0);
  // Play time follows the steps: 200 + 15 + 0 = 215, each a sixtieth of a second.
  EXPECT_NEAR(lua("return game.save.playTime").number() - before, 215.0 / 60, 1e-9);
}

class Sounding : public Booted {
 protected:
  void SetUp() override {
    ASSERT_TRUE(SoundOutput::openByHand());
    play();
    // Without a song to begin with, the silence that the tests look for would mean nothing.
    ASSERT_NE(Music::current(), "");
  }
  void TearDown() override {
    // The game ends while the output it plays to is still open.
    shell.reset();
    SoundOutput::close();
  }
  static bool isHeard() {
    // Mixes a fifth of a second and skips its beginning, so that the fading rest of a stopped
    // stream does not count as music.
    return hearing::loudness(hearing::part(SoundOutput::mix(SoundData::RATE / 5), hearing::FADE, 0.2)) > 0;
  }
};

TEST_F(Sounding, OnlyOnTheConsoleAResumeStopsTheSongsStream) {
  // Linux has to come first: after the console's turn the song is silent, and the ASSERT would
  // fail.
  for (const auto& [system, goesOn] : {std::pair("Linux", true), {"NX", false}}) {
    const TempHost host({.system = system});
    ASSERT_TRUE(isHeard());
    shell->handle(event::VisibilityChanged{true});
    EXPECT_EQ(isHeard(), goesOn) << system;
  }
}

TEST_F(Sounding, MusicAndTiltKeepToRealTimeInFastForward) {
  lua("game.speedOverride = 200");
  Music::fadeOut(2);
  key("3");
  // Five frames at this speed are a thousand steps, over sixteen seconds of game time. A fade of
  // two seconds that went by steps would be over by now.
  frames(5);
  const double underWay = Tilt::angle();
  EXPECT_NE(Music::current(), "");
  frames(15);
  EXPECT_EQ(Music::current(), "");
  EXPECT_LT(underWay, Tilt::angle());
}

TEST_F(Sounding, TheMusicEndsWithItsGame) {
  shell.reset();
  EXPECT_EQ(Music::current(), "");
}

TEST_F(Stepping, AFrameTimeThatAModGotWrongStopsNoClockForGood) {
  play();
  lua(R"(hook('core.update', function(next, game, dt) return next(game, wrong or dt) end)
         push({update = function() tell('step') end}))");
  // Added to a clock, NaN and minus infinity would stay there for good, and -1000 would take a
  // thousand seconds to make up. The single "step" shows that the good frame after each one counts
  // in full.
  for (const std::string seconds : {"0 / 0", "-1000", "-1 / 0"}) {
    lua("wrong = " + seconds);
    frames(1);
    lua("wrong = nil");
    frames(1);
    EXPECT_EQ(told(), "step") << seconds;
    EXPECT_EQ(lua("return game.audioAccum").number(), 0) << seconds;
  }
}

TEST_F(Stepping, APressInTheHookIsSeenByTheSameStep) {
  play();
  // The hook presses on both steps and nothing lets go, so on the second the button is merely
  // held: true, then false.
  lua(R"(hook('input.step', function(_, game) game.input:sourcePress('a', 'bot') end)
         push({update = function() tell(game.input:wasPressed('a')) end}))");
  frames(2);
  EXPECT_EQ(told(), "true; false");
}

TEST_F(Stepping, TheChordResetsOnItsSixteenthStepFromAnyScreen) {
  play();
  lua("push({isBattle = true, update = function() end, exit = function() tell('left') end})");
  for (const char* key : {"z", "x", "tab", "escape"}) shell->handle(event::KeyPressed{key});
  frames(15);
  EXPECT_EQ(told(), "");
  frames(1);
  EXPECT_EQ(told(), "left");
  // No key has been released, and yet the button is up: the reset lets go of what was held.
  EXPECT_TRUE(lua("return not game.input:isDown('a') and not game:writeSave()").isTrue());
}

TEST_F(Stepping, ATableInTheInputsPlaceIsSteppedAndAsked) {
  play();
  // The real input holds all four buttons of the chord for 40 steps, well over sixteen, and still
  // nothing resets, because the game asks the table in its place. The table holds right until its
  // ninth step, which takes the player to cell 4. The second table passes everything on to the
  // real input; that is reset first, so that start counts as a new press and opens the menu.
  lua(R"(own, steps = game.input, 0
         game.input = {step = function() steps = steps + 1 end,
                       isDown = function(_, button) return button == 'right' and steps < 9 end,
                       wasPressed = function() return false end}
         for _, button in ipairs({'a', 'b', 'start', 'select'}) do own:sourcePress(button, 'hand') end
         for _ = 1, 40 do game:step(1 / 60) end
         tell(steps, game.overworld.player.cellX, game.stack:top() == game.overworld, #own.pressQueue)
         game.input = setmetatable({step = function() own:step() end}, {__index = own})
         own:reset()
         own:sourcePress('start', 'hand')
         game:step(1 / 60)
         tell(game.stack:top().screenId))");
  EXPECT_EQ(told(), "40 4 true 0; StartMenu");
}

}  // namespace
}  // namespace kirvane
