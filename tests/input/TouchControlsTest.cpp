/*
 * Checks the on-screen pad from its stored options and default layouts to fingers on the built-in
 * controls and on skins. Fingers go in through land, slide and lift; the results are read from the
 * buttons held in the game, the hotkeys and keys noted in told, and the vibrations noted in
 * buzzes. The window is 800 by 400 unless a test resizes it, so skin coordinates are fractions of
 * that size.
 */
#include "input/touch/TouchControls.h"

#include <gmock/gmock.h>

#include "base/text/DataText.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "base/text/Json.h"
#include "host/Event.h"
#include "input/touch/Haptics.h"
#include "support/TestGame.h"
#include "support/TestHost.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

// The result is dereferenced without a check, so the text has to be a valid literal.
Table literal(const std::string& text) {
  return *DataText::read("return " + text);
}

TEST(PadOptions, GarbageIsDroppedFieldByField) {
  // A number is no valid switch, so enabled falls back to true. The scale of 5 is cut to 1.6 and
  // the place of a to (1, 0), while b goes because its x is text, and c goes although its numbers
  // are in range. Places and scale given outside layouts end up under portrait.
  const auto config = TouchControlsConfig::normalizeConfig(literal(R"({enabled = 0, skin = 3, scale = 5,
    positions = {a = {x = 1.7, y = -0.2}, b = {x = "3", y = 1}, c = {x = 0, y = 0}}, layouts = {landscape = {scale = "big"}}})"));
  EXPECT_EQ(Json::encode(config.record()),
            R"({"enabled":true,"layouts":{"landscape":{"scale":1},)"
            R"("portrait":{"positions":{"a":{"x":1,"y":0}},"scale":1.6000000000000001}}})");
  EXPECT_EQ(Haptics::hapticLabel("medium") + Haptics::cycleHaptics("strong") + Haptics::cycleHaptics("off", -1) +
                Haptics::normalizeHaptics(4),
            "NORMALoffstronglight");
}

TEST(PadLayouts, FollowTheShapeOfTheWindow) {
  const auto places = [](Rect usable, int generation) {
    return joinedBy(" ", PadLayout::defaultLayout(usable, 1, generation).zones,
                    [](const PadZone& zone) { return formatText("%.0f,%.0f", zone.middle.x, zone.middle.y); });
  };
  // The first zone sits 84 from the left and 84 from the bottom in both shapes: 400 - 316 and 800
  // - 716. The last two move from the upper right in the wide window to the bottom in the tall
  // one. With generation 2 the zones stand about 56 farther from their edges, such as 140 instead
  // of 84.
  EXPECT_EQ(places({0, 0, 800, 400}, 1), "84,316 749,274 684,349 753,47 698,47");
  EXPECT_EQ(places({0, 0, 400, 800}, 1), "84,716 349,674 284,749 224,745 176,745");
  EXPECT_EQ(places({0, 0, 800, 400}, 2), "140,260 694,219 628,294 697,103 642,103");
}

class Pad : public testing::Test {
 protected:
  Pad() {
    TestWindow::resize({800, 400});
    pad.init(game);
    const auto tell = [this](const Value& what, bool down) { told.push_back((down ? "+" : "-") + what.text()); };
    pad.setHotkeyHandler(Function([=, this](const Values& given) {
      tell(given[0], given[1].truthy());
      // Runs in the middle of a press, after it was noted, so that a test can change the pad while
      // the pad is still handling that touch.
      if (given[1].truthy() && onHotkey) onHotkey();
      return Values{};
    }));
    for (const bool down : {true, false})
      game.face().set(down ? "keypressed"_n : "keyreleased"_n, Function([=](const Values& given) {
                        tell(given[1], down);
                        return Values{};
                      }));
  }
  void wear(const std::string& pages) {
    files.saves.put("skins/test/skin.lua", "return {pages = {" + pages + "}}");
    pad.applyOptions(literal("{touchControls = {skin = 'test'}}"));
  }
  // The offsets are fractions of the zone's width, also for the vertical one; 0.5 to the right is
  // the edge of the zone.
  Point at(PadControl control, double right = 0, double down = 0) {
    const auto [middle, width] = pad.layout().zones[control];
    return {middle.x + right * width, middle.y + down * width};
  }
  bool land(int finger, Point point) { return pad.touchpressed(finger, point.x, point.y); }
  void slide(int finger, Point point) { pad.touchmoved(finger, point.x, point.y); }
  void lift(int finger) { pad.touchreleased(finger, 0, 0); }
  std::string held() {
    std::string names;
    for (Button button : BUTTONS) names += game.input().isTouchDown(button) ? buttonName(button) : "";
    return names;
  }

  TempGameFiles files;
  std::vector<double> buzzes;
  // Stands before game and pad so that both are built while the system is already Android. The
  // vibration callback writes to buzzes, which is declared earlier and so outlives it.
  TempHost phone{{.system = "Android", .vibrate = [this](double seconds) { buzzes.push_back(seconds); }}};
  TestGame game;
  TouchControls pad;
  std::vector<std::string> told;
  std::function<void()> onHotkey;
};

TEST_F(Pad, AButtonIsHeldUntilItsLastFingerLifts) {
  // The touch area ends between 0.64 and 0.66 of the width from the middle. A finger that landed
  // outside is not adopted when it slides in later.
  EXPECT_FALSE(land(1, at(PadControl::a, 0, -0.66)));
  slide(1, at(PadControl::a));
  EXPECT_EQ(held(), "");
  EXPECT_TRUE(land(2, at(PadControl::a, 0, -0.64)) && land(3, at(PadControl::a)));
  // Finger 3 keeps hold of a even over b, so a stays down when finger 2 lifts. The second finger
  // on a button that is already down causes no further vibration.
  slide(3, at(PadControl::b));
  lift(2);
  EXPECT_EQ(held(), "a");
  lift(3);
  EXPECT_EQ(held(), "");
  EXPECT_THAT(buzzes, ElementsAre(0.012));
}

TEST_F(Pad, OneFingerSteersTheCrossFromAnywhere) {
  EXPECT_TRUE(land(1, at(PadControl::dpad, 0.1)));
  EXPECT_FALSE(land(2, at(PadControl::dpad, -0.4)));
  // Near the middle nothing is pressed. Otherwise the longer offset decides; the factor 0.99
  // shortens the vertical one, so 0.2 against 0.198 gives right instead of a tie. Right, up and
  // left are three changes and hence three vibrations, since staying on right adds none.
  for (const auto& [right, down, pressed] :
       {std::tuple{0.1, 0.1, ""}, {0.2, 0.2, "right"}, {0.3, 0.0, "right"}, {0.2, -0.3, "up"}, {-9.0, 2.0, "left"}}) {
    slide(1, at(PadControl::dpad, right, down * 0.99));
    EXPECT_EQ(held(), pressed);
  }
  EXPECT_EQ(buzzes.size(), 3u);
}

TEST_F(Pad, StepsAsideForAControllerAndStaysAwayWhenSwitchedOff) {
  land(1, at(PadControl::b));
  pad.noteGamepad();
  EXPECT_EQ(std::pair(held(), pad.visible()), std::pair(std::string(), false));
  // The first touch after a controller was used just brings the pad back and presses nothing.
  // Removing the controller brings it back without such a touch.
  EXPECT_FALSE(land(1, at(PadControl::b)));
  EXPECT_TRUE(pad.visible());
  pad.noteGamepad();
  pad.joystickremoved();
  EXPECT_TRUE(land(1, at(PadControl::b)));
  pad.applyOptions(literal("{touchControls = {enabled = false, skin = 'tidepool'}}"));
  EXPECT_EQ(held(), "");
  EXPECT_FALSE(land(1, at(PadControl::b)) || pad.visible() || Playfield::skinViewport({800, 400}));
}

TEST_F(Pad, IsArrangedForOneOrientationAtATime) {
  pad.applyOptions(literal("{touchControls = {positions = {a = {x = 0.5, y = 0.5}}, scale = 1.2}}"));
  pad.setControlCenter(PadControl::a, {-50, 100});
  // The middle was asked for at x = -50, but the control is held inside the window, so its left
  // edge lies at 0. It still does at the greatest scale and after the config has been read back.
  EXPECT_EQ(at(PadControl::a, -0.5), (Point{0, 100}));
  EXPECT_EQ(pad.nudgeScale(1), PadBucket::SCALE_MAX);
  pad.applyOptions(Table::make({{TouchControlsConfig::KEY, pad.config()}}));
  EXPECT_EQ(at(PadControl::a, -0.5), (Point{0, 100}));
  pad.clearPositions();
  TestWindow::resize({400, 800});
  // Clearing places touched the landscape arrangement alone: portrait still has a at half of 400
  // by 800 and its scale of 1.2.
  EXPECT_EQ(std::pair(at(PadControl::a), pad.currentBucket().scale), std::pair(Point{200, 400}, 1.2));
}

TEST_F(Pad, AFingerOnASkinSlidesFromControlToControl) {
  wear(R"({rangeMod = 2, viewport = {x = 0.5, w = 0.5}, controls = {{bind = "a|key:x|hold_fast_forward", x = 0.1},
    {bind = "b|fast_forward", x = 0.3}, {bind = "nul", x = 0.9}}})");
  EXPECT_EQ(Playfield::skinViewport({1600, 800})->rect, (Rect{800, 0, 800, 800}));
  // A control reaches 40 pixels to either side of its middle. At 140 a new finger is 60 away from
  // the first control and misses it, but with rangeMod 2 a finger already holding it keeps it up
  // to 80.
  EXPECT_FALSE(land(1, {720, 200}) || land(1, {140, 200}));
  EXPECT_TRUE(land(1, {80, 200}) && land(2, {240, 200}));
  slide(1, {140, 200});
  EXPECT_EQ(held(), "ab");
  slide(1, {240, 200});
  lift(2);
  EXPECT_EQ(held(), "b");
  // Both spellings of fast forward mean one hotkey. It is pressed once and stays down while some
  // finger holds either control, so leaving the first control releases x alone.
  EXPECT_THAT(told, ElementsAre("+x", "+fast_forward_hold", "-x"));
  pad.end();
  EXPECT_EQ(held() + told.back(), "-fast_forward_hold");
  EXPECT_FALSE(Playfield::skinViewport({1600, 800}));
}

TEST_F(Pad, AFingerThatTurnsThePageHoldsNothingUntilItMoves) {
  wear(R"({controls = {{bind = "a|overlay_next", nextTarget = "last"}}}, {controls = {{bind = "start"}}},
    {name = "last", controls = {{bind = "b"}, {bind = "overlay_previous", x = 0.1}}})");
  land(1, {400, 200});
  EXPECT_EQ(held(), "");
  slide(1, {401, 200});
  // The finger has not been lifted; moving it by one pixel lets it press what now lies beneath it.
  EXPECT_EQ(held(), "b");
  slide(1, {80, 200});
  slide(1, {400, 200});
  // Previous goes by the order of the pages: from the third to the second, not back to the first,
  // from which the finger came.
  EXPECT_EQ(held(), "start");
}

TEST_F(Pad, AHotkeyThatTakesTheSkinAwayEndsItsOwnTouch) {
  wear(R"({controls = {{bind = "a|key:x|reset|menu_toggle"}, {bind = "b"}}})");
  onHotkey = [this] { pad.applyOptions(Table::make()); };
  EXPECT_TRUE(land(1, {400, 200}));
  slide(1, {401, 200});
  lift(1);
  EXPECT_EQ(held(), "");
  // The skin vanishes while soft_reset is being pressed. What was already down is released, and
  // menu_toggle, which comes later in the same bind, is never pressed.
  EXPECT_THAT(told, ElementsAre("+x", "+soft_reset", "-x", "-soft_reset"));
}

TEST_F(Pad, ASkinThatFailsLeavesTheBuiltInPad) {
  wear("");
  EXPECT_EQ(pad.face().get("skinError"_n).text(), "skin.lua has no pages");
  EXPECT_TRUE(land(1, at(PadControl::a)));
}

TEST_F(Pad, AHeldControlWithoutAPictureForThatFades) {
  files.saves.put("skins/test/white.png", PixelData(8, 2, {255, 255, 255}).encodePng());
  wear(R"({controls = {{bind = "a", image = "white.png", alphaMod = 0.5}}})");
  const auto picture = [&] { return TestWindow::frame({800, 400}, [&] { pad.draw(); }); };
  // The picture is stretched over the control, whose right edge lies at 440. Held, white is drawn
  // at half strength over black, which gives about 128.
  EXPECT_EQ(picture().at(439, 200).red, 255);
  EXPECT_EQ(picture().at(441, 200).red, 0);
  land(1, {400, 200});
  EXPECT_NEAR(picture().at(439, 200).red, 128, 1);
}

}  // namespace
}  // namespace kirvane
