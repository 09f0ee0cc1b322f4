/*
 * Draws maps of the second generation into pixel buffers and judges what is seen: against a stored
 * sheet for the hours of the day, by brightness for darkness, fades and the void, and by comparing
 * pixels for changed blocks and moving tiles. A test that needs a map begins it and then asks
 * picture() again after each change. Palette mode, zoom, tilt, clock and pipelines are set through
 * static names and not through the world.
 */
#include "display/CanvasHandle.h"
#include "display/Pipelines.h"
#include "display/Tilt.h"
#include "render/color/GbcPalette.h"
#include "support/Gen2WorldTest.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Routines.h"
#include "world/gen2/picture/TileArt.h"

namespace kirvane::gen2 {
namespace {

using Gen2Picture = Gen2WorldTest;

// The mean of all three channels, scaled so that black gives 0 and white 1; pure red gives a
// third. The picture needs at least one pixel, since the sum is divided by their number.
double brightnessOf(const PixelData& picture) {
  double sum = 0;
  for (const Pixel& pixel : picture.pixels()) sum += pixel.red + pixel.green + pixel.blue;
  return sum / picture.pixels().size() / (3 * 255);
}

// No water or flower is in view, which would move with the real clock.
TEST_F(Gen2Picture, TheLightFollowsTheHourWhileThePlayerStandsThere) {
  // Five hours back and then seven on after each picture: the three show the hours at -5, +2 and
  // +9 from the start.
  HostTime::pass(-5 * HostTime::HOUR);
  begin("FERNWICK_TOWN", {9, 4});
  Npc player = world->player();
  player.place({9, 3});  // so that only roofs are in view
  std::vector<PixelData> hours;
  for (int shown = 0; shown < 3; shown++) {
    PixelData roofs(96, 96);
    roofs.paste(picture(), 0, 0, 0, 16, 96, 96);
    hours.push_back(roofs);
    HostTime::pass(7 * HostTime::HOUR);
    step();
  }
  EXPECT_TRUE(looksLike(sheetOf(hours), "world/gen2-hours"));
}

TEST_F(Gen2Picture, ACaveIsDarkUntilFlashInEveryColourMode) {
  for (const std::string_view mode : GbcPalette::MODES) {
    GbcPalette::setMode(mode);
    begin("WHISPER_CAVE", {4, 8});
    // 0.06 is a mean of about 15 out of 255 in a channel, 0.2 one of 51, so the flash has to
    // change much more than a shade.
    EXPECT_LT(brightnessOf(picture()), 0.06) << mode;
    world->routines().run("BlindingFlash");
    EXPECT_GT(brightnessOf(picture()), 0.2) << mode;
  }
}

TEST_F(Gen2Picture, TheVoidIsWhatTheOptionSaysAndAChangedBlockShowsAtOnce) {
  begin("FERNWICK_TOWN", {2, 8});
  // The option is set and the picture drawn with no step between, so the fill has to be read anew
  // at each drawing.
  const auto inTheVoid = [&](const char* fill) {
    context.options().set("voidFill"_n, fill);
    PixelData corner(16, 16);
    corner.paste(picture(), 0, 0, 0, 0, 16, 16);
    return corner;
  };
  EXPECT_EQ(brightnessOf(inTheVoid("black")), 0);
  EXPECT_EQ(inTheVoid("fade"), inTheVoid("trees"));
  EXPECT_GT(brightnessOf(inTheVoid("water")), brightnessOf(inTheVoid("trees")));

  const Pixel road = picture().at(110, 80);
  // No step follows here either: the new block must show in the very next picture.
  world->map().setBlock(2, 4, 0);
  EXPECT_NE(picture().at(110, 80), road);
}

TEST_F(Gen2Picture, AFadeCoversAllOfAZoomedAndTiltedWorld) {
  begin("FERNWICK_TOWN", {8, 8});
  Zoom::offset = -1;
  Tilt::applyOptions(record("tilt = 3"));
  EXPECT_GT(brightnessOf(picture({500, 300})), 0.2);
  world->effects().fadeOut(MapEffects::Tint::black);
  step(MapEffects::FADE_FRAMES);
  // The mean is exactly 0 only if every channel of every pixel is, so a single uncovered edge
  // fails.
  EXPECT_EQ(brightnessOf(picture({500, 300})), 0);
}

TEST_F(Gen2Picture, EveryNamedStepOfAnAnimationMovesItsTile) {
  const Table tilesets = context.data().tilesets();
  Table tileset = tilesets.table("TILESET_NEVRA"_n);
  // The steps below are parsed as text, and those with "sheet = strip" find the sheet under this
  // global name.
  game.globals.set("strip"_n, tilesets.get("waterFrames"_n));
  for (const std::string step :
       {"'AnimateWaterTile'", "'AnimateFlowerTile'", "'AnimateWhirlpoolTile', sheet = strip",
        "'AnimateTowerPillarTile', sheet = strip", "'AnimateLavaBubbleTile1', sheet = strip",
        "'AnimateLavaBubbleTile2', sheet = strip", "'WriteTileFromAnimBuffer', scroll = {h = 1, v = 0}",
        "'WriteTileFromAnimBuffer', scroll = {h = 0, v = 3}", "'ScrollTileLeft'", "'ScrollTileRight'", "'ScrollTileUp'",
        "'ScrollTileDown'", "'ScrollTileRightLeft'", "'AnimateFountainTile'", "'ForestTreeLeftAnimation'",
        "'ForestTreeRightAnimation2'"}) {
    tileset.set("anim"_n, record("period = 5, frames = {{tile = 0x14, func = " + step + "}}"));
    const TileArt art(game.data(), {}, tileset);
    // With a period of 5, 4 still lies in the first period, 40 is eight periods on and 10 is two.
    // Every step must look the same again after eight and different after two.
    EXPECT_EQ(art.sheetAt(art.stepAt(4)), art.sheetAt(art.stepAt(40))) << step;
    EXPECT_NE(art.sheetAt(art.stepAt(0)), art.sheetAt(art.stepAt(10))) << step;
  }
}

TEST_F(Gen2Picture, APipelineGetsPosesAndAnAtlasAndDrawsInTheWorldsPlace) {
  const Canvas canvas(160, 144);
  TestWindow::draw([&] {
    Graphics::setTarget(canvas);
    Graphics::clear({1, 0, 1});
  });
  game.globals.set("canvas"_n, CanvasHandle::make(canvas));
  game.lua(R"(game.data.render_pipelines = {mine = {drawWorld = function(context)
      local player = context.actors.player
      tell(player.px, player.facing, #context.actors.entities, context.terrainAtlas:getWidth())
      return canvas
    end}})");
  Pipelines::install(game.data());
  Pipelines::setLevel("mine", 1);
  addMap("YARD", {"....", "...."}, "objects = {{x = 3, y = 1, sprite = 'SPRITE_BOY'}}");
  begin("YARD", {1, 0}, Direction::left);
  EXPECT_EQ(picture().at(70, 70), (Pixel{255, 0, 255}));
  // Column 1 is 16 pixels in, and the two entities are the player and the boy. The picture above
  // has to be drawn first, as drawWorld does the telling.
  EXPECT_EQ(told(), "16 left 2 128");
  // Now drawWorld returns nil, and something other than the canvas must appear.
  game.lua("canvas = nil");
  EXPECT_NE(picture().at(70, 70), (Pixel{255, 0, 255}));
  Pipelines::install({});
}

}  // namespace
}  // namespace kirvane::gen2
