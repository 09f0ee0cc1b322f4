/*
 * Feeds keyboard, pointer, device and focus events into a booted game and checks who takes them:
 * the display options, the game's buttons, the screen on top or a mod's hook. Keys and pointers go
 * straight to the shell, while a plugged device is set first and its events are then delivered.
 * Results come back as stored options, as what Lua told, or as whether a button is held.
 */
#include "app/Booted.h"
#include "app/Plugged.h"
#include "base/text/Format.h"
#include "render/color/PaletteFX.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

class Routing : public Booted {
 protected:
  void SetUp() override {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    TestWindow::resize({640, 576});
    play();
  }
  // In the order of the names below, '2 1 oxapp 1 0' is overworld speed 2, battle speed 1, colours
  // oxapp, tilt 1 and zoom 0.
  std::string stored() const {
    const Table options = storedOptions();
    return formatText("%s %s %s %s %s", options.get("speedOverworld"_n), options.get("speedBattle"_n),
                      options.get("colors"_n), options.get("tilt"_n), options.get("zoom"_n));
  }
  bool held(const std::string& button) {
    frames(1);
    return lua("return game.input:isDown('" + button + "')").isTrue();
  }
  void set(const Plugged& device, int button, bool down) {
    device.set(button, down);
    deliverEvents();
  }
  void listenToPointers() {
    lua("hook('input.pointer', function(_, _, e) tell(e.phase, e.source, e.id, e.x, e.dx, e.button) end)");
  }
};

TEST_F(Routing, DisplayKeysAreStoredAtOnce) {
  const std::pair<const char*, const char*> cases[] = {{"1", "2 1 gbc 0 0"},   {"2", "2 1 oxapp 0 0"},
                                                       {"3", "2 1 oxapp 1 0"}, {"4", "2 1 oxapp 1 1"},
                                                       {"=", "2 1 oxapp 1 2"}, {"-", "2 1 oxapp 1 1"}};
  // One game runs through all six rows, so each expected text includes what the keys before it
  // did.
  for (const auto& [pressed, expected] : cases) {
    key(pressed);
    EXPECT_EQ(stored(), expected) << pressed;
  }
  // The zoom is 1 here, and three steps down stop at 0. The press with its second field true steps
  // nothing, and with a battle on top the last one moves the battle speed from 100 to 200, so the
  // overworld speed stays 2.
  shell->handle(event::WheelMoved{0, -3});
  shell->handle(event::KeyPressed{"1", true});
  lua("push({isBattle = true}) game.save.options.speedBattle = 100");
  key("1");
  EXPECT_EQ(stored(), "2 200 oxapp 1 0");
}

TEST_F(Routing, TheColourKeyEndsAPaletteOfThePlayersOwn) {
  lua("game.save.options.palette = 'p:HANDHELD/SEPIA' game:applyOptions()");
  ASSERT_TRUE(PaletteFX::customRamp());
  key("2");
  EXPECT_FALSE(PaletteFX::customRamp());
  EXPECT_EQ(storedOptions().get("palette"_n).text("absent"), "");
}

TEST_F(Routing, DisplayKeysOutliveAModThatTakesTheOptionsAway) {
  lua("game.save.options = nil");
  for (const char* pressed : {"1", "2", "3", "4"}) key(pressed);
  EXPECT_EQ(PaletteFX::mode(), "gbc");
}

TEST_F(Routing, StepsOfAnySizeEndOnALevel) {
  // The speed wraps round: two steps of 2147483647 make 4294967294, which leaves 2 over when
  // divided by the eleven levels, so 1 becomes 3. The zoom ends at 4.
  lua("for _ = 1, 2 do game:_cycleSpeed(2 ^ 31 - 1) game:zoomStep(2 ^ 31 - 1) end");
  EXPECT_EQ(stored(), "3 1 gbc 0 4");
}

TEST_F(Routing, ARefusedDisplayKeyIsNoButtonEither) {
  // Key 4 has three takers: the display, the pipeline's hotkey and button a. The transition makes
  // the display refuse it, and the refused key must not pass on to the other two. Key 5 is bound
  // to b alone and gets through.
  lua(R"(game.input:applyBindings({a = {key = '4'}, b = {key = '5'}})
         game.data.render_pipelines = {mine = {hotkey = '4', present = function() end, gate = function() return true end}}
         game.overworld.transitioning = true)");
  for (const char* pressed : {"1", "2", "3", "4", "5", "-", "="}) shell->handle(event::KeyPressed{pressed});
  EXPECT_EQ(stored(), "1 1 gbc 0 0");
  EXPECT_TRUE(storedOptions().table("pipelines"_n).empty());
  EXPECT_FALSE(held("a"));
  EXPECT_TRUE(held("b"));
}

TEST_F(Routing, AWorldPipelineTakesItsKeyAndTheTiltGoes) {
  lua("game.data.render_pipelines = {cubes = {hotkey = '5', drawWorld = function() end}}");
  key("3");
  key("5");
  EXPECT_EQ(stored(), "1 1 gbc 0 0");
  EXPECT_EQ(storedOptions().table("pipelines"_n).get("cubes"_n).integer(), 1);
}

TEST_F(Routing, ACapturingScreenOwnsPressesButNotReleases) {
  shell->handle(event::KeyPressed{"z"});
  lua("push({onKeyPressed = function(_, key) tell(key) end, onKeyReleased = function(_, key) tell('-' .. key) end})");
  key("1");
  EXPECT_TRUE(held("a"));
  // The screen hears this release, but the game must get it too: z went down before the screen
  // came, and a would otherwise stay held.
  shell->handle(event::KeyReleased{"z"});
  EXPECT_FALSE(held("a"));
  EXPECT_EQ(told(), "1; -1; -z");
  EXPECT_EQ(stored(), "1 1 gbc 0 0");
}

TEST_F(Routing, ShouldersSetTheSpeedAndSelectMakesChords) {
  const Plugged pad(SDL_JOYSTICK_TYPE_GAMECONTROLLER);
  deliverEvents();
  set(pad, SDL_CONTROLLER_BUTTON_LEFTSHOULDER, true);
  // One step back from 1 wraps round to the last level, 200.
  EXPECT_EQ(stored(), "200 1 gbc 0 0");
  set(pad, SDL_CONTROLLER_BUTTON_BACK, true);
  set(pad, SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, true);
  set(pad, SDL_CONTROLLER_BUTTON_B, true);
  // BACK is still down, so the buttons after it make chords: the tilt goes to 1, the speed stays
  // 200 and B does not count as b.
  EXPECT_EQ(stored(), "200 1 gbc 1 0");
  EXPECT_FALSE(held("b"));

  lua("game.input:applyBindings({up = {key = '5'}})");
  set(pad, SDL_CONTROLLER_BUTTON_Y, true);
  EXPECT_FALSE(held("up")) << "nobody would release it";
}

TEST_F(Routing, AScreenThatRebindsHearsWhatTheGameWouldTakeForItself) {
  const Plugged pad(SDL_JOYSTICK_TYPE_GAMECONTROLLER);
  deliverEvents();
  lua("push({onKeyPressed = function() end, onHotkeyPressed = function(_, what) tell(what) end})");
  key("f1");
  set(pad, SDL_CONTROLLER_BUTTON_LEFTSHOULDER, true);
  EXPECT_EQ(told(), "f1; leftshoulder");
  EXPECT_EQ(stored(), "1 1 gbc 0 0");
}

TEST_F(Routing, TheQuitChordOfEitherKindOfDeviceClosesTheGame) {
  const auto quitsWithin = [this](double seconds) {
    shell->update(seconds);
    const auto event = nextEvent();
    return event && std::holds_alternative<event::Quit>(*event);
  };
  const std::tuple<SDL_JoystickType, int, int> chords[] = {
      {SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_BUTTON_START, SDL_CONTROLLER_BUTTON_BACK},
      {SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_BUTTON_START, SDL_CONTROLLER_BUTTON_GUIDE},
      {SDL_JOYSTICK_TYPE_FLIGHT_STICK, 8, 7}};
  for (const auto& [type, first, second] : chords) {
    const Plugged device(type);
    deliverEvents();
    set(device, first, true);
    // One button alone never counts, however long it is held. The time starts with the second one:
    // 4 seconds are too short, and 1 more, 5 in all, closes the game.
    EXPECT_FALSE(quitsWithin(6)) << second;
    set(device, second, true);
    EXPECT_FALSE(quitsWithin(4)) << second;
    EXPECT_TRUE(quitsWithin(1)) << second;
  }
}

TEST_F(Routing, AScreenHearsAGamepadByNameAndOtherDevicesByNumber) {
  lua(R"(push({onGamepadPressed = function(_, button) tell(button) end,
               onJoystickPressed = function(_, number) tell(number) end}))");
  for (const auto& [type, heard] :
       {std::pair(SDL_JOYSTICK_TYPE_GAMECONTROLLER, "a"), {SDL_JOYSTICK_TYPE_FLIGHT_STICK, "1"}}) {
    const Plugged device(type);
    deliverEvents();
    set(device, 0, true);
    // The same button 0 is told as 'a' for a gamepad and as 1 for a flight stick, whose buttons
    // are counted from one.
    EXPECT_EQ(told(), heard);
    EXPECT_FALSE(held("a"));
  }
}

TEST_F(Routing, NoButtonStaysStuckAndWhatIsStillHeldComesBack) {
  std::optional<Plugged> pad(SDL_JOYSTICK_TYPE_GAMECONTROLLER);
  deliverEvents();
  set(*pad, SDL_CONTROLLER_BUTTON_B, true);
  shell->handle(event::KeyPressed{"z"});
  shell->handle(event::FocusChanged{false});
  EXPECT_FALSE(held("a") || held("b"));
  // Both buttons were let go with the focus. The pad's B is still down and comes back, but the key
  // z does not, though no release of it was handled.
  shell->handle(event::FocusChanged{true});
  EXPECT_TRUE(!held("a") && held("b"));
  pad.reset();
  deliverEvents();
  EXPECT_FALSE(held("b"));
}

TEST_F(Routing, ModsHearEachPointerOnceAndAlwaysItsEnd) {
  shell->handle(event::TouchPressed{{7, 1, 1}});
  EXPECT_TRUE(lua("return game.modPointers").absent()) << "nobody listens";
  listenToPointers();
  // Left out of what is told are the release of finger 7, whose press nobody heard, the release of
  // mouse button 3, which was never pressed, and the mouse press with its last field true. Hiding
  // the window cancels finger 8 at its last x, 24, so its later release is not told either.
  for (const Event& event : std::initializer_list<Event>{
           event::TouchReleased{{7}}, event::MouseMoved{5, 0, 2}, event::MousePressed{5, 0, 1},
           event::MousePressed{6, 0, 2}, event::MouseReleased{6, 0, 1}, event::MouseReleased{6, 0, 2},
           event::MouseReleased{6, 0, 3}, event::TouchPressed{{8, 20}}, event::MousePressed{20, 0, 1, true},
           event::TouchMoved{{8, 24, 0, 4}}, event::VisibilityChanged{false}, event::TouchReleased{{8}}})
    shell->handle(event);
  EXPECT_EQ(told(),
            "moved mouse mouse 5 2 nil; pressed mouse mouse 5 0 1; pressed mouse mouse 6 0 2; "
            "released mouse mouse 6 0 1; released mouse mouse 6 0 2; "
            "pressed touch 8 20 0 nil; moved touch 8 24 4 nil; cancelled touch 8 24 0 nil");
  EXPECT_TRUE(lua("return game.modPointers").absent());
}

TEST_F(Routing, TheLeftButtonStandsInForAFinger) {
  boot({.mouseTouch = true});
  listenToPointers();
  for (const Event& event :
       std::initializer_list<Event>{event::MouseMoved{1}, event::MousePressed{2, 0, 2}, event::MousePressed{3},
                                    event::MouseMoved{10, 0, 99}, event::MouseReleased{10}})
    shell->handle(event);
  // Moves before the press and the other button are not told. The dx of 7 is reckoned from the
  // positions, 10 - 3, and not taken from the event's 99.
  EXPECT_EQ(told(), "pressed mouse mouse 3 0 nil; moved mouse mouse 10 7 nil; released mouse mouse 10 0 nil");
}

}  // namespace
}  // namespace kirvane
