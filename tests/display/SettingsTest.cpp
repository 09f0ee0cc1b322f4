/*
 * Checks the display settings: how stored values are read, how rows cycle, and what the choices do
 * to zoom, tilt, the window and the frame rate. Most of the state sits in static modules, so the
 * tests set an option or offset, let the module apply it, and read the live value back. Stored
 * values may have the wrong type or range and must still give a usable setting. The performance
 * tier comes last, as it limits what the other options have already made live.
 */
#include <numbers>

#include "DisplayTest.h"
#include "display/DisplayOptions.h"
#include "display/Performance.h"
#include "display/Playfield.h"
#include "display/ShaderFX.h"
#include "display/Tilt.h"
#include "host/Window.h"
#include "support/TempFolder.h"
#include "support/TestPresets.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Settings = DisplayTest;

void fillAShaderSlot() {
  const TempPresets files;
  ShaderPresetEntry entry = files.entry("plain");
  must(ShaderFX::convertAndActivate("secondary", entry));
}

// Starting at 99, above the range, makes the first cycle wrap to the lowest offset; the loop then
// climbs to the highest. The scales therefore run from farthest out to nearest.
std::vector<double> scalesAt(int fitScale) {
  std::vector<double> scales;
  Zoom::offset = 99;
  do {
    Zoom::cycle(fitScale);
    scales.push_back(Zoom::scale(fitScale));
  } while (Zoom::offset < Zoom::offsetRange(fitScale).high);
  return scales;
}

TEST_F(Settings, ZoomGoesInWholeStepsAndThenInHalves) {
  // An offset is added to the fit scale down to 1, and below that each step halves, but not under
  // 0.25. At a fit of 1, offsets -3 to 1 give 0.125 raised to 0.25, then 0.25, 0.5, 1 and 2.
  EXPECT_THAT(scalesAt(1), ElementsAre(0.25, 0.25, 0.5, 1, 2));
  EXPECT_THAT(scalesAt(3), ElementsAre(0.5, 1, 2, 3, 4, 5, 6));
  EXPECT_EQ(Zoom::offsetRange(8), (Zoom::Range{-7, 8}));
  fillAShaderSlot();
  // A filled shader slot takes one step off the far end: -7 becomes -6 here, and -3 becomes -2 at
  // a fit of 1.
  EXPECT_EQ(Zoom::offsetRange(8), (Zoom::Range{-6, 8}));
  EXPECT_EQ(Zoom::offsetRange(1), (Zoom::Range{-2, 1}));
  Zoom::allowSurvey = false;
  EXPECT_THAT(scalesAt(1), ElementsAre(1, 2));
}

TEST_F(Settings, ZoomTakesItsRangeFromModsWithinReason) {
  wrap("zoom.range", "function() return unpack(answer) end");
  // Numeric strings are read and fractions cut, so 1.9 becomes 1. NaN or a table leaves that end
  // at its default, -3 or 4 for a fit of 4.
  const std::pair<const char*, Zoom::Range> cases[] = {
      {"{5, -2}", {-3, 5}}, {"{'-20', 0/0}", {-20, 4}}, {"{{}, 1.9}", {-3, 1}}};
  for (const auto& [answer, expected] : cases) {
    game.lua(std::string("answer = ") + answer);
    EXPECT_EQ(Zoom::offsetRange(4), expected);
  }
  game.lua("answer = {-math.huge, -5}");
  EXPECT_EQ(Zoom::step(-99, 4), -99);
  EXPECT_EQ(Zoom::scale(4), 0.25);
  // With this off no scale below the fit is used, whatever range the mod gave.
  Zoom::allowSurvey = false;
  EXPECT_EQ(Zoom::scale(4), 4);
}

TEST_F(Settings, ZoomIsStoredAsItWasChosenAndItsRowWraps) {
  Table options = Table::make({{"zoom"_n, -7}});
  Zoom::applyOptions(options);
  // -7 is kept as stored although the range at a fit of 2 ends at -3; the scale simply stays at
  // its floor.
  EXPECT_EQ(std::pair(Zoom::offset, Zoom::scale(2)), std::pair(-7, 0.25));
  TestWindow::resize({320, 300});
  std::vector<std::string> labels;
  // The window fits 2, so the row runs from OUT3 to IN2. The stored -7 acts as its lowest entry:
  // one step down wraps to IN2, and one up wraps back to OUT3.
  for (const int direction : {-1, 1, -1, -1, -1}) {
    Zoom::nudgeOptions(options, direction);
    labels.push_back(Zoom::offsetLabel(options.get("zoom"_n)));
  }
  EXPECT_THAT(labels, ElementsAre("IN2", "OUT3", "IN2", "IN1", "FIT"));
}

TEST_F(Settings, TheViewChangesOnlyWhileThePlayerWalksFreely) {
  const std::pair<const char*, bool> cases[] = {{"{}", true},
                                                {"{transitioning = true}", false},
                                                {"{runner = {isRunning = function() return true end}}", false},
                                                {"{runner = {isRunning = function() end}}", true},
                                                {"nil", false}};
  for (const auto& [source, open] : cases) {
    const Table overworld(game.lua(std::string("return ") + source));
    // The view may change when the first table is the overworld itself. An isRunning that returns
    // nothing counts as not running, and a nil overworld is refused even though both arguments
    // agree.
    EXPECT_EQ(Zoom::gateOK(overworld, overworld), open) << source;
    EXPECT_FALSE(Zoom::gateOK(Table::make(), overworld));
  }
}

TEST_F(Settings, TiltEasesFromWhereverItIs) {
  const auto degrees = [] { return Tilt::angle() * 180 / std::numbers::pi; };
  // Level 7 is held to 3, which is 50 degrees. An ease lasts 0.25 seconds along 3t² - 2t³, and
  // asking for 3 again doesn't restart it, so after 0.125 seconds t is 0.5 and the angle 25.
  Tilt::setLevel(7);
  Tilt::update(0.0625);
  Tilt::setLevel(3);
  Tilt::update(0.0625);
  EXPECT_DOUBLE_EQ(degrees(), 25);
  EXPECT_EQ(Tilt::cycle(), 0);
  Tilt::update(0.0625);
  // The way back starts from the 25 degrees reached, not from 50: t = 0.25 gives 0.1875 - 0.03125
  // = 0.15625 of the way to zero.
  EXPECT_DOUBLE_EQ(degrees(), 25 * (1 - 0.15625));
  EXPECT_TRUE(Tilt::active());
  Tilt::update(1);
  EXPECT_FALSE(Tilt::active());
  EXPECT_EQ(Tilt::levelLabel(4), "OFF");
}

TEST_F(Settings, TiltTipsTheGroundAboutItsMiddle) {
  for (const auto& [level, growth] : {std::pair{0, 1.0}, {1, 1.2285}, {2, 1.7707}, {3, 2.5547}}) {
    tiltTo(level);
    EXPECT_NEAR(Tilt::viewGrowth(), growth, 1e-4);
    EXPECT_EQ(Tilt::groundPoint({80, 72}, {160, 144}).y, 72);
  }
  // The loop has left level 3 set. 0.6428 is cos 50°; the far edge shrinks by 1 / (1 + sin 50° /
  // 2) = 0.7231 and the near edge grows by 1 / (1 - sin 50° / 2) = 1.6208.
  const auto corners = Tilt::meshCorners({160, 144});
  EXPECT_NEAR(corners[1].at.x, 80 + 80 * 0.7231, 0.01);
  EXPECT_NEAR(corners[3].at.y, 72 + 72 * 0.6428 * 1.6208, 0.01);
  EXPECT_TRUE(Tilt::onGround({-8, 10}, {160, 144}, 16));
  EXPECT_FALSE(Tilt::onGround({-8, 10}, {160, 144}));
}

TEST_F(Settings, ReadAnythingThatIsStored) {
  for (const auto& [stored, label] :
       {std::pair<Value, std::string>{7, "4X"}, {"2", "2X"}, {2.9, "2X"}, {-1, "OFF"}, {Table::make(), "OFF"}})
    EXPECT_EQ(FaithfulRes::label(stored), label);
  // Infinity is treated like unreadable text and gives 60, while the finite 1e300 is held to 160.
  // 67.5 lies halfway between 60 and 75 and goes down.
  for (const auto& [stored, cap] :
       {std::pair<Value, int>{"abc", 60}, {0, 30}, {1e300, 160}, {35, 30}, {67.5, 60}, {145, 144}, {INFINITY, 60}})
    EXPECT_EQ(FrameCap::normalize(stored), cap);
  // Names are matched by case, so capitals count as unknown and give the default.
  EXPECT_EQ(VideoMode::modeLabel("BORDERLESS"), "WINDOWED");
  EXPECT_EQ(Performance::label("HIGH"), "AUTO");
}

TEST_F(Settings, WrapInBothDirections) {
  // 61 is not a step of the row: it is taken as 60 first, so the next one is 75.
  EXPECT_THAT((std::array{FaithfulRes::cycle(4), FaithfulRes::cycle(0, -1), FrameCap::cycle(160),
                          FrameCap::cycle(30, -1), FrameCap::cycle(61)}),
              ElementsAre(0, 4, 30, 160, 75));
  EXPECT_THAT((std::array{VideoMode::cycle({}, -1), Letterbox::cycle({}, -1), ScreenPosition::cycle("top"),
                          Performance::cycle(9)}),
              ElementsAre("borderless", "palette", "center", "high"));
  Playfield::setSkinViewport([](Size) { return Playfield::Cutout{}; });
  // While a skin places the picture the position can't be cycled, and the stored choice stays.
  EXPECT_EQ(ScreenPosition::cycle("upper"), "upper");
  EXPECT_EQ(ScreenPosition::label("upper"), "SKIN");
}

TEST_F(Settings, AFaithfulLockHoldsTheWindowUntilItIsLifted) {
  TestWindow::resize({200, 200});
  EXPECT_FALSE(FaithfulRes::apply(0));
  EXPECT_EQ(Window::size(), (Size{200, 200}));
  Window::setSmallestSize({480, 360});
  VideoMode::apply("borderless");
  EXPECT_TRUE(Window::fullscreen());
  EXPECT_TRUE(FaithfulRes::apply(2));
  // The lock overrides the smallest size set above and also ends fullscreen.
  EXPECT_EQ(Window::size(), (Size{320, 288}));
  EXPECT_FALSE(Window::fullscreen() || Window::resizable() || FaithfulRes::scaleCap());
  Window::pretendDensity({2, 2});
  FaithfulRes::apply(2);
  // Sizes are in window units: at density 2, 160x144 units are the same 320x288 pixels.
  EXPECT_EQ(Window::size(), (Size{160, 144}));
  FaithfulRes::apply(0);
  EXPECT_TRUE(Window::resizable());
  EXPECT_EQ(Window::size(), (Size{480, 360}));
}

TEST_F(Settings, APhoneLocksItsScaleAndNotItsWindow) {
  const TempVariable mobile("OSTREVAN_FORCE_MOBILE", "1");
  TestWindow::resize({1080, 2400});
  EXPECT_TRUE(FaithfulRes::apply(3));
  EXPECT_EQ(FaithfulRes::label(3), "ON");
  // 1080 / 160 is 6.75, so 6 fits upright; on its side 1080 / 144 is 7.5, so the cap is worked out
  // anew as 7.
  EXPECT_EQ(FaithfulRes::scaleCap(), 6);
  TestWindow::resize({2400, 1080});
  EXPECT_EQ(FaithfulRes::scaleCap(), 7);
}

TEST_F(Settings, ThePictureRisesButClearsTheSafeTop) {
  // Centred, 576 in 960 leaves 192 above. "upper" takes half of that and "top" all, but the safe
  // top must stay free: 192 - 120 = 72, and 40.9 counts as 40, giving 152. The lift is not
  // negative, even when the picture is taller than the window.
  const std::tuple<const char*, double, int> cases[] = {{"center", 0, 0}, {"upper", 40, 96},  {"upper", 120, 72},
                                                        {"top", 0, 192},  {"top", 40.9, 152}, {"top", 300, 0}};
  for (const auto& [mode, safeTop, lift] : cases) {
    ScreenPosition::setMode(mode);
    EXPECT_EQ(ScreenPosition::lift(960, 576, safeTop), lift);
    EXPECT_EQ(ScreenPosition::lift(500, 576, safeTop), 0);
  }
}

TEST_F(Settings, ATierSuitsTheDevice) {
  const std::pair<Performance::Device, std::string_view> cases[] = {{{"Linux", true, 8}, "low"},
                                                                    {{"Android", true, 8}, "balanced"},
                                                                    {{"Windows", false, 2}, "balanced"},
                                                                    {{"OS X", true, 4}, "high"},
                                                                    {{}, "high"}};
  for (const auto& [device, tier] : cases) EXPECT_EQ(Performance::detect(device), tier);
}

TEST_F(Settings, ATierLimitsWhatIsLiveAndNotWhatIsStored) {
  Table options(game.lua("return {tilt = 2, zoom = -2, fpsCap = 144}"));
  const auto liveAt = [&](const char* tier) {
    options.set("performance"_n, tier);
    // Filled again for each tier, because enforcing a lower one empties the slot.
    fillAShaderSlot();
    Tilt::applyOptions(options);
    Zoom::applyOptions(options);
    FrameCap::applyOptions(options);
    Performance::enforce(Performance::applyOptions(options));
    return std::tuple(Tilt::active(), Zoom::offset, Zoom::allowSurvey, FrameCap::current(), ShaderFX::active());
  };
  EXPECT_EQ(liveAt("low"), std::tuple(false, 0, false, 60, false));
  EXPECT_EQ(liveAt("balanced"), std::tuple(false, -2, true, 144, false));
  options.set("fpsCap"_n, 30);
  // The low tier's 60 is a ceiling, so a stored 30 is left alone.
  EXPECT_EQ(std::get<3>(liveAt("low")), 30);
  EXPECT_EQ(liveAt("high"), std::tuple(true, -2, true, 30, true));
}

}  // namespace
}  // namespace kirvane
