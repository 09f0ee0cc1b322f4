/*
 * Exercises the second screen from both ends: the game's side, which starts a companion and sends
 * it pictures, and the companion, which shows them and sends touches back. The desktop tests share
 * a clock and a list of started configurations, and neither end moves on unless it is polled.
 * Starting, pairing by token, silence, closing and hanging up are walked through in that way. The
 * remaining tests feed the wire format broken input and record which calls reach an Android host.
 */
#include "display/second/SecondScreen.h"

#include "DisplayTest.h"
#include "base/text/Format.h"
#include "display/second/DesktopCompanion.h"
#include "display/second/DesktopScreen.h"
#include "host/Lz4.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

// Both ends in one process, over the real loopback. Their time passes only when the test says so.
struct Companion : DisplayTest {
  Companion() { picture.set(3, 1, SEEN_BLUE); }
  // Calling available() is what makes the game's end do its work, so it is polled here for its
  // effect and its answer is dropped. The clock stands still meanwhile, so no timeout can pass
  // inside this loop.
  bool bothRunUntil(const std::function<bool()>& done) {
    return eventually([&] {
      screen.available();
      if (companion) companion->update(now);
      return done();
    });
  }
  // Needs the screen to be off or never started, since the companion takes the newest
  // configuration and a repeated setEnabled(true) adds none.
  void connect() {
    screen.setEnabled(true);
    companion.emplace(started.back(), now);
    ASSERT_TRUE(bothRunUntil([&] { return screen.available(); }));
  }
  PixelData shown() {
    return TestWindow::frame({100, 100}, [&] { companion->draw(); });
  }
  // Gives "none" when no touch arrives before the polling gives up, so a missing touch fails as a
  // plain mismatch.
  std::string nextTouch() {
    std::optional<std::string> touch;
    bothRunUntil([&] { return (touch = screen.pollTouch()).has_value(); });
    return touch.value_or("none");
  }

  double now = 100;
  bool starts = true;
  std::vector<CompanionConfig> started;
  // Both callbacks read members declared above, which therefore exist before the screen and
  // outlive it. A refused start is still recorded in `started`.
  DesktopScreen screen{[&](const CompanionConfig& config) { return started.push_back(config), starts; },
                       [&] { return now; }};
  std::optional<DesktopCompanion> companion;
  PixelData picture{4, 2, SEEN_RED};
};

TEST_F(Companion, FitsOrCoversItsWindowAndTellsOfClicksInThePicturesPixels) {
  EXPECT_FALSE(screen.push(picture, 0, "auto"));
  connect();
  screen.setEnabled(true);
  EXPECT_EQ(started.size(), 1u);
  EXPECT_FALSE(screen.push(PixelData(4097, 1), 0, "auto"));
  // The name holds a space, which decodeFrame refuses in a frame's head, yet the picture must
  // arrive.
  ASSERT_TRUE(screen.push(picture, 0x00FF00, "hand held!"));
  ASSERT_TRUE(bothRunUntil([&] { return shown().at(0, 0) == SEEN_GREEN; }));
  // Fitting 4x2 into 100x100 gives a scale of 25 and a picture from y = 25 to 75, so pixel (3, 1)
  // starts at (75, 50).
  EXPECT_EQ(boundsOf(shown(), SEEN_BLUE), (Rect{75, 50, 25, 25}));

  // Four of the eight events count. The first press is in the bar, the first release had no press,
  // button 2 is ignored, and the press flagged true repeats the touch. (99, 74) is pixel (3, 1),
  // as 99 / 25 = 3 and 49 / 25 = 1; y = 75 is just below the picture, so that release cancels.
  for (const Event& event : std::initializer_list<Event>{
           event::MousePressed{5, 5}, event::MouseReleased{50, 50}, event::MousePressed{50, 50, 2},
           event::MousePressed{99, 74}, event::MouseReleased{99, 75}, event::TouchPressed{{1, 0, 25}},
           event::MousePressed{0, 25, 1, true}, event::TouchReleased{{1, 30, 30}}})
    companion->handle(event);
  for (const char* touch : {"down,3,1", "cancel,0,0", "down,0,0", "up,1,0"}) EXPECT_EQ(nextTouch(), touch);

  ASSERT_TRUE(screen.push(picture, 0x00FF00, "secondary:cover"));
  // Covering doubles the scale to 50, so the picture fills the window and its red reaches the
  // corner that was green.
  EXPECT_TRUE(bothRunUntil([&] { return shown().at(0, 0) == SEEN_RED; }));
}

TEST_F(Companion, ThatWasClosedStaysClosedUntilItIsSwitchedOffAndOn) {
  connect();
  companion->handle(event::KeyPressed{"escape"});
  ASSERT_TRUE(companion->ended());
  companion.reset();  // while the game doesn't listen
  ASSERT_TRUE(bothRunUntil([&] { return !screen.available(); }));
  // Ten seconds is far beyond the one-second retry, so a closed companion is not mistaken for a
  // lost one.
  now += 10;
  screen.setEnabled(true);
  EXPECT_EQ(started.size(), 1u);

  screen.setEnabled(false);
  connect();
  EXPECT_NE(started.at(0).token, started.at(1).token);
  EXPECT_THAT(started[1].token, testing::MatchesRegex("[0-9a-f]{24}"));
  screen.setEnabled(false);
  EXPECT_TRUE(bothRunUntil([&] { return companion->ended(); }));
}

TEST_F(Companion, EndsAfterFiveSecondsOfSilence) {
  screen.setEnabled(true);
  companion.emplace(started.back(), now);
  // The game's end is not polled in this test, so the companion hears nothing. Exactly five
  // seconds is still allowed.
  companion->update(now + 5);
  EXPECT_FALSE(companion->ended());
  companion->update(now + 5.1);
  EXPECT_TRUE(companion->ended());
}

TEST_F(Companion, ComesBackToAGameThatHasStoodStillForLonger) {
  connect();
  // The clock jumps six seconds per pass while the screen isn't polled, which the companion takes
  // for a game that has gone.
  ASSERT_TRUE(eventually([&] { return companion->update(now += 6), companion->ended(); }));
  companion.reset();
  ASSERT_TRUE(bothRunUntil([&] { return !screen.available(); }));
  now += 1;
  screen.available();
  EXPECT_EQ(started.size(), 2u);
}

TEST_F(Companion, ThatCannotBeStartedOrHangsUpIsTriedAgainAfterASecond) {
  starts = false;
  screen.setEnabled(true);
  starts = true;
  // The retry is due one second after the failed start: 0.9 is too early, 1.1 is enough.
  now += 0.9;
  screen.available();
  EXPECT_EQ(started.size(), 1u);
  now += 0.2;
  screen.available();
  ASSERT_EQ(started.size(), 2u);

  // A stranger is heard only once it knows the token.
  auto stranger = EnetHost::client(CompanionWire::LIMITS);
  const EnetHost::Peer game = *stranger->connect(EnetHost::LOOPBACK, started[1].port);
  ASSERT_TRUE(bothRunUntil([&] { return stranger->service()->has_value(); }));
  const std::string wrong = started[0].token, right = started[1].token;
  // Order matters here. The touch at 1,1 carries the right token but comes before the greeting "H"
  // with that token, and the one at 2,2 carries the wrong token, so 3,3 must be the first touch
  // heard.
  for (const std::string& packet : {"H" + wrong, "I" + right + "\ndown,1,1", "C" + right, "H" + right, "C" + wrong,
                                    "I" + wrong + "\ndown,2,2", "I" + right + "\ndown,3,3"})
    must(stranger->send(game, packet, CompanionWire::CONTROL));
  stranger->flush();
  EXPECT_EQ(nextTouch(), "down,3,3");

  // Dropping the connection without a closing message counts as a hang-up, so a new start follows
  // after a second.
  stranger->disconnectNow(game);
  ASSERT_TRUE(bothRunUntil([&] { return !screen.available(); }));
  EXPECT_EQ(started.size(), 2u);
  now += 1;
  screen.available();
  EXPECT_EQ(started.size(), 3u);
}

TEST(CompanionWire, DropsFramesThatAreNotWhole) {
  const CompanionWire wire("abc");
  const std::string pixels = lz4Compressed(std::as_bytes(PixelData(2, 3).pixels()));
  EXPECT_TRUE(wire.decodeFrame("Fabc\n2,3,255,a:b.c-d_\n" + pixels));
  // The payload holds six pixels, so 2,4 and 2,2 disagree with it. -2,-3 also multiplies to six,
  // which is why the sign needs its own check.
  for (const char* head : {"Fabd\n2,3,0,a\n", "Fabc\n2,3,0,\n", "Fabc\n2,3,0,a b\n", "Fabc\n2,3,a\n", "Fabc\n2,4,0,a\n",
                           "Fabc\n2,2,0,a\n", "Fabc\n0,3,0,a\n", "Fabc\n4097,3,0,a\n", "Fabc\n-2,-3,0,a\n"})
    EXPECT_FALSE(wire.decodeFrame(head + pixels)) << head;
  for (const char* rest : {"12", "12,", ",ab", "12,a-b", "1x,ab"})
    EXPECT_FALSE(CompanionConfig::read(std::string("--display-companion=") + rest)) << rest;
}

TEST(SecondScreenOnAndroid, UsesTheNewerBridgeOnlyWhenItIsAskedToPlaceThePicture) {
  std::vector<std::string> calls;
  NativeHost older{.system = "Android"};
  older.secondaryReady = [] { return false; };
  older.secondaryEnable = [&](bool on) { calls.push_back(on ? "on" : "off"); };
  older.pushSecondary = [&](const void*, int width, int) { calls.push_back(formatText("push %d", width)); };
  older.pollSecondaryTouch = []() -> std::optional<std::string> { throw std::runtime_error("gone"); };
  // The copied callbacks still write to the same `calls`, so one list shows the order across both
  // hosts.
  NativeHost newer = older;
  newer.secondaryDetected = [] { return true; };
  newer.secondaryTarget = [&](int target) { calls.push_back(formatText("target %d", target)); };
  newer.presentSecondary = [&](const void*, int, int, unsigned background, bool cover) {
    return calls.push_back(formatText("present %d %s", background, cover)), cover;
  };
  const PixelData pixels(4, 2);
  {
    const TempHost host(older);
    SecondScreen::setEnabled(true);
    EXPECT_TRUE(SecondScreen::usable() && SecondScreen::push(pixels, 7, "handheld"));
    // The poll callback throws, and that has to come out as no touch rather than as an exception.
    EXPECT_FALSE(SecondScreen::detected() || SecondScreen::pollTouch());
  }
  {
    const TempHost host(newer);
    EXPECT_TRUE(SecondScreen::detected() && !SecondScreen::available());
    // A push without background or placement keeps to the old call even on the newer host; naming
    // a placement switches to target and present.
    EXPECT_TRUE(SecondScreen::push(pixels) && SecondScreen::push(pixels, {}, "secondary:cover"));
    // The answer is the bridge's own: presentSecondary returns `cover`, which is false here.
    EXPECT_FALSE(SecondScreen::push(pixels, 7));
  }
  EXPECT_THAT(calls,
              ElementsAre("on", "push 4", "push 4", "target 2", "present 0 true", "target 0", "present 7 false"));
  const TempHost console({.system = "NX"});
  EXPECT_FALSE(SecondScreen::usable() || SecondScreen::push(pixels));
}

}  // namespace
}  // namespace kirvane
