/*
 * Feeds keys, pads, sticks, hats, touch, scripts and a headset into one Input and checks what the
 * game sees at the next step. Events arrive between steps; next() then advances one step and
 * spells out what is held and what was newly pressed. Each trigger holds a button as a source of
 * its own, so much here turns on which source lets go and which still holds. Rebinding, resets and
 * transitions are tried while something is held, since that is where a button could stay stuck or
 * be lost.
 */
#include "input/Input.h"

#include <gmock/gmock.h>

#include "host/Event.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

struct InputTest : testing::Test {
  TestGame game;
  // This is the game's own Input, so calls from Lua through game.input and direct calls act on the
  // same state.
  Input& input = game.input();

  // The next step: the names of what is held, and in capitals of what was newly pressed.
  std::string next() {
    input.step();
    std::string seen;
    for (Button button : BUTTONS) {
      std::string name = buttonName(button);
      if (input.isDown(button)) seen += " " + name;
      for (char& c : name) c += 'A' - 'a';
      if (input.wasPressed(button)) seen += " " + name;
    }
    // Cuts the leading space. An empty string has none, and substr(1) would throw on it.
    return seen.empty() ? seen : seen.substr(1);
  }
};

TEST_F(InputTest, APressThatIsLetGoBetweenTwoStepsCountsOnce) {
  input.keypressed("z");
  input.keyreleased("z");
  EXPECT_EQ(next(), "A");
  EXPECT_EQ(next(), "");
}

TEST_F(InputTest, AButtonIsHeldWhileAnySourceHoldsItAndEachNewSourcePressesIt) {
  input.keypressed("w");
  EXPECT_EQ(next(), "up UP");
  // A key that repeats while held is no new source, so it does not press again.
  input.keypressed("w");
  EXPECT_EQ(next(), "up");
  input.gamepadpressed("dpup");
  EXPECT_EQ(next(), "up UP");
  input.keyreleased("w");
  input.keyreleased("up");
  EXPECT_EQ(next(), "up");
  input.gamepadreleased("dpup");
  EXPECT_EQ(next(), "");
}

TEST_F(InputTest, ModsAndDriversPressByName) {
  game.lua("game.input:sourcePress('a', 'mod:demo:1') game.input:sourcePress('turbo', 'mod:demo:2')");
  EXPECT_EQ(next(), "a A");
  EXPECT_TRUE(game.lua("return game.input:isDown('a') and game.input:wasPressed('a')").isTrue());
  EXPECT_TRUE(game.lua("return game.input:isDown('turbo')").isFalse());
  game.lua("game.input:sourceRelease('a', 'mod:demo:1') table.insert(game.input.pressQueue, 'b')");
  EXPECT_EQ(next(), "b B");
  // The name put in the queue also made b held, and no source will let go of it, so the state is
  // cleared by hand.
  game.lua("game.input.state.b = false game.input:overlayPressed('left')");
  EXPECT_EQ(next(), "left LEFT");
  EXPECT_TRUE(input.isTouchDown(Button::left));
}

TEST_F(InputTest, TheStickHoldsOneDirectionAndDoesNotFlutter) {
  struct Case {
    double x, y;
    const char* expected;
  };
  // The cases build on each other. From rest 0.4 is too little and 0.6 presses, but then 0.4 still
  // holds and only 0.29 lets go. With both axes pushed the larger one wins, and at 0.6 against 0.6
  // the horizontal one does.
  for (const Case& c : {Case{0.4, 0, ""}, Case{0.6, 0, "right RIGHT"}, Case{0.4, 0, "right"}, Case{0.29, 0, ""},
                        Case{0.6, -0.6, "right RIGHT"}, Case{0.6, 0.9, "down DOWN"}, Case{0, 0.2, ""}}) {
    input.rawAxis(1, c.x);
    input.gamepadaxis("lefty", c.y);
    input.gamepadaxis("rightx", -1);
    EXPECT_EQ(next(), c.expected) << c.x << ", " << c.y;
  }
}

// A worn stick on the table, or a friend who lets go, stops nobody.
TEST_F(InputTest, WhatOnePadDoesLeavesWhatAnotherHolds) {
  constexpr int MINE = 1, WORN = 2;
  const auto axis = [&] { return game.lua("return game.input.stickAxis.x").number(); };
  input.gamepadaxis("leftx", 1, MINE);
  input.gamepadaxis("leftx", 0.01, WORN);
  EXPECT_EQ(next(), "right RIGHT");
  EXPECT_EQ(axis(), 1);
  for (const int pad : {MINE, WORN}) {
    input.gamepadpressed("dpup", pad);
    input.rawPressed(1, pad);
    input.rawHat(1, "d", pad);
  }
  next();
  input.gamepadreleased("dpup", WORN);
  input.rawReleased(1, WORN);
  input.rawHat(1, "c", WORN);
  EXPECT_EQ(next(), "up down right a");
  // Each pad has its own stick direction, so left joins the other pad's right. The axis value
  // follows the latest real push, -0.7, even though the other stick still stands at 1.
  input.gamepadaxis("leftx", -0.7, WORN);
  EXPECT_EQ(next(), "up down left LEFT right a");
  EXPECT_EQ(axis(), -0.7);
}

// Its buttons are only numbers, so no screen shows what it would lose.
TEST_F(InputTest, APadWithoutNamesKeepsEveryButtonWhenOneIsRebound) {
  struct Case {
    const char* bindings;
    Button first, second;
  };
  // Buttons 1 and 2 start as a and b. When b takes 1, a gets 2 in exchange. A lone row that gives
  // 1 to up is not followed, as a would be left without a button.
  for (const Case& c :
       {Case{"{b = {pad = 'joy1'}}", Button::b, Button::a}, Case{"{a = {pad = 'joy2'}}", Button::b, Button::a},
        Case{"{a = {pad = 'joy2'}, b = {pad = 'joy1'}}", Button::b, Button::a},
        Case{"{a = {pad = 'joy3'}}", Button::a, Button::b}, Case{"{up = {pad = 'joy1'}}", Button::a, Button::b}}) {
    input.applyBindings(Table(game.lua(std::string("return ") + c.bindings)));
    input.rawPressed(1);
    EXPECT_TRUE(input.isDown(c.first)) << c.bindings;
    // Without this the first button would stay held into the second check.
    input.reset();
    input.rawPressed(2);
    EXPECT_TRUE(input.isDown(c.second)) << c.bindings;
    input.reset();
  }
}

// Whatever the order of the rows, and on both kinds of pad.
TEST_F(InputTest, APadHasAllButtonsThatTheRowsShowAndEachOtherOneThatItHad) {
  const std::pair<const char*, std::vector<std::pair<const char*, const char*>>> cases[] = {
      {"{a = {pad = 'joy3'}, up = {pad = 'joy1'}}", {{"1", "UP"}, {"2", "B"}, {"3", "A"}, {"a", "A"}, {"dpup", "UP"}}},
      // A handheld whose cross has numbers.
      {R"({up = {pad = 'joy7'}, down = {pad = 'joy8'}, left = {pad = 'joy9'}, right = {pad = 'joy10'},
           start = {pad = 'joy13'}, select = {pad = 'joy14'}})",
       {{"7", "UP"}, {"8", "DOWN"}, {"9", "LEFT"}, {"10", "RIGHT"}, {"13", "START"}, {"14", "SELECT"}, {"1", "A"}}},
      {"{up = {pad = 'a'}, a = {pad = 'joy1'}}", {{"a", "UP"}, {"dpup", "A"}, {"1", "A"}}},
      {"{b = {pad = 'a'}, a = {pad = 'joy1'}}", {{"a", "B"}, {"b", "A"}}},
  };
  for (const auto& [bindings, presses] : cases) {
    input.applyBindings(Table(game.lua(std::string("return ") + bindings)));
    for (const auto& [trigger, expected] : presses) {
      // atoi gives 0 for a name, and numbers start at 1, so 0 marks a named button.
      if (const int number = std::atoi(trigger)) {
        input.rawPressed(number);
        input.rawReleased(number);
      } else {
        input.gamepadpressed(trigger);
        input.gamepadreleased(trigger);
      }
      EXPECT_EQ(next(), expected) << bindings << " " << trigger;
    }
  }
}

TEST_F(InputTest, EveryChangeOfAHatPressesAnew) {
  input.rawHat(1, "ru");
  EXPECT_EQ(next(), "up UP right RIGHT");
  // The new position is pressed as a whole: up was held already and still counts as pressed again.
  input.rawHat(1, "u");
  EXPECT_EQ(next(), "up UP");
  input.rawHat(1, "c");
  EXPECT_EQ(next(), "");
}

TEST_F(InputTest, ARebindAddsATriggerAndTakesItFromItsOldButton) {
  // A row may be a table or just a key's name, and the number 7 is ignored, so up keeps its arrow
  // key. The row for a adds q without removing return, but z moves from a to b.
  input.applyBindings(Table(game.lua("return {a = {key = 'q'}, b = {key = 'z', pad = 'joy1'}, start = 'p', up = 7}")));
  for (auto [key, expected] : {std::pair{"q", "A"}, {"return", "A"}, {"z", "B"}, {"p", "START"}, {"up", "UP"}}) {
    input.keypressed(key);
    input.keyreleased(key);
    EXPECT_EQ(next(), expected) << key;
  }
  input.rawPressed(1);
  EXPECT_EQ(next(), "b B");
  input.rawPressed(2);
  EXPECT_EQ(next(), "a A b") << "the two have changed places";
  input.init();
  input.keypressed("q");
  EXPECT_EQ(next(), "");
}

TEST_F(InputTest, AKeyThatIsReboundWhileItIsHeldStillLetsGo) {
  input.keypressed("x");
  input.gamepadpressed("a");
  next();
  // A release must reach the button that was pressed, not the one now bound. Looked up anew, x
  // would release a and leave b held, and q would release nothing.
  input.applyBindings(Table(game.lua("return {a = {key = 'x'}, b = {pad = 'a'}, up = 'q'}")));
  input.keypressed("q");
  input.applyBindings(Table(game.lua("return {a = {key = 'x'}, b = {pad = 'a'}}")));
  input.keyreleased("x");
  input.keyreleased("q");
  input.gamepadreleased("a");
  EXPECT_EQ(next(), "UP");
}

TEST_F(InputTest, TheResetChordNeedsSixteenStepsWithoutADirection) {
  auto stepsUntilReset = [&](int most) {
    for (int i = 1; i <= most; i++)
      if (input.softResetStep()) return i;
    return 0;
  };
  for (Button button : {Button::a, Button::b, Button::start, Button::select}) game.hold(button);
  EXPECT_EQ(stepsUntilReset(10), 0);
  game.hold(Button::left);
  EXPECT_EQ(stepsUntilReset(20), 0);
  // The count starts over: the ten steps before the direction do not shorten the sixteen after it.
  game.release(Button::left);
  EXPECT_EQ(stepsUntilReset(20), 16);
}

TEST_F(InputTest, TheCaptureListsUnboundTriggersTooUntilAReset) {
  input.armCapture();
  input.keypressed("f7");
  input.rawReleased(3);
  input.rawHat(1, "u");
  game.globals.set("list"_n, input.takeCaptureEvents());
  EXPECT_EQ(game.lua("local t = '' for _, e in ipairs(list) do t = t .. e.kind .. e.phase .. e.value .. ' ' end "
                     "return t")
                .text(),
            "keypressedf7 joyreleased3 ");
  // Taking the events empties the list but leaves the capture armed, hence an empty table; after
  // the reset there is none at all.
  EXPECT_EQ(input.takeCaptureEvents().length(), 0);
  input.reset();
  input.keypressed("f7");
  EXPECT_TRUE(input.takeCaptureEvents().absent());
  EXPECT_EQ(next(), "");
}

TEST(GamepadMapTest, TheFaceButtonsSwapOnTheConsoleHost) {
  const GamepadMap desktop(false), console(true);
  EXPECT_EQ(desktop.mapGamepadButton("a"), Button::a);
  EXPECT_EQ(console.mapGamepadButton("a"), Button::b);
  EXPECT_EQ(console.displayChordDigit("b"), "2");
  EXPECT_EQ(desktop.displayChordDigit("start"), std::nullopt);
  EXPECT_EQ(desktop.mapLauncherButton("x"), "x");
  EXPECT_EQ(console.mapLauncherButton("x"), "y");
  EXPECT_EQ(console.mapRawToGamepadButton(8), "start");
  Input input(console);
  input.rawPressed(1);
  EXPECT_TRUE(input.isDown(Button::b));
}

TEST(GamepadMapTest, KnowsAMotionSensorByItsName) {
  EXPECT_TRUE(GamepadMap::isAccelerometer("Android ACCELEROmeter"));
  EXPECT_FALSE(GamepadMap::isAccelerometer("Arcade stick"));
}

constexpr unsigned VR_UP = 0x01, VR_A = 0x10, VR_SELECT = 0x80;

TEST_F(InputTest, AHeadsetsControlThatIsHeldThroughATransitionMustBeLetGoFirst) {
  input.applyVRState(VR_UP | VR_SELECT);
  EXPECT_EQ(next(), "up UP select SELECT");
  input.resetForTransition();
  // The state holds all controls at once, so SELECT, missing here, counts as let go and may press
  // again later. UP has been held throughout and stays silent until the state of 0.
  input.applyVRState(VR_UP | VR_A);
  EXPECT_EQ(next(), "a A");
  input.suppressVRState(VR_A);
  input.applyVRState(VR_UP | VR_A | VR_SELECT);
  EXPECT_EQ(next(), "select SELECT");
  input.applyVRState(0);
  input.applyVRState(VR_UP | VR_A);
  EXPECT_EQ(next(), "up UP a A");
}

TEST_F(InputTest, WhatAHeadsetTakesForItselfLeavesOtherSourcesAlone) {
  input.applyVRState(VR_UP | VR_A);
  input.gamepadaxis("leftx", 1);
  input.keypressed("down");
  input.setVRNavigationEnabled(false);
  input.applyVRState(VR_UP | VR_A);
  // Turning navigation off drops the headset's up and also the stick's right, while the key's down
  // and the headset's a remain.
  EXPECT_EQ(next(), "down DOWN a A");
  input.keypressed("z");
  // This clears the press already seen in this step. The press from z is still waiting, so the
  // next step reports A again.
  input.consumeVRButton(Button::a);
  EXPECT_FALSE(input.wasPressed(Button::a));
  EXPECT_EQ(next(), "down a A");
}

}  // namespace
}  // namespace kirvane
