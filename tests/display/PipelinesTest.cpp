/*
 * Checks the render pipelines that mods register in the game's data: how levels are chosen, stored
 * and shown in the options, and what happens when a pipeline's functions fail or misbehave. The
 * fixture registers a handful from Lua, and the tests replace single functions in that same table
 * to change them. Levels and failures are held by Pipelines itself, outside the fixture's table.
 * Pipelines that draw the world exclude each other and the tilt, while those that work on the
 * finished frame can run beside them.
 */
#include "display/Pipelines.h"

#include "DisplayTest.h"
#include "base/Logger.h"
#include "display/CanvasHandle.h"
#include "display/Tilt.h"

namespace kirvane {
namespace {

class ModPipelines : public DisplayTest {
 protected:
  ModPipelines() {
    // A level is an index into levels, starting at 0, and a pipeline without that list is simply
    // off or on. fixed has a single entry and so stays at 0. _owners, junk and the numeric key are
    // there to be ignored as pipelines.
    game.lua(R"(
      local function nothing() end
      pipelines = {
        voxel = {priority = 5, levels = {'OFF', '15', '35'}, hotkey = 'v', drawWorld = nothing},
        iso = {label = 'Isometric', hotkey = 'v', drawWorld = nothing},
        grain = {hotkey = 'g', present = nothing, gate = function() return open end},
        fixed = {levels = {'ALWAYS'}, worldPresent = nothing},
        _owners = {voxel = 'cubes'}, junk = 7, [1] = {},
      }
      game.data.render_pipelines = pipelines)");
  }
  static std::string levels() {
    std::string text;
    // The list puts voxel first for its priority, and the rest follow by id, so the text has a
    // fixed order.
    for (const auto& entry : Pipelines::list()) text += entry.id + std::to_string(Pipelines::level(entry.id)) + " ";
    return text + "tilt" + std::to_string(Tilt::level());
  }
};

TEST_F(ModPipelines, OnlyOneOfThemOrTheTiltOwnsTheWorld) {
  Tilt::setLevel(2);
  // 9 is held to the highest level, 1. Since grain draws no world, switching it on leaves the tilt
  // at 2.
  Pipelines::setLevel("grain", 9);
  EXPECT_EQ(Pipelines::setLevel("nobody", 1) + Pipelines::cycle("fixed") + Pipelines::setLevel("_owners", 1), 0);
  EXPECT_EQ(levels(), "voxel0 fixed0 grain1 iso0 tilt2");
  Pipelines::cycle("iso");
  EXPECT_EQ(Pipelines::worldPipeline()->id, "iso");
  // Stepping back from 0 wraps round to the last level, 2, and taking the world switches iso off.
  Pipelines::cycle("voxel", -1);
  EXPECT_EQ(levels(), "voxel2 fixed0 grain1 iso0 tilt0");
  EXPECT_EQ(Pipelines::levelLabel("voxel") + Pipelines::levelLabel("voxel", 3) + Pipelines::levelLabel("grain"),
            "35OFFON");
}

TEST_F(ModPipelines, ComeBackFromTheOptionsWithoutLosingThoseOfAbsentMods) {
  // 7 is held to voxel's highest level, 2, and voxel wins the world over iso and the tilt. A level
  // that is text counts as 0, and gone belongs to no registered pipeline.
  game.lua("game.save.options = {tilt = 1, pipelines = {voxel = 7, iso = 1, grain = 'x', gone = 3}}");
  Tilt::applyOptions(game.options());
  Pipelines::applyOptions(game.options());
  EXPECT_EQ(levels(), "voxel2 fixed0 grain0 iso0 tilt0");
  const char* stored =
      "local o = game.save.options return o.tilt .. o.pipelines.voxel .. o.pipelines.iso .. o.pipelines.gone";
  // Applying does not write back: the stored numbers are still 1, 7, 1 and 3, although other
  // levels are in force.
  EXPECT_EQ(game.lua(stored).text(), "1713");

  game.globals.set("rows"_n, Pipelines::rows(game));
  EXPECT_EQ(game.lua("return rows[1].id .. rows[1].label .. rows[4].label").text(), "pipeline:voxelVOXELIsometric");
  EXPECT_EQ(game.lua("return rows[1].step(game, -1) and rows[1].value(game)").text(), "15");
  // A step in the menu does store the levels, which also clears the tilt and iso. The 3 of the
  // absent mod is kept, so its choice survives until it returns.
  EXPECT_EQ(game.lua(stored).text(), "0103");
}

TEST_F(ModPipelines, TakeTheirKeyOnlyWhenTheirGateIsOpen) {
  // The tables are empty because the key handling needs just to tell whether the current screen is
  // the overworld. A pipeline that draws the world takes its key there, while grain takes it over
  // a menu too.
  const Table overworld = Table::make(), menu = Table::make();
  EXPECT_FALSE(Pipelines::hotkey("v", menu, overworld));
  // Both voxel and iso want this key; voxel comes first in the list.
  EXPECT_EQ(Pipelines::hotkey("v", overworld, overworld), "voxel");
  game.lua("open = 1");
  // The gate returns 1, which is not true itself, so the key is left to others.
  EXPECT_FALSE(Pipelines::hotkey("g", overworld, overworld));
  game.lua("open = true");
  EXPECT_EQ(Pipelines::hotkey("g", menu, overworld), "grain");
  EXPECT_EQ(levels(), "voxel1 fixed0 grain1 iso0 tilt0");
}

TEST_F(ModPipelines, AreRetiredByTheirFirstFailureUntilTheOptionsAreApplied) {
  game.lua("ticks = 0 pipelines.voxel.update = function(dt, level) ticks = ticks + dt end");
  // Level 0 in Lua's error keeps the source position out of the message, so the texts below can be
  // compared exactly.
  game.lua("pipelines.voxel.drawWorld = function() error('no depth', 0) end");
  // voxel is still at level 0 here and yet gets its update. The 3 sent after the failure does not
  // arrive, so ticks ends at 2.
  Pipelines::update(2);
  Pipelines::setLevel("voxel", 1);
  // The second frame must not call the failed function again: one error is recorded, under the
  // owner's name from _owners.
  for (int frame = 0; frame < 2; frame++) EXPECT_TRUE(Pipelines::drawWorld("voxel", {}).absent());
  Pipelines::update(3);
  EXPECT_FALSE(Pipelines::worldPipeline());
  EXPECT_EQ(game.lua("return ticks").integer(), 2);
  EXPECT_THAT(Logger::history().back(),
              testing::EndsWith("render pipeline voxel failed: no depth -- disabled for this session"));
  ASSERT_EQ(game.modErrors.length(), 1);
  EXPECT_EQ(game.modErrors.get(1).text(), "cubes: render pipeline failed: no depth");
  Pipelines::applyOptions(Table(game.lua("return {pipelines = {voxel = 1}}")));
  EXPECT_TRUE(Pipelines::worldPipeline());
}

TEST_F(ModPipelines, WorkOnTheFinishedFrameAndCannotSpoilIt) {
  const PixelData plain = compose({});
  const Canvas own(10, 10);
  // It leaves the render target and the colour changed, and returns its own canvas. The frame
  // after it must not depend on either being restored by the mod.
  game.globals.set("untidy"_n, Function([&](const Values&) {
                     Graphics::setTarget(own);
                     Graphics::clear({0, 1, 0});
                     Graphics::setColor(BLACK);
                     return Values{CanvasHandle::make(own)};
                   }));
  Pipelines::setLevel("grain", 1);
  game.lua(
      "pipelines.grain.present = function(canvas, ctx) untidy() size = ctx.width + canvas:getHeight() return 'text' "
      "end");
  // A result that is no canvas leaves the frame as it was, whatever the function did to the
  // graphics state.
  EXPECT_TRUE(samePixels(compose({}), plain));
  EXPECT_EQ(game.lua("return size").integer(), 480 + 288);
  game.lua("pipelines.grain.present = untidy");
  // A returned canvas replaces the whole frame; at 10 by 10 it covers just the corner.
  EXPECT_EQ(boundsOf(compose({}), SEEN_GREEN), (Rect{0, 0, 10, 10}));
  game.lua("pipelines.grain.available = function() return 'yes' end");
  // available has to answer true itself, so 'yes' switches the pipeline off.
  EXPECT_FALSE(Pipelines::wantsPresent());
  EXPECT_TRUE(samePixels(compose({}), plain));
}

}  // namespace
}  // namespace kirvane
