/*
 * Follows the names of online players from raw entity records to the screen. compactName shortens
 * a name, collect turns entities into plates, and drawFlat or drawProjected places them; offerTo
 * puts a drawing function into a context for others to call. To check positions without reading
 * pixels, the tests pass a Lua renderer that reports its arguments through tell, and read them
 * back with told().
 */
#include "base/text/Format.h"
#include "display/OnlineNameplates.h"
#include "support/Lua.h"
#include "support/WidgetTest.h"

namespace kirvane {
namespace {

using Plates = OnlineNameplates::Plates;

struct Nameplates : WidgetTest {
  // One walking player named AB. Its foot point lies 8 right of and 16 below the given position,
  // as the record for ANN further down shows.
  Plates plateAt(int px, int py) {
    return OnlineNameplates::collect(
        record(formatText("{onlinePlayerId = 1, onlineName = 'AB', px = %d, py = %d}", px, py)));
  }
  Table telling(const std::string& more = "") {
    // The renderer returns nothing, which counts as a drawn plate. One that returns false is not
    // counted.
    return record("renderer = function(plate, ...) tell(plate.text, ...) end, " + more);
  }
};

TEST_F(Nameplates, ShowANameInOneShortLine) {
  // Runs of blanks shrink to one, control characters vanish and the ends are trimmed; a name with
  // nothing left is no name. Twelve characters fit, while thirteen are cut to eleven and a dot.
  // The last case counts characters rather than bytes, since é takes two bytes in UTF-8.
  for (const auto& [name, shown] :
       std::initializer_list<std::pair<Value, const char*>>{{" \tANN \n\x01 MAY\x7F", "ANN MAY"},
                                                            {"\x01\x02", "none"},
                                                            {{}, "none"},
                                                            {42, "42"},
                                                            {"ABCDEFGHIJKL", "ABCDEFGHIJKL"},
                                                            {"ABCDEFGHIJKLM", "ABCDEFGHIJK."},
                                                            {"ABCDEFGHIJKé", "ABCDEFGHIJKé"}})
    EXPECT_EQ(OnlineNameplates::compactName(name).value_or("none"), shown);
}

TEST_F(Nameplates, BelongToPlayersWhoWalkTheField) {
  const Plates plates = OnlineNameplates::collect(record(R"(
    {onlineName = 'NO ID'}, {onlinePlayerId = 2, onlineName = 'BUSY', onlineMode = 'encounter'},
    {onlinePlayerId = 3, onlineName = ' '}, {onlinePlayerId = 4, onlineName = 'ANN', px = 32, py = 48},
    {onlinePlayerId = 5, onlineName = 'BO', onlineMode = 'world'})"));
  // Dropped are the player without an id, the one in an encounter and the one with a blank name.
  // No mode at all counts as walking the field, like 'world'.
  ASSERT_EQ(plates.length(), 2);
  // The reference to the source entity is removed so that just the computed fields are compared,
  // such as footX = 32 + 8 and footY = 48 + 16.
  plates.at(1).set("entity"_n, {});
  EXPECT_EQ(spelled(plates.at(1)),
            spelled(record("playerId = 4, text = 'ANN', footX = 40, footY = 64, screenHeadLift = 22,"
                           "worldX = 40, worldY = 56, worldHeight = 18")));
}

TEST_F(Nameplates, AreDrawnWholeOrNotAtAll) {
  // With its shadow this one is 17 by 9, and begins 15 above its entity.
  for (const auto& [px, py, drawn] :
       {std::array{0, 15, 1}, {-1, 15, 0}, {0, 14, 0}, {143, 150, 1}, {144, 150, 0}, {143, 151, 0}}) {
    const PixelData picture = TestWindow::draw([&] {
      EXPECT_EQ(OnlineNameplates::drawFlat(plateAt(px + 5, py + 7), {5, 7}, {160, 144}), drawn) << px << " " << py;
    });
    EXPECT_EQ(std::ranges::count(picture.pixels(), Pixel{255, 255, 255}) > 0, drawn);
  }
}

TEST_F(Nameplates, FollowAPipelinesOwnProjection) {
  const Value project = game.lua("return function(x, y) return x * 6, y * 6 end");
  const auto placed = [&](double scale, const std::string& more = "") {
    int drawn = 0;
    TestWindow::draw(
        [&] { drawn = OnlineNameplates::drawProjected(plateAt(16, 32), project, scale, {}, telling(more)); },
        {300, 600});
    return formatText("%d: %s", drawn, told());
  };
  // The foot (24, 48) projects to (144, 288), and the head is 22 * 6 = 132 higher, at 156. Labels
  // are drawn at half the scale, here 3, so the renderer gets 144 / 3, 156 / 3 and a window of 300
  // / 3 by 600 / 3.
  EXPECT_EQ(placed(6), "1: AB 48 52 100 200");
  // At scale 1 the label is not halved: the head is at 288 - 22 = 266 and the window keeps its 300
  // by 600.
  EXPECT_EQ(placed(1), "1: AB 144 266 300 600");
  // labelScale is multiplied by the scale, so everything is divided by 6, and headProject's point
  // is used without a further lift.
  EXPECT_EQ(placed(6, "labelScale = 1, headProject = function() return 60, 120 end"), "1: AB 10 20 50 100");
  // A headProject that raises falls back to the lifted foot point.
  EXPECT_EQ(placed(6, "headProject = error"), "1: AB 48 52 100 200");
  EXPECT_EQ(placed(6, "renderer = function() return false end"), "0: ");
}

TEST_F(Nameplates, FindAHeadThroughTheVoxelModsLibrary) {
  const Table owner = record(R"(mods = {exports = {voxel_world = {lib = {require = function(name)
    if name == 'Voxel3D' then return {project = function(x, up, depth) return x, depth - up end} end
    return {groundAt = function(map, x, y) return map.height * x + y end}
  end}}}})");
  Table context = Table::make();
  OnlineNameplates::offerTo(context, plateAt(16, 32), owner, record("map = {height = 10}"), {});
  // The projection passed in just raises, so the place must come from the mod's library. The
  // ground under cell (1, 2) is 10 * 1 + 2 = 12, the head is 18 above it, and the depth of 40 less
  // 30 gives 10.
  TestWindow::draw([&] { Function(context.get("drawNameplates"_n))({game.lua("return error"), 1, telling()}); });
  EXPECT_EQ(told(), "AB 24 10 160 144");
  EXPECT_TRUE(OnlineNameplates::voxelHeadProjector(game.face(), {}).absent());
}

}  // namespace
}  // namespace kirvane
