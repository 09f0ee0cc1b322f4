// Whole records from bytes that are spelled out here, in forms that the practice cartridge's builder never writes.
#include <gtest/gtest.h>

#include "import/Dump.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using namespace stages;

// Stores the bytes and then a one-entry pointer table to them, low byte first. The symbol
// "pointed" is reused by each call, which does no harm because the pointer already holds the
// address.
struct Records : testing::Test, Dump {
  void putBehindPointer(const char* pointers, const Bytes& bytes) {
    const RomPlace at = put("pointed", bytes);
    put(pointers, {low(at), high(at)});
  }
};

TEST_F(Records, OfTilesetsThatShareOneShortSheet) {
  const RomPlace graphics = put("graphics", Bytes(16, 0xFF)), blocks = put("blocks", Bytes(16, 7));
  // Door lists end at 0 and warp lists at 0xFF, so 0 is a valid warp tile. The door table names
  // tileset 0 twice and the later entry wins, giving 4, 9, 9.
  const RomPlace first = put("doors", {1, 0}), last = put("doors", {9, 4, 9, 0}), warps = put("warps", {8, 0, 8, 0xFF});
  put(tables::DOOR_TILES, {0, low(first), high(first), 0, low(last), high(last), 0xFF});
  put(tables::WARP_TILE_POINTERS, {low(warps), high(warps), low(warps), high(warps)});
  // Walkable lists are found by address alone: 0x3FF0 lies in bank 0 and 0x7FF0 is read from bank
  // 1. The list for A comes out sorted with its repeated 5, whereas the repeated warp tile 8
  // appears once.
  poke({0, 0x3FF0}, {5, 0, 5, 0xFF});
  poke({1, 0x7FF0}, {6, 0xFF});
  // In the row for A the bytes 3, 0xFF, 2 are counter tiles, of which 0xFF means none. Then come
  // grass tile 0 and animation 1, counted from 0 and therefore "MOVING". For B the grass tile is
  // 0xFF and is left out.
  put(tables::TILESET_HEADERS,
      {63, low(blocks), high(blocks), low(graphics), high(graphics), 0xF0, 0x3F, 3,    0xFF, 2,    0,    1,  // A
       63, low(blocks), high(blocks), 0xFF,          0x7F,           0xF0, 0x7F, 0xFF, 0xFF, 0xFF, 0xFF, 0});
  edit(R"(constants.tilesetOrder, tileAnimations = {"A", "B"}, {"STILL", "MOVING"}
    local function entry(id) return {id = id, blockCount = 1, imageBase = "both", imageWidth = 16, imageHeight = 8} end
    tilesets = {entry "A", entry "B"})");
  run(extractTilesets);
  EXPECT_EQ(written("tilesets", "{A.walkable, A.doorTiles, A.warpTiles, A.counterTiles, A.grassTile, A.animation}"),
            R"([[0,5,5],[4,9,9],[0,8],[3,2],0,"MOVING"])");
  EXPECT_EQ(written("tilesets", "{B.walkable, #B.doorTiles, #B.counterTiles, B.image, B.source, B.grassTile}"),
            R"([[6],0,0,"assets/generated/tilesets/both.png","ROM:TilesetHeaders[1]"])");
  EXPECT_EQ(picture("tilesets/both.png").at(7, 7), ImageWriter::BLACK);
  EXPECT_EQ(picture("tilesets/both.png").at(8, 0), ImageWriter::WHITE);
}

TEST_F(Records, OfASpeciesWhoseRowLiesApart) {
  put(tables::SPECIES_NAMES, Bytes(10, 0x80));
  // The moves 0, 2, 0, 1 lose their zeros, and 2 has no name in the manifest, hence MOVE_02. Two
  // equal types become one. In the machine bits, 0x02 is number 2 and 0x01 in the next byte is
  // number 9.
  put(tables::QUIB_BASE_STATS, {1, 11, 12, 13, 14, 15, 0x1B, 0x1B, 45, 64, 0x65, 0, 0, 0,  //
                                0, 0,  2,  0,  1,  9,  0x02, 0x01, 0,  0,  0,    0, 0, 0xFF});
  // The item evolution has method, item, level and species, the trade only method, level and
  // species. In the learnset, level 6 with move 0 keeps its level but gets no move.
  putBehindPointer(tables::EVOLUTIONS_AND_LEARNSETS, {2, 1, 7, 0xBF, 3, 8, 1, 0, /* learnset */ 5, 1, 6, 0, 0});
  // After the kind and the height the weight is 0x012C, or 300. The text lies at 0x5234 in bank
  // 0x2B, and without a label in the manifest it is named after that place.
  putBehindPointer(tables::CATALOGUE_ENTRIES, {0x80, 0x50, 1, 4, 0x2C, 0x01, 0x17, 0x34, 0x52, 0x2B});
  // Removing BaseStats from the symbols leaves QUIB's separate row as the place to read from.
  edit(R"(constants.speciesOrder, constants.moveOrder, dexOrder, items = {"QUIB"}, {"M"}, {"QUIB"}, {"STONE"}
    tmhmMoves = {"1", "2", "3", "4", "5", "6", "7", "8", "9"}
    dexEntryLabels, kirvaneAssets, charmap, symbols.BaseStats = {}, {QUIB = {}}, {["128"] = "A"}, nil)");
  run(extractKirvane);
  EXPECT_EQ(written("kirvane", "QUIB"),
            R"({"baseExp":64,"baseStats":{"attack":12,"defense":13,"hp":11,"special":15,"speed":14},"catchRate":45,)"
            R"("dex":1,"dexEntry":{"heightFt":1,"heightIn":4,"kind":"A","text":"_DexEntry_2B_5234","weight":300},)"
            R"("evolutions":[{"item":"STONE","level":7,"method":"ITEM","species":"SPECIES_BF"},)"
            R"({"level":8,"method":"TRADE","species":"QUIB"}],"frontSize":6,"id":"QUIB","index":1,)"
            R"("learnset":[{"level":5,"move":"M"},{"level":6}],"level1Moves":["MOVE_02","M"],"name":"AAAAAAAAAA",)"
            R"("source":"ROM:BaseStats[1]","tmhm":["2","9"],"types":["TYPE_1B"]})");

  // Putting the pointer table again redirects its symbol to the new bytes, which begin with an
  // unknown method.
  putBehindPointer(tables::EVOLUTIONS_AND_LEARNSETS, {4});
  EXPECT_EQ(raised([&] { run(extractKirvane); }), "unknown evolution method 4 for species index 1");
}

TEST_F(Records, OfABattleAnimation) {
  put(tables::BASE_COORDS, {0x10, 0x68});
  // Each part of a frame block is y, x, tile and flags. 0xA0 sets priority and the horizontal
  // flip, 0x50 the vertical flip and the second palette.
  putBehindPointer(tables::FRAME_BLOCK_POINTERS, {2, 1, 2, 3, 0xA0, 4, 5, 6, 0x50});
  // 0x21 holds the type in its upper three bits and the number of blocks in the lower five: type 1
  // and one block.
  putBehindPointer(tables::SUBANIMATION_POINTERS, {0x21, 0, 0, 4});
  // 0x45 splits into tileset 1 and delay 5. 0xFB is an effect, whose sound 0xFF means none, and
  // the last 0xFF ends the sequence.
  putBehindPointer(tables::ANIMATION_POINTERS, {0x45, 0, 0, 0xFB, 0xFF, 0xFF});
  edit(R"(local known = battleAnimations
    constants.moveOrder, known.miscAnimations, known.subanimTypes = {"M"}, {}, {"PLAIN", "FLIPPED"}
    known.moveCount, known.baseCoordCount, known.frameBlockCount, known.subanimCount = 1, 1, 1, 1)");
  run(extractBattleAnimations);
  EXPECT_EQ(written("battle_anims", "{baseCoords[0], subanims[0]}"),
            R"([{"x":104,"y":16},{"blocks":[{"block":0,"coord":0,"mode":4}],"type":"FLIPPED"}])");
  EXPECT_EQ(written("battle_anims", "frameBlocks[0]"),
            R"([{"prio":true,"tile":3,"x":2,"xflip":true,"y":1,"yflip":false},)"
            R"({"pal1":true,"tile":6,"x":5,"xflip":false,"y":4,"yflip":true}])");
  EXPECT_EQ(written("battle_anims", "moveAnims.M.seq"),
            R"([{"delay":5,"sound":"M","subanim":0,"tileset":1},{"effect":"SE_SHAKE_SCREEN"}])");
}

TEST_F(Records, OfItemsAndMachines) {
  put(tables::ITEM_NAMES, {0x80, 0x50, 0x50});
  // Prices are decimal digits packed two to a byte, so these three bytes are 12345. A machine's
  // price is a single digit in thousands: 0x13 makes TM01 cost 1000 and TM02 3000.
  put(tables::ITEM_PRICES, {0x01, 0x23, 0x45, 0, 0, 0});
  put(tables::KEY_ITEM_FLAGS, {0x03});
  put(tables::MACHINE_PRICES, {0x13});
  // With numItems at 1, BEYOND gets no key item flag although its bit is set.
  edit(R"(items, numItems, hms, tms, charmap = {"KEY", "BEYOND"}, 1, {"H"}, {"S", "T"}, {["128"] = "A"})");
  run(extractItems);
  EXPECT_EQ(written("items", "{KEY, BEYOND.keyItem}"),
            R"([{"id":"KEY","index":1,"keyItem":true,"name":"A","price":12345,"source":"ROM:ItemNames[1]"}])");
  EXPECT_EQ(written("items", "TM_T"), R"({"id":"TM_T","machine":{"kind":"TM","move":"T","number":2},"name":"TM02",)"
                                      R"("price":3000,"source":"ROM:MachinePrices[2]"})");
  EXPECT_EQ(written("items", "{HM_H.name, HM_H.price, HM_H.machine.kind}"), R"(["HM01",0,"HM"])");
}

TEST_F(Records, OfTheFieldWithItsPiecedPictures) {
  // Tile n of these has its first pixel in column n.
  const auto marked = [](int tiles) {
    // Both bit planes get the same bit, so the marked pixel is black. Columns repeat after eight
    // tiles: tile 9 is marked in column 1.
    Bytes bytes(16 * tiles);
    for (int tile = 0; tile < tiles; tile++) bytes[16 * tile] = bytes[16 * tile + 1] = 0x80 >> tile % 8;
    return bytes;
  };
  put(tables::MAKER_NAME, marked(10));
  put(tables::TEXT_BOX_TILES, {});
  put(tables::THE_END, marked(10));
  put(tables::SLOT_TILES_2, marked(24));
  put(tables::TRADE_BALL_TILES, marked(4));
  // 0x0602 names two pairs of tiles, 6 and 7 for the upper half and 2 and 3 for the lower. The
  // text key "12" must come out as the number 12.
  edit(R"(field.slotSymbols = {order = {"BELL"}, symbols = {BELL = {tiles = 0x0602}}}
    field.hiddenExtras.trashCans.adjacent = {["12"] = "next"})");
  run(extractField);
  struct Case {
    const char* name;
    int x, y;
  };
  // The marks show which tile went where. "The end" is stored by columns, so tiles 2 and 3 form
  // its second column, and the cable ball's lower right corner is tile 2 flipped both ways.
  for (const Case& c :
       {Case{"title/nine.png", 1, 0}, Case{"credits/the_end.png", 8 + 2, 0}, Case{"credits/the_end.png", 8 + 3, 8},
        Case{"slots/symbols.png", 8 + 7, 0}, Case{"slots/symbols.png", 2, 8}, Case{"trade/cable_ball.png", 15 - 2, 15},
        Case{"trade/cable_ball_alt.png", 3, 0}})
    EXPECT_EQ(picture(c.name).at(c.x, c.y), ImageWriter::BLACK) << c.name << " " << c.x;
  EXPECT_EQ(written("field", "hiddenExtras.trashCans.adjacent[12]"), R"("next")");
}

}  // namespace
}  // namespace kirvane
