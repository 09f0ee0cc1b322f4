/*
 * Times the drawing of a town with a text box over it, under different colors, zoom and tilt. The
 * setup runs once. The function it returns draws the world first, then the box, and ends the frame
 * with the picture's zones.
 */
#include "Frames.h"
#include "display/GameViewport.h"
#include "display/Tilt.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "world/WorldPicture.h"

namespace kirvane {
namespace {

void drawDialogue(Renderer& renderer) {
  Font::drawBox(0, 12, 20, 6);
  Font::draw("A frame is drawn", 8, 112);
  Font::draw("while you read.", 8, 128);
  // The same box in pixels, at 8 to a tile: 12 rows down is 96, 20 columns are 160 and 6 rows are
  // 48.
  renderer.setUIAnchor({0, 96, 160, 48}, Anchor::bottom);
}

// The practice town under a text box.
void composeFrame(benchmark::State& state, const char* colors, int zoom, int tilt) {
  measureFrames(state, [=](TestWorld& game) {
    game.enter("WISKET_TOWN", {5, 6});
    PaletteFX::setMode(colors);
    Zoom::offset = zoom;
    Tilt::applyOptions(Table::make({{"tilt"_n, tilt}}));
    // std::function needs a closure that can be copied, so the picture is shared, and it lasts
    // from frame to frame.
    return [&game, &renderer = game.renderer(), picture = std::make_shared<WorldPicture>(game)] {
      GameViewport::begin(1);
      renderer.beginFrame(true);
      picture->draw(game.world.face());
      drawDialogue(renderer);
      renderer.endFrame(picture->interfaceZones(game.world.face()), picture->worldZones());
      GameViewport::finish(game);
    };
  });
}
// Each later case departs from this one in a single argument, so the difference in time is what
// that argument costs.
BENCHMARK_CAPTURE(composeFrame, flat, "gbc", 0, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeFrame, advanced, "oxapp", 0, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeFrame, zoomedOut, "gbc", -6, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeFrame, tilted, "gbc", 0, 3)->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace
}  // namespace kirvane
