/*
 * Draws frames of the game at chosen window sizes and compares single pixels, and what Lua hooks
 * report, with expected values. Lua pushes bare screen tables, hooks note their arguments through
 * tell(), picture() draws, and told() hands over the notes made since it was last asked. Screens
 * and hooks must therefore be in place before picture() is called.
 */
#include "app/gen2/SecondGame.h"
#include "display/CanvasHandle.h"
#include "display/headset/OpenXR.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

// The picture takes 400 - 2 * 40 = 320 by 300 - 2 * 6 = 288 pixels, so the point 2, 2 used below
// lies outside it.
constexpr Size WIDE{400, 300};  // the picture has two units to a pixel, and begins at 40, 6
constexpr Pixel ON_PAPER{255, 255, 255}, ON_INK{0, 0, 0};

TEST_F(SecondGame, WhatLiesAroundThePictureFollowsTheScreens) {
  begin();
  lua(R"(hook('render.letterbox', function(_, box) tell(box.worldActive, box.ox, box.oy, box.scale) end)
    function wide(fields)
      fields.isOpaque, fields.drawsWidescreen = true, function() return true end
      function fields.drawWidescreen(_, w, h) tell('wide', w, h) end
      function fields.draw() tell('drawn') end
      return fields
    end)");
  struct Case {
    const char *screens, *told;
    std::optional<Pixel> corner;
  };
  // A case without a corner colour checks only the notes. The order of the notes matters too: the
  // wide screen is drawn before the letterbox hook, and a screen on top of it after.
  for (const Case& each :
       {Case{"push({})", "true 40 6 2", {}}, Case{"push({isOpaque = true})", "false 40 6 2", ON_PAPER},
        Case{"push(wide({}))", "wide 400 300; false 40 6 2", {}},
        Case{"push(wide({})) push({})", "wide 400 300; false 40 6 2; drawn", {}},
        Case{"game:showOptions()", "false 40 6 2", ON_PAPER},
        Case{"game:showOptions() push({bgMode = function() return 'black' end})", "false 40 6 2", ON_INK}}) {
    lua(std::string("game.stack:clear() ") + each.screens);
    const PixelData shown = picture(WIDE);
    EXPECT_EQ(told(), each.told) << each.screens;
    if (each.corner) {
      EXPECT_EQ(shown.at(2, 2), *each.corner) << each.screens;
    }
  }
}

TEST_F(SecondGame, ZonesColourTheFinishedFrame) {
  begin();
  lua("push({isOpaque = true})");
  key("2"), key("2");
  EXPECT_EQ(picture(WIDE).at(2, 2), (Pixel{155, 188, 15}));
  lua(R"(hook('render.zones', function(_, _, zones)
    table.insert(zones, {x = 80, colors = {{255, 0, 0}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}}})
    table.insert(zones, {w = 0, colors = false})
    return zones end))");
  // The zone starts at unit 80, which is pixel 40 + 80 * 2 = 200: 199 keeps its colour and 200
  // turns red. The zone of no width must change nothing.
  const PixelData halves = picture(WIDE);
  EXPECT_EQ(halves.at(199, 150), (Pixel{155, 188, 15}));
  EXPECT_EQ(halves.at(200, 150), (Pixel{255, 0, 0}));
}

TEST_F(SecondGame, AModTakesTheFrameOverOnlyByAnsweringTrue) {
  begin();
  lua(R"(push({isOpaque = true})
    hook('render.compose', function(_, renderer, frame)
      tell(renderer == game, frame.generation, frame.sceneCanvas == frame.uiCanvas, frame.secondScreen ~= nil)
      return composes end)
    hook('render.output_enabled', function() return true end)
    hook('render.output', function(_, output) tell('output', output.generation, output.gameX) end)
    hook('render.hud', function(_, _, view) tell('hud', view.gameWidth) end))");
  // 1 counts as true in Lua but is not the value true, so the frame still goes to the output hook.
  lua("composes = 1");
  EXPECT_EQ(picture(WIDE).at(2, 2), ON_PAPER);
  EXPECT_EQ(told(), "true 2 true true; output 2 40; hud 320");
  lua("composes = true");
  EXPECT_EQ(picture(WIDE).at(2, 2), ON_INK);
  EXPECT_EQ(told(), "true 2 true true; hud 320");
}

TEST_F(SecondGame, InAHeadsetTheFrameIsAPanelThatTheWindowMirrors) {
  struct Worn : OpenXR {
    bool isActive() const override { return true; }
  };
  begin();
  lua("game:showOptions()");
  const PixelData plain = picture({640, 576});
  OpenXR::install(std::make_shared<Worn>());
  const PixelData mirrored = picture({640, 576}), wider = picture({800, 576});
  // Taken off before the checks, since the installed headset is shared state.
  OpenXR::install(nullptr);
  EXPECT_TRUE(samePixels(mirrored, plain));
  // The mirror keeps its 640 pixels in the middle of 800, leaving bars of 80 on each side; 40 lies
  // in the left one.
  EXPECT_EQ(wider.at(40, 300), ON_INK);
  EXPECT_EQ(CanvasHandle::canvasOf(lua("return game.vrPanelCanvas")).size(), (Size{640, 576}));
}

}  // namespace
}  // namespace kirvane
