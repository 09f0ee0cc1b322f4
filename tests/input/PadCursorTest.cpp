/*
 * Plugs in a game controller and a flight stick and checks how their events steer a pointer across
 * a window of 1000 by 1000. Events go in through handle, time passes through update, and the tests
 * read back the pointer, the wheel steps, the picture and whether the cursor is active. The cursor
 * remembers what is tilted or pressed, so the steps within a test build on one another.
 */
#include "input/PadCursor.h"

#include <gtest/gtest.h>

#include "app/Plugged.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

class PadPointer : public testing::Test {
 protected:
  // Pending events are drained after plugging in and before the list of connected devices is read,
  // so that its last entry is the new one. That makes devices[0] the game controller and
  // devices[1] the flight stick.
  PadPointer() {
    TestWindow::resize({1000, 1000});
    for (SDL_JoystickType type : {SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_JOYSTICK_TYPE_FLIGHT_STICK}) {
      plugged.push_back(std::make_unique<Plugged>(type));
      while (nextEvent()) continue;
      devices.push_back(Joystick::connected().back());
    }
  }
  ~PadPointer() override {
    while (!plugged.empty()) plugged.pop_back();
    while (nextEvent()) continue;
  }
  Size travel(double seconds) {
    const Point from = cursor.pointer();
    cursor.update(seconds, {});
    return {static_cast<int>(std::lround(cursor.pointer().x - from.x)),
            static_cast<int>(std::lround(cursor.pointer().y - from.y))};
  }
  void tilt(const char* axis, double value) { cursor.handle(event::GamepadAxis{devices[0], axis, value}); }

  std::vector<std::unique_ptr<Plugged>> plugged;
  std::vector<Joystick> devices;
  PadCursor cursor;
};

TEST_F(PadPointer, MovesAtTheSpeedOfStickOrCrossAndStopsAtTheEdge) {
  tilt("triggerright", 1);
  EXPECT_FALSE(cursor.isActive());
  EXPECT_FALSE(cursor.handle(event::GamepadPressed{devices[0], "dpright"}));
  EXPECT_EQ(cursor.pointer(), (Point{500, 450}));
  tilt("leftx", 0.2);
  // The cross gives 42 pixels in 0.1 seconds, and a tilt of 0.2 adds nothing to it. A tilt of 0.3
  // brings the sum to 56, twice what a tilt of 0.5 gives by itself below.
  EXPECT_EQ(travel(0.1), (Size{42, 0}));
  tilt("leftx", 0.3);
  EXPECT_EQ(travel(0.1), (Size{56, 0}));
  cursor.handle(event::GamepadReleased{devices[0], "dpright"});
  tilt("leftx", 0.5);
  EXPECT_EQ(travel(0.1), (Size{28, 0}));
  travel(9);
  EXPECT_EQ(cursor.pointer().x, 1000);
  tilt("righty", 1);
  travel(0.75);
  EXPECT_EQ(cursor.takeWheel(), -1);
  // A third of the time yields a second step, which works only if the fraction left over from the
  // first 0.75 seconds is kept.
  travel(0.25);
  EXPECT_EQ(cursor.takeWheel(), -1);
}

TEST_F(PadPointer, HearsByNumberOnlyWhatIsNoGamepad) {
  EXPECT_FALSE(cursor.handle(event::JoystickPressed{devices[0], 1}) || cursor.isActive());
  EXPECT_EQ(cursor.handle(event::JoystickPressed{devices[1], 2}), PadCursor::Action::b);
  // A diagonal is no faster than a straight line: 42 divided by the square root of 2 is about 30
  // along both axes.
  for (const auto& [direction, moved] : {std::pair{"lu", Size{-30, -30}}, {"u", {0, -42}}, {"c", {0, 0}}}) {
    cursor.handle(event::JoystickHat{devices[1], 1, direction});
    EXPECT_EQ(travel(0.1), moved);
  }
}

TEST_F(PadPointer, IsSteeredByOnePadWhateverTheOtherDoes) {
  tilt("leftx", 0.5);
  cursor.handle(event::JoystickAxis{devices[1], 1, 0.1});
  EXPECT_EQ(travel(0.1), (Size{28, 0}));
  cursor.handle(event::JoystickHat{devices[1], 1, "u"});
  cursor.handle(event::JoystickRemoved{devices[1]});
  EXPECT_EQ(travel(0.1), (Size{28, 0}));
  cursor.handle(event::JoystickRemoved{devices[0]});
  EXPECT_EQ(travel(0.1), (Size{0, 0}));
}

TEST_F(PadPointer, YieldsToAMouseThatTravels) {
  cursor.handle(event::GamepadPressed{devices[0], "start"});
  const PixelData picture = TestWindow::frame({1000, 1000}, [&] { cursor.draw(); });
  EXPECT_EQ(picture.at(512, 470).red, 255) << "the shaft";
  EXPECT_EQ(picture.at(504, 469).red + picture.at(514, 464).red, 0) << "the notches beside it";
  for (const auto& [x, active] : {std::pair{0.0, true}, {2.0, true}, {6.0, false}}) {
    cursor.update(0, {x, 0});
    EXPECT_EQ(cursor.isActive(), active);
  }
}

}  // namespace
}  // namespace kirvane
