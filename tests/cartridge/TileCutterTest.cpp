/*
 * Checks how drawn pieces and a plan written in letters become tiles, blocks and maps. Most tests
 * build a TileCutter from text, let mapOf() lay out a plan with it, and then look at the blocks of
 * the map and at the tileset. The cutter is shared state: laying out a plan adds the blocks it
 * needs, so the tileset is taken afterwards. Pictures and single pieces are also tested without a
 * cutter.
 */
#include "art/TileCutter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "art/MapLayout.h"
#include "base/Value.h"

namespace kirvane::cartridge {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::ThrowsMessage;

// One cell for each shade named, side by side.
std::string cells(std::string_view shades, std::string_view between = "") {
  // The separator also follows the last cell of a row. Without one, neighbouring cells form one
  // wide drawing; with a space between them they are read as separate frames.
  std::string row;
  for (char shade : shades) row += std::string(CELL_PIXELS, shade) + std::string(between);
  std::string rows;
  for (int y = 0; y < CELL_PIXELS; y++) rows += row + "\n";
  return rows;
}

// Floor and glass look the same but differ in meaning, the house is two cells wide with its door
// in the second, and the pond asks for a fixed tile and a fixed block number.
const std::string PIECES = "[floor f]\nis floor\n" + cells(".") + "[glass g]\n" + cells(".") +
                           "[house H]\nat 1 0 door\n" + cells("+#") + "[pond p]\nis water\ntile 0 1 $14\nblock 5\n" +
                           cells(":");

TileCutter cutterOf(const std::string& pieces) {
  return TileCutter(parseSource("tilesets.txt", "[TEST]").front(), parseSource("pieces.txt", pieces));
}

MapLayout mapOf(TileCutter& cutter, const std::string& plan) {
  return readMapLayout(parseSource("map.txt", "[map]\nid M\ntileset TEST\nborder p\n[plan]\n" + plan), cutter);
}

TEST(Picture, StacksItsFramesBandByBand) {
  Picture picture =
      readPicture(parseSource("p", "[p]\nframes a b\n" + cells(".:", " ") + "frames c\n" + cells("#"))[0]);
  ASSERT_EQ(picture.width, 16);
  ASSERT_EQ(picture.height, 48);
  // Frames a and b stand side by side in the source but end up one above the other, with c below
  // them: 3 times 16 pixels make 48. The three points each lie in a different frame.
  EXPECT_THAT((std::array{picture.at(15, 15), picture.at(0, 16), picture.at(0, 32)}), ElementsAre(0, 1, 3));
}

TEST(TileCutter, KeepsWhatLooksAlikeOnceUnlessItMeansSomethingElse) {
  TileCutter cutter = cutterOf(PIECES);
  MapLayout map = mapOf(cutter, "fgfgHHpp\nfgfgHHpp\n");
  Tileset tileset = cutter.tileset();

  // A block is two cells wide and two high, so this plan gives four. The first two are alike and
  // share number 0, the houses get 1, and the pond keeps the 5 it asked for.
  EXPECT_THAT(map.blocks, ElementsAre(0, 0, 1, 5));
  EXPECT_EQ(map.borderBlock, 5);
  // The pond fixes the number of one tile only, but its other tiles look the same and so share it.
  EXPECT_THAT(tileset.blocks[5], ::testing::Each(0x14));
  // The sheet is 16 tiles wide, so tile 0x14, which is 20, lies in row 1 at column 4.
  EXPECT_EQ(tileset.sheet.at(4 * TILE_PIXELS, TILE_PIXELS), 1);

  // A block has four tiles to a row, so 4 and 6 are the lower left tiles of its two upper cells.
  uint8_t floor = tileset.blocks[0][4], glass = tileset.blocks[0][6], door = tileset.blocks[1][6];
  EXPECT_EQ(tileset.roles[glass], Role::solid);
  EXPECT_THAT(tileset.walkableTiles(), ::testing::UnorderedElementsAre(floor, door));
  EXPECT_THAT(tileset.warpTiles(), ElementsAre(door));
}

TEST(TileCutter, CopiesATileForASecondColourAndTellsWhenThereIsNoRoom) {
  const auto colorsWith = [](int takenNumbers) {
    std::string pieces =
        "[lawn l]\ncolor green\n" + cells(":") + "[roof r]\ncolor green\ncolor red 1 0 1 2\n" + cells(":");
    pieces += "[filler x]\n";
    // The filler claims the numbers from 0 up, one by one, to leave the cutter only a few to
    // choose from.
    for (int number = 0; number < takenNumbers; number++) pieces += "tile 0 0 " + std::to_string(number) + "\n";
    TileCutter cutter = cutterOf(pieces + cells("#"));
    const uint8_t roof = cutter.blockOf('r');
    const Tileset tileset = cutter.tileset();
    return tileset.colors[tileset.blocks[roof][0]] + " " + tileset.colors[tileset.blocks[roof][1]];
  };
  // Lawn and roof have the same drawing, so the red part needs a copy under a number of its own.
  // With 253 numbers taken there is still room for it, with 254 there is not.
  EXPECT_EQ(colorsWith(253), "green red");
  EXPECT_THAT([&] { colorsWith(254); },
              testing::ThrowsMessage<std::exception>(testing::HasSubstr("no number is left for a tile in red")));
}

TEST(MapLayout, LetsAnArrowCarryToTheNextArrowAPlateOrAWall) {
  const auto floorThatCarries = [](const std::string& heading, const std::string& way) {
    return "[" + heading + "]\nis floor\ncarries " + way + "\n" + cells("+");
  };
  TileCutter cutter = cutterOf(PIECES + floorThatCarries("east >", "right") + floorThatCarries("west <", "left") +
                               floorThatCarries("plate s", "nowhere"));
  std::vector<std::string> rides;
  for (const auto& [x, y, direction, cells] : mapOf(cutter, ">f>ffsf>\nffgfff<f\n").spinners)
    rides.push_back(std::to_string(x) + " " + direction + " " + std::to_string(cells));
  // The arrow at 0 stops on the arrow at 2, and that one on the plate at 5. The arrow at 6 in the
  // lower row stops at 3, before the solid glass. The arrow at the right edge cannot move and
  // gives no ride.
  EXPECT_THAT(rides, ElementsAre("0 right 2", "2 right 3", "6 left 3"));
}

TEST(Piece, JoinsItsNeighboursQuarterByQuarter) {
  // The values follow the order of the frames a to e in the source below.
  enum { ALONE, ACROSS, ALONG, CROSSING, INSIDE };
  Piece path(parseSource("p", "[path =]\njoins =D\nframes a b c d e\n" + cells(".....", " "))[0]);
  const Plan plan = {".D..", ".===", ".==.", "...."};
  struct Case {
    int tileX, tileY, expected;
  };
  // Tile coordinates are twice those of cells, and each quarter looks only at its own two sides
  // and the corner between them. Tile 3, 2 is the upper right of cell 1, 1: joined above and to
  // the right but not at the corner, hence CROSSING. Tile 7, 2 shows that the edge of the plan
  // counts as joined.
  for (const Case& c : {Case{2, 2, ALONG}, Case{3, 2, CROSSING}, Case{3, 3, INSIDE}, Case{4, 2, ACROSS},
                        Case{2, 5, ALONE}, Case{7, 2, ACROSS}}) {
    EXPECT_EQ(path.cellShownAt(plan, c.tileX, c.tileY), c.expected) << c.tileX << " " << c.tileY;
  }
}

TEST(Piece, LaysWideFramesLikeBricksAndNowAndThenAnother) {
  const std::string frames = cells("..", "") + cells("..", "") + cells("..", "") + cells("..", "") + cells("..", "");
  const auto insideOf = [&](const std::string& more) {
    const Piece rock(parseSource("p", "[rock ^]\njoins ^\n" + frames + more)[0]);
    const Plan plan(4, std::string(12, '^'));
    std::string shown;
    for (int y : {1, 2}) {
      // Each frame is two cells wide, so the fifth, used inside, starts at cell 8. Taking 8 away
      // leaves 0 and 1 for its halves, and 2 and 3 for those of an added variant.
      for (int x = 0; x < 12; x++) shown += std::to_string(rock.cellShownAt(plan, 2 * x, 2 * y) - 8);
    }
    return shown;
  };
  EXPECT_EQ(insideOf(""), "101010101010010101010101");
  EXPECT_EQ(insideOf(cells("##")), "101230101010010101012301");
}

TEST(TileCutter, BlamesTheLineThatCannotBeBuilt) {
  struct Case {
    std::string morePieces, plan, message;
  };
  for (const Case& c : {
           Case{"", "ff\nfz\n", "map.txt:7: the tileset has no piece z"},
           Case{"", "HH\nfH\n", "map.txt:7: house is cut off at column 1"},
           Case{"", "ff\nffff\n", "map.txt:7: the rows of a plan are equally long"},
           Case{"", "ff\n", "whole blocks"},
           Case{"", "ff\nff\n[signs]\n2 0 TEXT\n", "map.txt:9: 2 is no number from 0 to 1"},
           Case{"[fence f]\n" + cells("#"), "ff\nff\n", "another piece has this letter"},
           Case{"[sea s]\ntile 0 0 $14\n" + cells("#"), "ff\nff\n", "another tile has this number"},
           Case{"[reeds r]\nis grass\n" + cells("+#"), "ff\nff\n", "one grass tile at most"},
           Case{"[stone s]\n" + cells("#") + "###\n", "ff\nff\n", "expected 16 pixels"},
       }) {
    // Both steps belong in the lambda, because some cases fail while the pieces are read and
    // others only when the plan is laid out.
    auto build = [&] {
      TileCutter cutter = cutterOf(PIECES + c.morePieces);
      mapOf(cutter, c.plan);
    };
    EXPECT_THAT(build, ThrowsMessage<Error>(HasSubstr(c.message)));
  }
  // Here the fault lies in the tileset's own section, which cutterOf() does not let a case change.
  const Section misspelled = parseSource("tilesets.txt", "[TEST]\nanimation WAVES").front();
  EXPECT_THAT([&] { TileCutter(misspelled, parseSource("pieces.txt", PIECES)); },
              ThrowsMessage<Error>(HasSubstr("tilesets.txt:2: WAVES is none of")));
}

}  // namespace
}  // namespace kirvane::cartridge
