/*
 * Draws the overworld into small windows and checks single pixels, or whole pictures against
 * stored ones. WorldPictureTest builds its art from flat shades and gives each palette a mark, so
 * that a pixel tells which picture and which palette it came from. SeenWorld joins a TestWorld to
 * a renderer, and its frame() draws without running a step, so what Lua changed in between must
 * show by drawing alone. PracticeTown uses the practice dataset instead. Colour mode, tilt, zoom
 * and the animation's clock are shared state, which the cases set before they draw.
 */
#include "display/CanvasHandle.h"
#include "display/GameViewport.h"
#include "display/Pipelines.h"
#include "display/Renderer.h"
#include "display/Tilt.h"
#include "display/ZoneBlit.h"
#include "render/font/Font.h"
#include "render/tiles/TileAnimation.h"
#include "support/Practice.h"
#include "support/RenderTest.h"
#include "support/TestSession.h"
#include "support/TestWorld.h"
#include "support/WidgetTest.h"

namespace kirvane {
namespace {

constexpr Size CLASSIC{160, 144};

// An overworld and what it takes to see it.
struct SeenWorld : TestWorld {
  explicit SeenWorld(const Table& data = {}) : TestWorld(data) {
    use(renderer);
    renderer.init(this);
  }
  // Tilt, zoom, pipelines and viewport outlive this object, so they are put back for the next one.
  ~SeenWorld() override {
    Tilt::reset();
    Zoom::reset();
    Pipelines::install({});
    GameViewport::reset();
  }
  // The stack draws between beginFrame and endFrame, and the palettes and zones are asked for only
  // afterwards, so they fit the world as the drawing left it.
  PixelData frame(Size window = CLASSIC) {
    return TestWindow::frame(window, [&] {
      GameViewport::begin(1);
      renderer.beginFrame(true);
      stack().draw();
      renderer.endFrame(world.sgbPalettes(*this), readZones(world.face().call("sgbWorldZones"_n, {})[0]));
      GameViewport::finish(*this);
    });
  }
  Renderer renderer;
};

// Numbers by which made-up palettes are told apart: marked() makes a palette from one and
// markedPixel() the colour of one of its shades. ROUTE is 11 and OWN 12.
enum Mark { TOWN = 10, ROUTE, OWN, GROUPS = 20, CLOTHES = 30 };

// The small maps in flat shades: ground is 0, a wall 2, and the comma is grass, in stripes of both. The player is a
// black square, and others a square of shade 2, which shows as 1. At first the player covers 64, 60 to 79, 75.
class WorldPictureTest : public RenderTest {
 protected:
  WorldPictureTest() {
    // The atlas has 16 tiles a row and a tile's number is its character code, so the wall, 35, is
    // in row 2, column 3. The comma is 44, the same number that is set as grassTile below.
    put("atlas.png", painted(128, 64, [](int x, int y) {
          const int tile = y / 8 * 16 + x / 8;
          return gray(tile == '#' || (tile == ',' && x % 2 == 0) ? 2 : 0);
        }));
    put("player.png", PixelData(16, 16, gray(3)));
    put("other.png", PixelData(16, 16, gray(2)));
    put("assets/generated/fx/shadow.png", PixelData(8, 8, gray(2)));
    put("assets/generated/fx/heal_machine.png",
        painted(8, 16, [](int x, int y) { return gray(x == 0 && y % 8 == 0 ? 3 : 0); }));
    put("assets/generated/emotes.png", painted(32, 16, [](int x, int) { return gray(x < 16 ? 3 : 2); }));
    ship("palettes_gbc", formatText("world = {tileGroups = {OVERWORLD = {}}, groupColors = {OVERWORLD = %s},"
                                    "spriteAssignment = {[0] = 0}, spritePalettes = {[0] = %s}}",
                                    markedGroups(GROUPS - 7), marked(CLOTHES)));
    game.lua(formatText(R"(
        local data = game.data
        for id, tileset in pairs(data.tilesets) do tileset.id, tileset.image, tileset.grassTile = id, 'atlas.png', 44 end
        data.sprites = {SPRITE_OXA = {image = 'player.png', source = '[0]'}, OTHER = {image = 'other.png'}}
        data.palettes = {palettes = {TOWN = %s, ROUTE = %s, OWN = %s}}
        data.field.palettes.byMap.TOWN = 'TOWN')",
                        marked(TOWN), marked(ROUTE), marked(OWN)));
  }
  SeenWorld game;
};

TEST_F(WorldPictureTest, JoinsItsNeighbourWithoutASeamAndColoursEachMapItsOwnWay) {
  game.addObject("ROUTE", "sprite = 'OTHER', x = 1, y = 2");
  game.enter("TOWN", {4, 0}, Direction::up);
  const PixelData fromTown = game.frame();
  EXPECT_EQ(fromTown.at(63, 63), markedPixel(ROUTE, 2));
  EXPECT_EQ(fromTown.at(63, 64), markedPixel(TOWN, 2));
  EXPECT_EQ(fromTown.at(70, 55), markedPixel(ROUTE, 0));
  // ROUTE 1,2 is TOWN 3,-2. With the town's top row at 64 that cell begins at 48, 32, and people
  // are drawn 4 pixels higher, at 28.
  EXPECT_EQ(fromTown.at(48, 28), markedPixel(ROUTE, 1)) << "who stands over there";

  game.walk("u");
  ASSERT_EQ(game.where(), "ROUTE 2,3 up");
  const PixelData fromRoute = game.frame();
  // The view has moved up by a cell, so the same spots are 16 pixels lower and must look alike
  // from either map.
  for (const auto& [x, y] : {std::pair{63, 63}, {63, 64}, {48, 28}})
    EXPECT_EQ(fromRoute.at(x, y + 16), fromTown.at(x, y));
}

TEST_F(WorldPictureTest, ColoursARoomAsThePlaceOutsideUnlessItHasAPalette) {
  game.enter("TOWN", {4, 3}, Direction::up);
  game.walk("u");
  EXPECT_EQ(markOf(game.world.sgbPalettes(game)->at(0).colors), TOWN);
  // A palette of the tileset goes before that of the town outside, and the map's own, set next,
  // before both.
  game.lua("game.data.field.palettes.byTileset.HOME = 'ROUTE'");
  EXPECT_EQ(game.frame().at(60, 60), markedPixel(ROUTE, 0));
  game.lua("game.data.maps.HOUSE.palette = 'OWN'");
  EXPECT_EQ(game.frame().at(60, 60), markedPixel(OWN, 0));
}

TEST_F(WorldPictureTest, ColoursTheWholeOfAWideViewInEveryModeWithoutAnUpdate) {
  game.enter("TOWN", {1, 1});
  // The window has 70 columns more on either side than the classic screen, so 277 is 207 there.
  // With the town's left edge at 48 that is its last column, 159, in the wall at 9,1.
  const auto corner = [&] { return game.frame({300, 144}).at(277, 72); };
  EXPECT_EQ(corner(), markedPixel(TOWN, 2));
  PaletteFX::setMode("oxapp");
  EXPECT_EQ(corner(), markedPixel(GROUPS, 2));
  // This mode bakes its colours into the picture, so no zones remain to be coloured afterwards.
  EXPECT_EQ(game.world.sgbWorldZones()->size(), 0u);
  PaletteFX::setMode("classic");
  game.lua("game.data.palettes = nil");
  EXPECT_EQ(corner(), pixelOf(PaletteFX::CLASSIC[2]));
}

TEST_F(WorldPictureTest, DarkensZonesAndBakedColoursAlike) {
  game.enter("TOWN", {4, 3});
  for (const auto& [mode, mark] : {std::pair{"gbc", TOWN}, {"oxapp", GROUPS}}) {
    PaletteFX::setMode(mode);
    game.lua("ow.dark = true");
    EXPECT_EQ(game.frame().at(60, 70), markedPixel(mark, 2));
    game.lua("ow.dark = false");
    EXPECT_EQ(game.frame().at(60, 70), markedPixel(mark, 0));
  }
  game.lua("ow.dark = true");
  game.frame();
  game.stack().clear();
  EXPECT_FALSE(PaletteFX::darkWorld()) << "the title screen would bake its pictures dark";
}

TEST_F(WorldPictureTest, PutsWhoeverStandsLowerInFront) {
  game.addObject("TOWN", "sprite = 'OTHER', x = 7, y = 3");
  game.enter("TOWN", {7, 2});
  // The player covers rows 60 to 75. The other one covers 68 to 83 when 8 lower and shows at 72; 8
  // higher they cover 52 to 67 and are hidden at 62.
  game.lua("ow.npcs[1].py = ow.player.py + 8");
  EXPECT_EQ(game.frame().at(70, 72), markedPixel(TOWN, 1));
  game.lua("ow.npcs[1].py = ow.player.py - 8");
  EXPECT_EQ(game.frame().at(70, 62), markedPixel(TOWN, 3));
}

TEST_F(WorldPictureTest, HidesFeetInGrassInEveryKindOfColour) {
  struct Case {
    const char* mode;
    int tilt;
    Pixel blade, player;
  };
  // The lower tiles of this grass cell begin at row 72, so row 74 is at the player's feet. Column
  // 70 is even and shows a blade, while 71 is odd and lets the player through.
  game.enter("TOWN", {1, 6});
  for (const Case& c : {Case{"gbc", 0, markedPixel(TOWN, 2), markedPixel(TOWN, 3)},
                        Case{"gbc", 2, markedPixel(TOWN, 2), markedPixel(TOWN, 3)},
                        Case{"oxapp", 0, markedPixel(GROUPS, 2), markedPixel(CLOTHES, 3)},
                        Case{"oxapp", 2, markedPixel(GROUPS, 2), markedPixel(CLOTHES, 3)},
                        Case{"ogoxa", 0, pixelOf(PaletteFX::GBC_BG[2]), gray(3)}}) {
    SCOPED_TRACE(formatText("%s %d", c.mode, c.tilt));
    PaletteFX::setMode(c.mode);
    Tilt::applyOptions(Table::make({{"tilt"_n, c.tilt}}));
    const PixelData picture = game.frame();
    EXPECT_EQ(picture.at(70, 70), c.player);
    EXPECT_EQ(picture.at(70, 74), c.blade);
    EXPECT_EQ(picture.at(71, 74), c.player);
  }
}

TEST_F(WorldPictureTest, LiftsAHoppingPlayerOffTheirShadow) {
  game.enter("TOWN", {2, 3});
  game.hold(Button::down);
  // At this height the player covers rows 48 to 63 instead of 60 to 75. The shadow stays on the
  // ground from 64, 68 to 79, 83, and row 65 between them shows bare floor.
  ASSERT_TRUE(game.stepUntil([&] { return game.world.player().hopHeight() == 12; }));
  const PixelData picture = game.frame();
  EXPECT_EQ(picture.at(64, 48), markedPixel(TOWN, 3));
  EXPECT_EQ(picture.at(64, 65), markedPixel(TOWN, 0));
  for (const auto& [x, y] : {std::pair{64, 68}, {79, 83}}) EXPECT_EQ(picture.at(x, y), markedPixel(TOWN, 1));
}

TEST_F(WorldPictureTest, ShowsTheBubbleThatIsAskedForWhereverTheCameraHasPanned) {
  game.enter("TOWN", {7, 3});
  // The pan moves the player from 64, 60 to 43.5, 68, which is drawn at 44, and the bubble sits 16
  // above, at 52. Its last pixel is 59, 67. The picture holds two bubbles, so a third draws
  // nothing.
  game.lua("ow.cameraPan = {ox = 20.5, oy = -8} ow.emote = {npc = ow.player}");
  EXPECT_EQ(game.frame().at(44, 52), markedPixel(TOWN, 3));
  game.lua("ow.emote.bubble = 2");
  EXPECT_EQ(game.frame().at(59, 67), markedPixel(TOWN, 1));
  game.lua("ow.emote.bubble = 3");
  EXPECT_EQ(game.frame().at(59, 67), markedPixel(TOWN, 0));
}

TEST_F(WorldPictureTest, LaysABallOnTheMachineForEachMonster) {
  game.enter("TOWN", {7, 3});
  game.lua("ow.healAnim = {balls = 3, lit = true}");
  const PixelData picture = game.frame();
  // The first spot is the machine's corner. The balls lie in two columns 8 apart and rows 5 apart,
  // filled from the left, so the third is at 40, 32 and the place beside it stays empty.
  for (const auto& [x, y] : {std::pair{44, 20}, {40, 27}, {48, 27}, {40, 32}})
    EXPECT_EQ(picture.at(x, y), markedPixel(TOWN, 3));
  EXPECT_NE(picture.at(48, 32), markedPixel(TOWN, 3));
}

TEST_F(WorldPictureTest, ShowsAReplacedBlockAndAModsPicturesAtOnce) {
  game.enter("TOWN", {4, 3});
  EXPECT_EQ(game.frame().at(100, 60), markedPixel(TOWN, 0));
  // The town's top left corner is at 0, 16 here, so the pixel 100, 60 is 100, 44 in the town.
  // Blocks are 32 pixels wide, which makes that block 3,1.
  game.world.replaceBlock(3, 1, game.world.map().tiles().blockAt(0, 0).value());
  EXPECT_EQ(game.frame().at(100, 60), markedPixel(TOWN, 2));
  put("player.png", PixelData(16, 16, gray(2)));
  Assets::invalidate();
  EXPECT_EQ(game.frame().at(70, 70), markedPixel(TOWN, 1));
}

TEST_F(WorldPictureTest, LetsAModDrawASpriteUnlessItFails) {
  game.enter("TOWN", {4, 3});
  game.frame();
  game.lua(R"(local ours = ow.player.sprite.draw
              function ow.player.sprite:draw(px, py, ...) ours(self, px + 16, py, ...) end)");
  const PixelData moved = game.frame();
  EXPECT_EQ(moved.at(70, 70), markedPixel(TOWN, 0));
  EXPECT_EQ(moved.at(86, 70), markedPixel(TOWN, 3));
  // When the mod's method throws, the sprite's own drawing steps in at the usual place, not a cell
  // to the right.
  game.lua("function ow.player.sprite:draw() error('broken') end");
  EXPECT_EQ(game.frame().at(70, 70), markedPixel(TOWN, 3));
}

TEST_F(WorldPictureTest, FinishesAFrameInWhichAModLeavesTheOverworld) {
  game.addObject("TOWN", "sprite = 'OTHER', x = 1, y = 5");
  game.enter("TOWN", {1, 6});
  game.frame();
  game.globals.set("collect"_n, Function([](const Values&) { return collectAllGarbage(), Values{}; }));
  // This person stands higher than the player and is drawn first, so the stack is emptied and
  // garbage collected in mid-frame. The player's grass still has to be drawn after that, with
  // whatever it needs kept alive.
  game.lua("ow.npcs[1].sprite.draw = function() game.stack:clear() collect() end");
  EXPECT_EQ(game.frame().at(70, 74), markedPixel(TOWN, 2)) << "the grass over the player's feet";
  EXPECT_TRUE(game.lua("return rawget(ow.map, 'renderer')").absent());
}

TEST_F(WorldPictureTest, GoesOnWithoutThePicturesThatAreMissing) {
  game.addObject("TOWN", "sprite = 'UNHEARD_OF', x = 3, y = 3");
  game.lua("game.data.tilesets.OVERWORLD.image = 'missing.png'");
  game.enter("TOWN", {4, 3});
  EXPECT_EQ(game.frame().at(70, 70), markedPixel(TOWN, 3));
}

TEST_F(WorldPictureTest, MovesTheWaterByTheTimeBetweenItsDraws) {
  game.enter("TOWN", {4, 3});
  double now = 100;
  WorldPicture picture(game, [&] { return now; });
  const auto drawAfter = [&](double seconds) {
    now += seconds;
    const int64_t before = TileAnimation::animFrame();
    TestWindow::frame(CLASSIC, [&] {
      game.renderer.beginFrame(true);
      picture.draw(game.world.face());
      game.renderer.endFrame(std::nullopt);
    });
    return TileAnimation::animFrame() - before;
  };
  // The first draw has nothing to measure from, so its 5 seconds count for nothing. Each later
  // 0.125 is 7.5 frames at 60 a second, and 15 in all shows that the half frame is carried over.
  EXPECT_EQ(drawAfter(5), 0);
  EXPECT_EQ(drawAfter(0.125) + drawAfter(0.125), 15);
}

TEST_F(WorldPictureTest, YieldsToAPipelineOnlyInTheFramesThatItDraws) {
  constexpr Pixel ITS{255, 0, 255};
  const Canvas canvas(160, 144);
  TestWindow::draw([&] {
    Graphics::setTarget(canvas);
    Graphics::clear({1, 0, 1});
  });
  game.globals.set("canvas"_n, CanvasHandle::make(canvas));
  // At 5,3 the player is at pixel 80 and shown at 64, hence a camera.x of 16. Once canvas is nil
  // the pipeline returns no picture, and the world is drawn as usual.
  game.lua(R"(game.data.render_pipelines = {mine = {drawWorld = function(context)
      tell(context.camera.x .. ' ' .. context.overworld.player.sprite.frameWidth)
      return canvas
    end}})");
  Pipelines::install(game.data());
  Pipelines::setLevel("mine", 1);
  game.enter("TOWN", {5, 3});
  EXPECT_EQ(game.frame().at(70, 70), ITS);
  EXPECT_EQ(game.told(), "16 16");
  game.lua("canvas = nil");
  EXPECT_EQ(game.frame().at(70, 70), markedPixel(TOWN, 3));
}

class PracticeTown : public RenderTest {
 protected:
  PracticeTown() { Assets::readFrom(nullptr); }
  // A new overworld's first draw lets no time pass.
  PixelData seen(const char* mode, Size window, int tilt = 0, int zoom = 0, const char* map = "WISKET_TOWN",
                 Cell cell = {8, 8}) {
    while (TileAnimation::animFrame() % 160 != 0) TileAnimation::tick(1 / 60.0);
    // The loop above has brought the shared animation frame to a multiple of 160, so the picture
    // does not depend on what was drawn before.
    SeenWorld game(data);
    PaletteFX::setMode(mode);
    Tilt::applyOptions(Table::make({{"tilt"_n, tilt}}));
    Zoom::offset = zoom;
    game.enter(map, cell);
    return game.frame(window);
  }
  const Table data = practice::dataset();
};

// Someone of the server's, half a cell on the way.
Entity guest(const Table& data, int number, Cell cell, Direction facing) {
  Entity player = makePlayer(data, cell, facing);
  // Only the axis of the facing is moved: a guest at 5,8 facing right gets px = 5 * 16 + 8 = 88.
  player.set(facing == Direction::up || facing == Direction::down ? "py"_n : "px"_n,
             16.0 * (facing == Direction::up || facing == Direction::down ? cell.y : cell.x) + 8);
  for (const auto& [field, value] : {std::pair<Name, Value>{"onlinePlayerId"_n, number},
                                     {"onlineName"_n, "Guest " + std::to_string(number)},
                                     {"authorityVisualMoving"_n, true},
                                     {"animClock"_n, 6}})
    player.set(field, value);
  return player;
}

TEST_F(PracticeTown, ShowsOtherPlayersWithTheirNamesAndFollowers) {
  Font::load(data);
  std::vector<PixelData> seen;
  for (const int tilt : {0, 3}) {
    while (TileAnimation::animFrame() % 160 != 0) TileAnimation::tick(1 / 60.0);
    SeenWorld game(data);
    TestSession server(game);
    Tilt::applyOptions(Table::make({{"tilt"_n, tilt}}));
    game.enter("WISKET_TOWN", {8, 8});
    server.players = {guest(data, 1, {5, 8}, Direction::right), guest(data, 2, {12, 12}, Direction::down),
                      guest(data, 3, {12, 7}, Direction::left)};
    // A follower is a player with another sprite and a flag. It gets no onlineName, unlike the
    // guest whom it follows from one cell behind.
    Entity follower = makePlayer(data, {4, 8}, Direction::right);
    const Table sprite = data.table("sprites"_n).table("SPRITE_BRAMBLIT"_n);
    follower.set("sprite"_n, Held<SpriteRenderer>::make(sprite, "follower").face());
    follower.set("onlineFollower"_n, true);
    server.players.push_back(follower);
    seen.push_back(game.frame({288, 256}));
  }
  Font::unload();
  EXPECT_TRUE(looksLike(sheetOf(seen), "world/nameplates", 1));  // drivers round what shines through
}

// After a change to the town's art, tools/refresh-pictures writes these anew.
TEST_F(PracticeTown, LooksAsItDid) {
  EXPECT_TRUE(looksLike(seen("gbc", CLASSIC), "world/town"));
  EXPECT_TRUE(looksLike(seen("ogoxa", CLASSIC), "world/town-hardware"));
  EXPECT_TRUE(looksLike(seen("oxapp", {800, 600}, 0, -3), "world/town-advanced-survey"));
}

TEST_F(PracticeTown, HasColoursForEveryMapSpriteAndSpeciesInEachEdition) {
  for (const char* edition : {"oxa", "corsel"}) {
    GameVersion::set(edition);
    PaletteFX::setMode("oxapp");
    // The loops expect rather than assert, so one run names each map, sprite or species without
    // colours.
    for (const auto& [id, map] : data.table("maps"_n).entries())
      EXPECT_TRUE(PaletteFX::worldGroupColors(data, Table(map).get("tileset"_n).text(), id.text())) << id.text();
    for (const auto& [id, sprite] : data.table("sprites"_n).entries())
      EXPECT_TRUE(PaletteFX::spriteObp(Table(sprite), "")) << id.text();
    for (const auto& [id, species] : data.table("kirvane"_n).entries())
      EXPECT_TRUE(PaletteFX::monPal({}, id.text())) << id.text();
    for (const char* name : {"GREENBAR", "YELLOWBAR", "REDBAR", "BLACK", "GRAYMON", "ZEZADIR"})
      EXPECT_TRUE(PaletteFX::pal({}, name)) << name;
  }
  EXPECT_EQ(PaletteFX::worldGroupAt("BEACH_HOUSE", "", 60), 5);
  EXPECT_EQ(PaletteFX::worldGroupAt("BEACH_HOUSE", "", 96), 7);
  for (const Table& mascot :
       {data.table("sprites"_n).table("SPRITE_BRAMBLIT"_n), record("source = 'SurfingBramblitSprite'")})
    EXPECT_EQ(PaletteFX::spriteObp(mascot, "")->colors[1], (Rgb{255, 255, 0}));
}

TEST_F(WorldPictureTest, ThePoisonsFlashWaitsUnderATextAndEndsWithItsMap) {
  game.enter("TOWN", {4, 4});
  const PixelData plain = game.frame();
  const auto isDark = [&] { return game.frame().encodePng() != plain.encodePng(); };
  // Drawing runs no step, so the 12 does not count down between the pictures. The empty table
  // pushed on the stack covers the overworld and holds the flash back; setMap ends it for good.
  game.lua("ow.poisonFlash = 12 game.stack:push({})");
  EXPECT_FALSE(isDark());
  game.stack().pop();
  EXPECT_TRUE(isDark());
  game.lua("ow:setMap('TOWN', 4, 4)");
  EXPECT_FALSE(isDark());
}

TEST_F(WorldPictureTest, TheLargestNumbersThatAModMayWriteOverflowNothing) {
  // The lines act on the same data one after another, so the third puts the offset back to 0
  // before it stretches the height. In each case the way north must be refused, not led to a cell
  // that wrapped round.
  for (const char* written :
       {"maps.TOWN.connections.north.offset = 2147483647", "maps.TOWN.connections.north.offset = -2147483648",
        "maps.TOWN.connections.north.offset = 0 maps.ROUTE.height = 2147483647",
        "maps.TOWN.width, maps.TOWN.height = 2147483647, 2147483647"}) {
    game.lua(std::string("local maps = game.data.maps ") + written);
    game.enter("TOWN", {4, 0}, Direction::up);
    game.walk("u");
    game.frame();
    EXPECT_EQ(game.where(), "TOWN 4,0 up") << written;
  }
  EXPECT_TRUE(game.world.map().warpAtCell({65535, 65535}).absent());
}

TEST_F(WorldPictureTest, ARebuildShowsTheBlocksThatAModsMethodAnswers) {
  game.enter("TOWN", {4, 3});
  const PixelData plain = game.frame();
  // Tiles are half a cell wide, so cell 4,2 covers tiles 8 to 9 and 4 to 5, and the one that
  // counts for the cell is its lower left, 8, 5.
  EXPECT_TRUE(game.lua("return ow.map:tileAt(8, 5) == ow.map:cellTile(4, 2) and not ow.map:tileAt(-1, 0)").isTrue());
  // The method on the map itself hides the inherited one, which it calls for block 0,0 wherever it
  // is asked. When the next one throws, the rebuild falls back to the map's own blocks.
  game.lua("function ow.map:blockAt() return getmetatable(self).__index.blockAt(self, 0, 0) end");
  game.world.map().rebuildPicture();
  EXPECT_NE(game.frame(), plain);
  game.lua("function ow.map:blockAt() error('no blocks') end");
  game.world.map().rebuildPicture();
  EXPECT_EQ(game.frame(), plain);
}

}  // namespace
}  // namespace kirvane
