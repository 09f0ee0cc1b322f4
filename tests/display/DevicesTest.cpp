// What only phones and the console do.
#include <SDL_hints.h>

#include "DisplayTest.h"
#include "core/GameVersion.h"
#include "display/Console.h"
#include "display/Orientation.h"
#include "host/Window.h"
#include "host/system/Sensors.h"
#include "support/RecordingHeadset.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

// The hint is first set to "untouched", so the returned text shows both whether apply reported
// success and whether it wrote the hint at all. Linux leaves it alone, iOS succeeds by the hint,
// and Android needs its activity to accept a request as well.
TEST(Orientation, IsHintedOnPhonesAndAskedOfAndroidsActivity) {
  std::vector<int> requests;
  NativeHost android{.system = "Android"};
  // The comma expression records the request and then answers true. The plain Android host above
  // has no such callback, which is why "portrait" on it changes the hint and still reports false.
  android.setRequestedOrientation = [&](int request) { return requests.push_back(request), true; };
  const auto applied = [](NativeHost host, const char* mode) {
    hintOrientations("untouched");
    const TempHost system(std::move(host));
    const bool landed = Orientation::apply(mode);
    return formatText("%s %s", landed, SDL_GetHint("SDL_IOS_ORIENTATIONS"));
  };
  EXPECT_EQ(applied({.system = "Linux"}, "portrait"), "false untouched");
  EXPECT_EQ(applied({.system = "iOS"}, "reverseLandscape"), "true LandscapeRight");
  EXPECT_EQ(applied({.system = "Android"}, "portrait"), "false Portrait");
  EXPECT_EQ(applied(android, "landscape"), "true LandscapeLeft LandscapeRight");
  // An unknown mode empties the hint and still reaches the activity, as request 13 after the 11
  // for landscape.
  EXPECT_EQ(applied(android, "sideways"), "true ");
  RecordingHeadset worn;
  // With a standalone headset worn, the same Android host neither gets a new hint nor a third
  // request, so the list below ends at two.
  worn.standalone = true;
  EXPECT_EQ(applied(android, "portrait"), "false untouched");
  EXPECT_THAT(requests, testing::ElementsAre(11, 13));
}

TEST(Sensors, TurnWithTheScreen) {
  using enum Sensors::Held;
  const auto read = [] { return Sensors::read(Sensors::Kind::accelerometer); };
  Sensors::setOverride(Sensors::Kind::accelerometer, {{1, 2, 3}});
  EXPECT_EQ(read(), (Sensors::Reading{1, 2, 3}));
  // With x, y, z = 1, 2, 3, landscape gives (-y, x, z), flipped landscape (y, -x, z) and flipped
  // portrait (-x, -y, z). Turning the screen leaves z as it is.
  for (const auto& [held, reading] : std::map<Sensors::Held, Sensors::Reading>{
           {landscape, {-2, 1, 3}}, {landscapeFlipped, {2, -1, 3}}, {portraitFlipped, {-1, -2, 3}}}) {
    Sensors::setOrientationOverride(held);
    EXPECT_EQ(read(), reading);
  }
  Sensors::clearOverrides();
  EXPECT_EQ(read(), Sensors::Reading{});
}

TEST(Console, KeepsItsWindowAtTheSizeOfItsScreen) {
  TestWindow::resize({300, 200});
  int mode = 2;
  NativeHost console{.system = "NX"};
  // The callback reads mode by reference, so later assignments reach the host even though TempHost
  // was given a copy. The starting value 2 matches neither screen, and sync then leaves the window
  // alone.
  console.operationMode = [&] { return mode; };
  const TempHost host(console);
  EXPECT_FALSE(NxDisplay::sync());
  for (const Size screen : {NxDisplay::HANDHELD, NxDisplay::DOCKED}) {
    // The comparison gives 0 for handheld and 1 for docked. A second sync in the same mode answers
    // false because the window already has that size.
    mode = screen == NxDisplay::DOCKED;
    EXPECT_TRUE(NxDisplay::sync());
    EXPECT_EQ(Window::size(), screen);
    EXPECT_FALSE(NxDisplay::sync());
  }
  // Mode 0 asks for the handheld size while the window still has the docked one, so it is the
  // changed system name that makes sync answer false.
  mode = 0;
  nativeHost().system = "Linux";
  EXPECT_FALSE(NxDisplay::sync());
}

TEST(Console, ReadsGeneratedFilesFromTheActiveEditionsCache) {
  TempGameFiles files;
  // Every file contains its own path, so the text that is read tells which copy answered.
  for (const char* path : {"assets/generated/a", "assets/generated/b", "oxa/assets/generated/a",
                           "tulm/data/generated/c", "assets/other", "oxa/assets/other"})
    files.saves.put(path, path);
  const auto read = [](const char* path) { return Files::game().read(path).valueOr("none"); };
  GameVersion::set("oxa");
  NxAssetOverlay::install();
  EXPECT_EQ(read("assets/generated/a"), "oxa/assets/generated/a");
  EXPECT_EQ(Files::game().info("assets/generated/a")->size, 22);
  EXPECT_EQ(read("assets/generated/b"), "assets/generated/b");
  // There is an "oxa/assets/other" too, but the overlay leaves paths outside the generated folders
  // to the plain file.
  EXPECT_EQ(read("assets/other"), "assets/other");
  EXPECT_EQ(read("data/generated/c"), "none");
  GameVersion::set("tulm");
  // The overlay follows the edition that is active when a file is read; it is not installed again
  // after the change.
  EXPECT_EQ(read("data/generated/c"), "tulm/data/generated/c");
  // Back to the edition that has its own copy of this file, or the last check could not tell a
  // removed overlay from one that found nothing.
  GameVersion::set("oxa");
  NxAssetOverlay::uninstall();
  EXPECT_EQ(read("assets/generated/a"), "assets/generated/a");
}

}  // namespace
}  // namespace kirvane
