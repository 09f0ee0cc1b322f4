// The shell's side of a headset.
#include "app/Booted.h"
#include "app/Home.h"
#include "app/LauncherMode.h"
#include "launcher/Launcher.h"
#include "support/RecordingHeadset.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

constexpr double TAB_X = 128, TAB_Y = 96;  // on the tab of the mods

struct WithAHeadset : Booted {
  // Members of this struct are destroyed before those of its base, so the shell has to go here,
  // while the layer it reports to still exists.
  ~WithAHeadset() override { shell.reset(); }
  RecordingHeadset layer;
};

TEST_F(WithAHeadset, AGameHandsOverItsInputItsFramesAndItsInterruptions) {
  play();
  // Each call of told() gives what was recorded since the call before, so every expectation covers
  // only the steps between the two.
  EXPECT_THAT(layer.told(), testing::MatchesRegex("options; init; .*sync world"));
  key("escape");
  frames(2);
  picture();
  EXPECT_THAT(
      layer.told(),
      testing::MatchesRegex("sync world; sync screen; begin; bar 0 . .; pointer 0 on 640x576; panel; submit layers"));
  lua("function game:keypressed(key) tell(key) end");
  key("f8");
  shell->handle(event::FocusChanged{false});
  EXPECT_EQ(layer.told(), "recenter; cancel chat; interrupted");
  // The game's own keypressed would have told of f8. Nothing was told, so the shell kept that key
  // for the recentering.
  EXPECT_EQ(told(), "");
}

TEST_F(WithAHeadset, TheSecondGenerationHandsOverOneFlatPanel) {
  boot({.straightIntoWorld = true}, "orvo");
  frames(1);
  // Drops what booting and the first frame recorded, so that the next expectation sees the picture
  // alone.
  layer.told();
  picture();
  EXPECT_EQ(layer.told(), "begin; pointer 0 on 640x576; panel; submit");
  EXPECT_EQ(layer.surfaces.at("panel").width(), 640);
}

TEST_F(WithAHeadset, AGameInTheHeadsetItselfWaitsWhileThereIsNoInputOrNoFrame) {
  play();
  lua("function game:update() tell('update') end function game:draw() tell('draw') end");
  // A headset beside a window may refuse both input and frames, and the game still updates and
  // draws.
  layer.takesInput = layer.takesFrames = false;
  frames(1);
  picture();
  EXPECT_EQ(told(), "update; draw");

  // With the same two refusals, a standalone headset holds the game back: the layer is still
  // asked, but neither update nor draw runs.
  layer.standalone = true;
  layer.told();
  frames(1);
  picture();
  shell->handle(event::VisibilityChanged{false});
  EXPECT_EQ(told(), "");
  EXPECT_EQ(layer.told(), "sync world; cancel chat; begin; focused false; cancel chat; interrupted");
}

TEST_F(WithAHeadset, TheRayIsTheLaunchersPointerAndClicksOnceForEachPull) {
  constexpr Size WINDOW{1024, 768};
  layer.standalone = true;
  // This replaces the shell that the fixture may have had. The cast below is unchecked and relies
  // on the launcher being the current mode.
  shell.emplace(Configuration{}).openLauncher();
  launcher::Launcher& launcher = static_cast<LauncherMode*>(shell->mode())->launcher();
  const auto frame = [&](HeadsetRay ray) {
    layer.ray = ray;
    // The comma keeps both calls inside the loop, so each state of the ray lasts for two frames
    // with their pictures.
    for (int turn = 0; turn < 2; turn++) frames(1), picture(WINDOW);
    return launcher.tabs.shown();
  };
  const std::string first = frame({});
  EXPECT_THAT(layer.told(), testing::EndsWith("sync launcher; begin; panel; submit"));

  // The ray gives its point as a fraction of the window: 128 / 1024 and 96 / 768 are both 0.125.
  // The launcher's cursor is in pixels again, at (128, 96).
  const Point tab{TAB_X / WINDOW.width, TAB_Y / WINDOW.height};
  EXPECT_EQ(frame({true, true, tab, true}), first);
  EXPECT_EQ(frame({true, true, tab}), first) << "it was down already";
  // Only this release lets the next pull count as a new one. Until here the trigger was held from
  // before, so the tab stayed as it was.
  frame({true, false, tab});
  EXPECT_EQ(launcher.controls.padCursor(), (Point{TAB_X, TAB_Y}));
  EXPECT_EQ(layer.surfaces.at("panel").at(TAB_X + 4, TAB_Y - 2), (Pixel{255, 255, 255}));
  EXPECT_NE(frame({true, true, tab}), first);
  frame({});
  // A ray that points nowhere takes the cursor away again, instead of leaving it at its last
  // place.
  EXPECT_FALSE(launcher.controls.padCursor());
}

TEST(HeadsetSwitch, ShapesTheWindowOnlyWhereThereIsAHeadset) {
  // This has to come before the layer exists, because from then on --vr finds a headset.
  EXPECT_EQ(Configuration::read({"--vr"}).window.size.width, 1024);
  const RecordingHeadset layer;
  EXPECT_EQ(Configuration::read({"--vr", "--no-vr"}).window.size.width, 1024);
  // The later of the two switches wins, here and in the line before, where --no-vr came last and
  // the width stayed 1024.
  const WindowOptions stereo = Configuration::read({"--no-vr", "--vr"}).window;
  EXPECT_TRUE(stereo.size.width == 2880 && !stereo.verticalSync);
}

TEST(Process, PlaysInTheWindowWhenThereIsNoHeadset) {
  const ProcessEnd end = Home().drive("print('played')", {}, {"--vr"});
  EXPECT_EQ(end.status, 0);
  EXPECT_THAT(end.output, testing::AllOf(HasSubstr("no headset is available"), HasSubstr("played")));
}

}  // namespace
}  // namespace kirvane
