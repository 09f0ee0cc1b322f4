// A game's boot, its frames in the shell, and its end.
#include <SDL.h>

#include "app/Booted.h"
#include "app/HostDisplay.h"
#include "app/RunLoop.h"
#include "app/Start.h"
#include "core/ProcessTrust.h"
#include "hooks/Runtime.h"
#include "host/Files.h"
#include "host/sound/Sound.h"
#include "save/Slots.h"

namespace kirvane {
namespace {

// Runs games inside the test process, from boot through single frames to the end, and checks what
// passes from one to the next. The fixture's shell holds the current game: booting replaces it,
// resetting it ends it, and the loop or a direct update moves it on. Hooks and screens written in
// Lua report with tell, and told gives the reports since the last look, joined in order. This
// value is read before the first test runs, because the mark that a later test sets lasts as long
// as the process.
const bool DISTRUSTED_AT_START = ProcessTrust::requiresFreshOnline();

class InTheShell : public Booted {
 protected:
  // The event must be queued before the loop starts, since the loop returns only when something
  // ends it.
  event::Quit closeWindow() {
    pushEvent(event::Quit{});
    return runLoop(*shell);
  }
};

TEST_F(InTheShell, ClosingRestartsOnlyAGameThatHasALauncherBehindIt) {
  struct Case {
    bool launchedIntoGame, scripted;
    const char* mod;
    bool restarts;
  };
  // The hook calls a global function that each case defines anew, so one hook serves them all and
  // the question isn't counted twice.
  lua("hook('core.quit_to_launcher', function(next) tell('asked') return answer(next) end)");
  // With next() the shell decides: it restarts unless the game was launched directly or is
  // scripted. An answer of the mod's own wins both ways, as the last two cases show.
  for (const Case& c :
       {Case{false, false, "next()", true}, Case{true, false, "next()", false}, Case{false, true, "next()", false},
        Case{false, false, "false", false}, Case{true, false, "true", true}}) {
    SCOPED_TRACE(testing::Message() << c.launchedIntoGame << c.scripted << c.mod);
    lua(std::string("function answer(next) return ") + c.mod + " end");
    boot({.importOnly = c.scripted});
    // Set after the boot, which makes a new shell.
    shell->launchedIntoGame = c.launchedIntoGame;
    EXPECT_EQ(closeWindow().restart, c.restarts);
    EXPECT_EQ(told(), "asked") << "once, or a mod could catch the restart for ever";
    // Removing succeeds only if the marker was there, so this checks it and also clears it for the
    // next case.
    EXPECT_EQ(static_cast<bool>(files.saves.remove(Shell::RELAUNCH_MARKER)), c.restarts);
  }
}

TEST_F(InTheShell, AHiddenWindowIsUpdatedButNotDrawn) {
  // Asking for a restart in the first update ends the loop after one frame, so the reports are
  // those of a single frame.
  lua("hook('core.update', function() tell('update') game:restartWithMods() end)");
  // Hiding comes first, so the window is visible again for the tests that follow.
  for (const auto& [change, frame] : {std::pair(&SDL_HideWindow, "update"), {&SDL_ShowWindow, "update; draw"}}) {
    boot();
    lua("push({draw = function() tell('draw') end})");
    change(SDL_GL_GetCurrentWindow());
    runLoop(*shell);
    EXPECT_EQ(told(), frame);
  }
}

TEST_F(InTheShell, AShortcutBootsOnItsSlotUnlessItAsksForTheLauncher) {
  ASSERT_TRUE(GameVersion::readRevisions(Files::game()));
  for (int i = 0; i < 3; i++) ASSERT_TRUE(Slots().create());
  // The first start makes slot2 active. The second asks for slot3 but also for the launcher, so
  // slot2 has to stay.
  for (const Arguments& arguments :
       {Arguments{"--game=x", "--slot=2"}, Arguments{"--game=x", "--slot=3", "--launcher"}}) {
    chooseFirstScreen(shell.emplace(Configuration{.arguments = arguments}));
    EXPECT_EQ(Slots().active(), "slot2") << arguments[1];
    EXPECT_FALSE(closeWindow().restart);
  }
}

TEST_F(InTheShell, AGameIsReadyWithAllServicesAndNoScreen) {
  // Listening begins before the boot, or both events would be missed. The chain of `and` gives
  // true only if every service named is there; the 0 is the number of screens.
  lua(R"(
    on('save.created', function(event) tell('created', event.save.version) end)
    on('game.ready', function()
      tell('ready', #game.stack.states, game.data and game.input and game.renderer and game.fixedStep and game.overworld and true)
    end))");
  boot({.speedOverride = 20});
  EXPECT_EQ(told(), "created oxa; ready 0 true");
  EXPECT_EQ(lua("return game:logicSpeed()").integer(), 20);
}

TEST_F(InTheShell, AnEndedGameLeavesNothingToTheNext) {
  play();
  // The globals hold on to the old tables, so the test sees whether they were emptied and not just
  // let go. The parked field is one that the game didn't make itself and must vanish too.
  lua(R"(
    old, oldData, game.parked = game, game.data, 1
    push({exit = function() tell('lower') end})
    push({exit = function() tell('upper') error('stuck') end}))");
  // Screens leave from the top down, and the error raised by the upper one must not keep the lower
  // one from its exit.
  shell.reset();
  EXPECT_EQ(told(), "upper; lower");
  // A save through the old game must fail, or it could write over the next one's.
  EXPECT_TRUE(lua("return next(old) == nil and oldData.maps == nil and not pcall(old.writeSave, old)").isTrue());
  EXPECT_FALSE(Runtime::hooks());
  EXPECT_FALSE(Files::game().info("data/generated/maps.lua"));

  play();
  EXPECT_TRUE(lua("return game ~= old and game.stack:top() == game.overworld").isTrue());
  picture();
}

TEST_F(InTheShell, AnUnreviewedModIsRememberedBeyondItsSession) {
  EXPECT_FALSE(DISTRUSTED_AT_START);
  boot();
  ProcessTrust::markUnreviewedMod();
  boot();
  EXPECT_TRUE(ProcessTrust::requiresFreshOnline());
}

TEST_F(InTheShell, ABootThatFailsIsEndedAllTheSame) {
  // The saves folder has no game data in it, so the boot throws partway. What it had mounted by
  // then must be gone afterwards.
  const TempVariable nowhere("OSTREVAN_DATA_DIR", files.saves.folder());
  EXPECT_THROW(boot(), Error);
  EXPECT_FALSE(Files::game().info("data/generated/maps.lua"));
}

TEST_F(InTheShell, ModsWrapTheUpdateAndABackendBracketsTheFrame) {
  struct Backend : HostDisplay::Backend {
    std::function<void(std::string)> tell;
    void update(double) override { tell("time"); }
    void beginFrame(const char* kind, Mode&) override { tell(std::string("begin ") + kind); }
    void endFrame(const char*, Mode&) override { tell("end"); }
  };
  const auto backend = std::make_shared<Backend>();
  // The backend reports through Lua as well, which puts its calls and those of the screen into one
  // ordered list.
  backend->tell = [&](const std::string& what) { lua("tell('" + what + "')"); };
  play();
  lua(R"(
    hook('core.update', function(next, game, dt) return next(game, dt * 2) end)
    push({update = function() tell('step') end, draw = function() tell('draw') end}))");
  // Set after play, so that the frames of the boot aren't reported.
  HostDisplay::setBackend(backend);
  // The hook doubles 1.5 steps to 3, hence three reports of a step, while the backend is told the
  // time once.
  shell->update(1.5 / 60);
  picture();
  // The backend is shared by the process and its function refers to this test, so it has to be
  // taken out before the test ends.
  HostDisplay::setBackend({});
  EXPECT_EQ(told(), "time; step; step; step; begin game; draw; end");
}

TEST_F(InTheShell, OnlyADriverGetsAFileByCapturePath) {
  play();
  // No driver runs here. The request is cleared like an answered one, but no file may appear.
  lua("game.capturePath = '" + files.saves.pathOf("taken.png") + "'");
  picture();
  EXPECT_TRUE(lua("return game.capturePath").absent());
  EXPECT_FALSE(files.saves.info("taken.png"));
}

TEST_F(InTheShell, TheMusicRestsWhileTheSystemHasTakenTheOutputAndGoesOnAfterwards) {
  ASSERT_TRUE(SoundOutput::openByHand());
  play();
  lua("hook('music.volume', function(next, _, now) tod = now.tod return next() end)");
  const auto soundsAfter = [&](SDL_EventType happened) {
    SDL_Event event{.type = happened};
    SDL_PushEvent(&event);
    deliverEvents();
    // Sound queued before the event would still be heard, so it is mixed and dropped first. Two
    // frames may then queue new music, and samples of 100 or less count as silence.
    SoundOutput::mix(8 * SoundData::RATE);  // all that was queued
    frames(2);
    SoundData heard = SoundOutput::mix(SoundData::RATE / 2);
    return std::ranges::any_of(heard.samples(), [](int sample) { return std::abs(sample) > 100; });
  };
  EXPECT_FALSE(soundsAfter(SDL_APP_DIDENTERBACKGROUND));
  EXPECT_TRUE(soundsAfter(SDL_APP_DIDENTERFOREGROUND));
  EXPECT_EQ(lua("return tod").text(), "DAY");
  // The game goes before the output that it plays on.
  shell.reset();
  SoundOutput::close();
}

}  // namespace
}  // namespace kirvane
