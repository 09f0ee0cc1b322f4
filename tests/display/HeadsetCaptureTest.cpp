/*
 * Checks where the parts of a frame go when a headset is worn. RecordingHeadset notes the layers
 * it is offered in order and keeps the picture of each, while compose returns what the window
 * shows. The tests go from an interface on the panel, through a battle split into depth layers, to
 * a world of its own with the interface on a device. Since told() gives just what came after its
 * previous call, each check of it belongs to the frames composed in between.
 */
#include "DisplayTest.h"
#include "display/CanvasHandle.h"
#include "render/color/PaletteFX.h"
#include "support/RecordingHeadset.h"

namespace kirvane {
namespace {

struct InAHeadset : DisplayTest {
  // Each of its layers is a red square of its own place.
  void fight() {
    // The Lua battle state passes a different x for each kind of layer, so the place of the red
    // square identifies the layer: the player's is at 20 and the hud's at 30.
    game.globals.set("square"_n, Function([](const Values& given) {
                       paint({given[0].number(), 0, 8, 8}, {1, 0, 0});
                       return Values{};
                     }));
    renderer.setFlags({.vrBattleState = Table(game.lua(R"(return {drawVRSpatialLayer = function(_, kind)
      square(({enemy = 0, attack = 10, player = 20, hud = 30})[kind]) end})"))});
  }
  RecordingHeadset layer;
  Frame green{.window = {800, 400}, .zones = PaletteZones{zone(SEEN_GREEN, {0, 0, 160, 144})}};
};

TEST_F(InAHeadset, TheInterfaceGoesOntoThePanelAndTheWorldIntoEachEye) {
  const Image sprite(PixelData(2, 2, SEEN_RED));
  // The world is painted in the darkest shade, which its zone shows as blue. Blue in the window
  // therefore marks the world, and green would mean that the interface had leaked into it.
  green.world = [] { paint({0, 0, 9999, 9999}, BLACK); };
  green.worldZones = PaletteZones{zone(SEEN_RED, {0, 0, 9999, 9999})};
  green.ui = [&] {
    paint({0, 0, 160, 10}, WHITE);
    PaletteFX::markUiSpriteRedraw(sprite, {}, 5, 20);
  };
  const PixelData window = compose(green);
  EXPECT_EQ(layer.told(), "pointer 0 on 640x576; panel");
  // The panel is the 160 by 144 interface four times as large. The strip of 160 by 10 becomes 640
  // by 40, and the 2 by 2 sprite at (5, 20) becomes 8 by 8 at (20, 80), still in its own red.
  EXPECT_EQ(boundsOf(layer.surfaces["panel"], SEEN_GREEN), (Rect{0, 0, 640, 40}));
  EXPECT_EQ(boundsOf(layer.surfaces["panel"], SEEN_RED), (Rect{20, 80, 8, 8}));
  EXPECT_EQ(countOf(window, SEEN_GREEN), 0);
  EXPECT_EQ(boundsOf(window, SEEN_BLUE), (Rect{0, 100, 800, 200}));
}

TEST_F(InAHeadset, ABattleGoesInDepthsAndWhatIsNotTakenIsShownToEachEye) {
  fight();
  EXPECT_EQ(countOf(compose(green), SEEN_GREEN), 0);
  EXPECT_EQ(layer.told(), "field; enemy; attack; player; hud; pointer 0 on 640x576; panel");
  EXPECT_EQ(boundsOf(layer.surfaces["player"], SEEN_RED), (Rect{20, 0, 8, 8}));
  // The white part covers the lowest third of the panel: 384 / 4 = row 96, and 192 / 4 = 48 rows.
  EXPECT_EQ(boundsOf(layer.surfaces["panel"], SEEN_WHITE), (Rect{0, 384, 640, 192}));

  // Refusing one layer does not stop the later ones from being offered, but the window then shows
  // the field. A refused field, further down, ends the offers at once.
  layer.refuses = "attack";
  const PixelData window = compose(green);
  EXPECT_EQ(layer.told(), "field; enemy; attack; player; hud; pointer 0 on 640x576; panel");
  const Rect field = boundsOf(window, SEEN_GREEN);
  EXPECT_TRUE(field.x == 76 && field.right() == 724 && window.at(400, 150) == SEEN_BLACK);
  layer.refuses = "field";
  compose(green);
  EXPECT_EQ(layer.told(), "field; pointer 0 on 640x576; panel");
}

TEST_F(InAHeadset, AWorldOfItsOwnGetsTheHandheldsScreenAndLeavesThePanelToChat) {
  fight();
  const Canvas world(800, 400);
  TestWindow::draw([&] {
    Graphics::setTarget(world);
    Graphics::clear({0, 0, 1});
  });
  layer.world = CanvasHandle::make(world);
  layer.inWorld = true;
  // The given canvas fills every pixel of the window, so nothing of the interface is drawn over
  // it.
  EXPECT_EQ(countOf(compose(green), SEEN_BLUE), 800 * 400);
  EXPECT_EQ(layer.told(), "pointer 1 on 160x144");
  EXPECT_EQ(boundsOf(layer.surfaces["device"], SEEN_RED), (Rect{30, 0, 8, 8}));
  EXPECT_EQ(layer.surfaces["device"].at(0, 143), SEEN_GREEN);

  renderer.vrChat = [](Size panel) { paint({0, panel.height - 9.0, 9, 9}, {1, 0, 0}); };
  compose(green);
  EXPECT_EQ(layer.told(), "pointer 1 on 160x144; pointer 2 on 640x576; panel");
  // Chat's square of 9 by 9 covers 81 pixels and the rest stays transparent, which shows that the
  // interface was not drawn on this panel.
  EXPECT_EQ(countOf(layer.surfaces["panel"], Pixel{0, 0, 0, 0}), 640 * 576 - 81);
}

}  // namespace
}  // namespace kirvane
