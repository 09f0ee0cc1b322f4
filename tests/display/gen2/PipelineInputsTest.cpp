/*
 * Tests what feeds a pipeline: actors gathered from Lua tables, and a terrain atlas baked for a
 * map. The first fixture publishes collect to Lua, so a test describes its groups there and reads
 * the answer back. The second is itself the tile source given to forMap, so a test steers the bake
 * by changing the fixture's fields between calls.
 */
#include "display/CanvasHandle.h"
#include "display/DisplayTest.h"
#include "display/gen2/PipelineActors.h"
#include "display/gen2/PipelineTerrain.h"
#include "render/color/GbcPalette.h"
#include "support/Logged.h"
#include "support/Lua.h"

namespace kirvane::gen2 {
namespace {

struct PipelineActors : testing::Test {
  PipelineActors() {
    game.globals.set("collect"_n, Function([](const Values& given) {
                       return Values{Gen2PipelineActors::collect(Table(given[0]))};
                     }));
    game.lua(R"(function one(more)
      local source = {px = 16, py = 32, cellX = 1, cellY = 2, facing = 'left',
                      sprite = {def = {image = 'a.png'}, resolveImage = function() return 'sheet' end}}
      for key, value in pairs(more or {}) do source[key] = value end
      return source
    end)");
  }
  TestGame game;
};

TEST_F(PipelineActors, StandInTheOrderOfDrawing) {
  // Players are given as 9 before 2 and come out by number, while the followers, px 1 before 0,
  // keep the order of their list. With hideActors the player is still returned on its own.
  EXPECT_EQ(game.lua(R"(
    local groups = {player = one(), players = {[9] = one{px = 9}, [2] = one{px = 2}}, field = {one()}, moving = {one()},
                    static = {one()}, legendary = {one()}, follower = {one{px = 1}, one{px = 0}}}
    local seen = {}
    for _, actor in ipairs(collect(groups).entities) do seen[#seen + 1] = actor.kind .. (actor.px == 16 and '' or actor.px) end
    groups.hideActors = true
    assert(collect(groups).player.isPlayer and #collect(groups).entities == 0)
    return table.concat(seen, ' '))")
                .text(),
            "player remote2 remote9 follower1 follower0 legendary static moving field");
}

TEST_F(PipelineActors, TakeTheirPoseFromTheirKind) {
  // The actor under test is entities[2], since the player stands first. In the first row y is 32 -
  // 4 = 28. The same turnTimer gives phase 1 to a remote player and 0 to a static actor.
  for (const auto& [group, source, pose] : std::initializer_list<std::array<const char*, 3>>{
           {"players", "moving = true, animClock = 3, spriteYOffset = -4", "28 left 0"},
           {"players", "moving = true, animClock = 20", "32 left 1"},
           {"players", "moving = true, animClock = 12", "32 left 0"},
           {"players", "turnTimer = 1", "32 left 1"},
           {"players", "turnTimer = 1, spinFrames = 5, spinTimer = 9", "32 up 0"},
           {"follower", "moving = true, animClock = 11, spinFrames = 5", "32 left 0"},
           {"follower", "authorityVisualMoving = true, animClock = 11", "32 left 1"},
           {"moving", "walkFrame = 3", "32 left 3"},
           {"static", "turnTimer = 1", "32 left 0"}})
    EXPECT_EQ(
        game.lua(formatText("local _, _, y, facing, phase = collect{player = one(), %s = {one{%s}}}.entities[2]:pose()"
                            "return y .. ' ' .. facing .. ' ' .. phase",
                            group, source))
            .text(),
        pose)
        << source;
}

TEST_F(PipelineActors, AreAllDeclinedForOneThatCannotBeShown) {
  // One bad source makes the whole result nil, the sound player included. A resolver that raises
  // also ends in nil, not in an error.
  for (const char* source : {"px = 0/0", "cellY = '2'", "facing = 'north'", "fishing = true, fishSheet = 'rod'",
                             "sprite = {def = {image = 'a'}}", "sprite = {def = {image = 'a'}, resolveImage = error}"})
    EXPECT_TRUE(game.lua(formatText("return collect{player = one(), field = {one{%s}}}", source)).absent()) << source;
}

TEST_F(PipelineActors, LeadBackToNothingLive) {
  // def contains itself, so the copy has to remember the tables it has already met, or it would
  // never end.
  EXPECT_TRUE(game.lua(R"(
    local player = one{bigSymmetric = true}
    local def = player.sprite.def
    def.self, def.run, def.owner, def.sizes = def, print, game, {8, 16}
    local sprite = collect{player = player}.player.sprite
    local copy = sprite.def
    return copy.big and not def.big and copy.self == copy and copy.sizes ~= def.sizes and copy.sizes[2] == 16
      and not copy.run and not copy.owner and sprite.resolveImage() == 'sheet')")
                  .truthy());
}

// Two white tiles, of which the second is black at odd steps.
struct PipelineTerrain : DisplayTest, TerrainSource {
  using Frame = TerrainSource::Frame;
  std::optional<Tiles> tilesOf(const Table&) override { return tiles; }
  // Returning no frame leaves the tile its picture from the sheet.
  std::optional<Frame> animatedTile(const Table&, int tile) override {
    asked++;
    if (fails) throw Error("no sheet");
    return tile == 1 && *tiles.animationTimer % 2 ? std::optional(Frame{black, {0, 8, 8, 8}}) : std::nullopt;
  }
  Tiles tiles{"TOWN", Image(PixelData(16, 8, SEEN_WHITE)),
              2,      {*zone(SEEN_RED, {}).colors, *zone(SEEN_GREEN, {}).colors},
              {1},    0};
  Image black{PixelData(8, 16, SEEN_BLACK)};
  int asked = 0;
  bool fails = false;
  Gen2PipelineTerrain terrain;
  Table map = literal("{id = 'TOWN', def = {}}");
};

TEST_F(PipelineTerrain, IsBakedAnewOnlyWhenWhatItIsMadeOfChanges) {
  const Value atlas = terrain.forMap(*this, map);
  const auto colorOf = [&](int tile) { return CanvasHandle::canvasOf(atlas).read().at(8 * tile, 0); };
  EXPECT_TRUE(colorOf(0) == SEEN_GREEN && colorOf(1) == SEEN_RED);
  tiles.animationTimer = 8;
  EXPECT_TRUE(terrain.forMap(*this, map).is(atlas) && asked == 2);
  // Tile 1 looks different now, yet the value is the same: the canvas is repainted in place, so
  // holders of the atlas see the change.
  tiles.animationTimer = 9;
  EXPECT_TRUE(terrain.forMap(*this, map).is(atlas));
  EXPECT_EQ(colorOf(1), SEEN_BLUE);
  // The mode outlives the call, so it is set back right after the bake; colorOf then reads what
  // was painted under dmg.
  GbcPalette::setMode("dmg");
  terrain.forMap(*this, map);
  GbcPalette::setMode("gbc");
  EXPECT_EQ(colorOf(0), SEEN_WHITE);

  map = {};
  // The test still holds atlas, but the canvas lives only as long as the map. Lua frees an object
  // with a finalizer one cycle after finding it dead.
  for (int round = 0; round < 2; round++) collectAllGarbage();
  EXPECT_FALSE(CanvasHandle::canvasOf(atlas)) << "it goes with its map";
}

TEST_F(PipelineTerrain, IsNoneForASheetOfAnotherWidthAndWarnsOnceOfAFailure) {
  // The sheet is 16 pixels wide, room for two tiles of 8, not for 16.
  tiles.tilesPerRow = 16;
  EXPECT_TRUE(terrain.forMap(*this, map).absent());
  tiles.tilesPerRow = 2;
  fails = true;
  EXPECT_TRUE(terrain.forMap(*this, map).absent() && terrain.forMap(*this, map).absent());
  EXPECT_EQ(timesLogged("Orvo terrain atlas unavailable for TOWN: no sheet"), 1);
  // The failure is not remembered as final: once the source works, the next call bakes.
  fails = false;
  EXPECT_FALSE(terrain.forMap(*this, map).absent());
}

}  // namespace
}  // namespace kirvane::gen2
