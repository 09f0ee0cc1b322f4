// What a cartridge may hold and the practice cartridges don't.
#include <gmock/gmock.h>

#include "SecondDump.h"
#include "import/gen2/Colors.h"
#include "import/gen2/menus/MenuArt.h"
#include "import/gen2/scripts/ScriptData.h"
#include "support/Raised.h"

namespace kirvane::gen2 {
namespace {

using namespace stages;

// The top of a bank's window, 0x4000 to 0x7FFF: whatever starts here has one byte before the bank
// ends.
constexpr RomPlace LAST_BYTE{EMPTY_BANK, 0x7FFF};

Bytes joined(std::initializer_list<Bytes> parts) {
  Bytes all;
  for (const Bytes& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}

// A colour is two bytes, low byte first, with five bits each for red, green and blue from the
// bottom up. 0xFFFF shows that the top bit is ignored; 0x4001 is red 1 and blue 16, which widen to
// 8 and 132.
TEST(RareBytes, InColoursAndPictureBanks) {
  SecondDump dump;
  const RomPlace at = dump.put("Colors", {0xFF, 0xFF, 0x1F, 0x00, 0x01, 0x40});
  EXPECT_EQ(Json::encode(colors(dump.extractor(), at, 3)), "[[255,255,255],[255,0,0],[8,0,132]]");
  // The low nibble comes first, loses its top bit and counts from one: 0xA gives 2 and so 3, 0x9
  // gives 1 and so 2.
  EXPECT_EQ(Json::encode(readPalMap(Bytes{0x9A})), "[3,2]");
  EXPECT_EQ(dump.extractor().picBank(0x13), 0x1F);
  EXPECT_EQ(dump.extractor().picBank(0x15), 0x15);
  EXPECT_EQ(SecondDump("belmire").extractor().picBank(0x13), 0x49);
}

TEST(RareBytes, InTheProgramsThatMoveTiles) {
  SecondDump dump;
  dump.edit(R"(constants.tilesetOrder = {'T'}
    symbols.DoneTileAnimation = {0x3F, 0x7E01} symbols.ReadTileToAnimBuffer = {0x3F, 0x7E02}
    symbols.ScrollTileRightLeft = {0x3F, 0x7E03} symbols.ScrollTileUp = {0x3F, 0x7E04}
    symbols.WriteTileFromAnimBuffer = {0x3F, 0x7E05} symbols.AnimateWhirlpoolTile = {0x3F, 0x7E06})");
  // T uses the second row of 15 bytes, whose bytes 9 and 10 point at the animation. Each command
  // there is an argument and then a routine's address, both low byte first.
  dump.poke(dump.place("Tilesets") + 15 + 9, {0x00, 0x7F});
  dump.poke({0x3F, 0x7EF0}, {0x20, 0x93, 0x00, 0x40});
  // clang-format off
  dump.poke({0x3F, 0x7F00}, {0x40, 0x91, 2, 0x7E,   0, 0, 3, 0x7E,   0, 0, 4, 0x7E,   0x40, 0x91, 5, 0x7E,
                             0x40, 0x91, 2, 0x7E,   0, 0, 9, 0x7E,   0x40, 0x91, 5, 0x7E,
                             0xF0, 0x7E, 6, 0x7E,   0, 0, 1, 0x7E});
  // clang-format on
  dump.run(extractTilesets);
  // DoneTileAnimation is the ninth command, hence the period 9. The two scrolls between reading
  // the tile and writing it back are gathered in the write's record, and 0x9140 is tile (0x9140 -
  // 0x9000) / 16 = 20.
  EXPECT_EQ(dump.written("tilesets", "{T.anim.period, T.anim.frames[4].scroll, T.anim.frames[4].tile}"),
            R"([9,{"h":1,"v":-1},20])");
  EXPECT_EQ(dump.written("tilesets", "{T.anim.frames[6].func, T.anim.frames[7].scroll}"), R"(["unknown_7e09"])");
  // The whirlpool's argument leads to a pair of addresses, of which 0x9320 is tile 50, or 0x32 as
  // in the picture's name. Its four frames of 8 pixels make the height 32.
  EXPECT_EQ(dump.written("tilesets", "{T.anim.frames[8].tile, animFrames.whirlpool_32.frames}"), "[50,4]");
  EXPECT_EQ(dump.picture("tilesets/anim/whirlpool_32.png").height(), 32);

  dump.edit(R"(symbols.AnimateTowerPillarTile = {0x3F, 0x7E07} symbols.AnimateLavaBubbleTile2 = {0x3F, 0x7E08}
    symbols.LavaBubbleTileFrames = {0x3F, 0x4000})");
  dump.poke({0x3F, 0x7F00}, {0xF0, 0x7E, 7, 0x7E, 0, 0, 8, 0x7E, 0, 0, 1, 0x7E});
  dump.run(extractTilesets);
  EXPECT_EQ(dump.written("tilesets", "{T.anim.frames[1].frames, T.anim.frames[2].tile, T.anim.frames[2].sheet}"),
            R"([5,56,"assets/generated/tilesets/anim/lava.png"])");
  EXPECT_EQ(dump.picture("tilesets/anim/tower_32.png").height(), 40);
}

TEST(RareBytes, InAMap) {
  SecondDump dump;
  // A background event of kind 5 points at a record instead of a script: the flag 0x1234 = 4660,
  // then the script's address 0x5000 = 20480.
  const RomPlace blocks = dump.put("Blocks", {7}), condition = dump.put("Condition", {0x34, 0x12, 0x00, 0x50});
  const RomPlace scripts = dump.put("Scripts", {2, 0, 0, 0, 0, 0x00, 0x60, 0, 0, 6});
  const RomPlace events = dump.put("Events", {0,
                                              0,
                                              0,
                                              0,
                                              1,
                                              2,
                                              3,
                                              5,
                                              low(condition),
                                              high(condition),
                                              1,  //
                                              0xF0,
                                              3,
                                              9,
                                              0,
                                              0x21,
                                              0xFF,
                                              2,
                                              0x91,
                                              0,
                                              0,
                                              0,
                                              0xFF,
                                              0xFF});
  const auto side = [](uint8_t y, uint8_t x) { return Bytes{9, 9, 0, 0, 0, 0, 1, 1, y, x, 0, 0}; };
  // 0x0B announces north, west and east but no south, and the sides follow in that order. An
  // offset is the coordinate halved downwards and negated: x -3 in the north gives -2 and so 2, y
  // 3 in the west gives 1 and so -1.
  const RomPlace attributes =
      dump.put("Attributes", joined({{0, 1, 1, EMPTY_BANK, low(blocks), high(blocks), EMPTY_BANK, low(scripts),
                                      high(scripts), low(events), high(events), 0x0B},
                                     side(0, 0xFD),
                                     side(3, 0),
                                     side(0, 8)}));
  const RomPlace header = dump.put("Header", {EMPTY_BANK, 1, 1, low(attributes), high(attributes), 0, 0, 0x1F, 0xEE});
  dump.put("MapGroupPointers", {low(header), high(header)});
  dump.edit("constants.mapOrder = {'M'} maps.M = {group = 1, map = 1, width = 1, height = 1}");
  extractMaps(dump.extractor());
  // An object's place is stored with 4 added, so y 3 and x 9 become -1 and 5. Nibbles share a
  // byte: 0x21 is radius y 2 and x 1, 0x91 is palette 9 and type 1.
  for (const auto& [expression, expected] : std::vector<std::pair<std::string, std::string>>{
           {"{M.connections.north.offset, M.connections.west.offset, M.connections.east.offset, M.connections.south}",
            "[2,-1,0]"},
           {"{M.phoneService, M.palette, M.fishGroup}", "[false,15,238]"},
           {"M.bgEvents", R"([{"event":4660,"kind":5,"script":20480,"x":3,"y":2}])"},
           {"M.objects[1]", R"({"hours":[-1,2],"index":1,"movement":0,"palette":9,"radius":{"x":1,"y":2},"script":0,)"
                            R"("sight":0,"sprite":240,"spriteId":240,"type":1,"x":5,"y":-1})"},
           {"{M.sceneScripts[1].scriptKey, #M.callbacks, M.sceneScripts[0]}", R"(["7f:6000",0])"}})
    EXPECT_EQ(dump.written("maps", expression), expected);
}

TEST(RareBytes, BehindAScriptsPointersShortenTheRecordAndNeverRaise) {
  SecondDump dump;
  const RomPlace endless = dump.put("Steps", Bytes(70, 1)), lift = dump.put("Lift", {17});
  const RomPlace trainer = dump.put("Trainer", {0xFF, 0xFF, 1, 2, low(LAST_BYTE), high(LAST_BYTE), 0, 0, 0, 0, 0, 0});
  dump.poke(LAST_BYTE, {A});
  const RomExtractorGen2 in = dump.extractor();
  ScriptData data(in);
  EXPECT_EQ(data.movements().table(data.ensureMovement(endless)).length(), 65);
  EXPECT_EQ(data.movements().table(data.ensureMovement(LAST_BYTE)).length(), 1);
  // The flag 0xFFFF and the null addresses leave no fields behind.
  EXPECT_EQ(Json::encode(data.trainer(trainer)), R"({"class":1,"member":2,"seenText":"7f:7fff"})");
  EXPECT_EQ(Json::encode(data.texts()), R"({"7f:7fff":""})");
  EXPECT_EQ(Json::encode(data.expectedMail(LAST_BYTE)), R"({"message":"A"})");
  EXPECT_TRUE(data.floors(lift).absent());
  EXPECT_TRUE(data.menu({1, 0x7FFC}).absent()) << "it must not run on into the next bank";
  EXPECT_EQ(data.enqueue({0, 0x1234}), "00:1234");
  EXPECT_TRUE(data.queue().empty());
}

TEST(RareBytes, InTheTablesOfWildMonsters) {
  SecondDump dump;
  dump.edit("constants.speciesOrder = {'X', 'Y'} constants.fishGroupOrder = {'NONE', 'POND'}");
  // Rows of chance, species and level. Species 0 turns the level into the number of a time group,
  // and a chance of 0xFF closes the list, so the fourth row is not read.
  const RomPlace rod = dump.put("Rod", {10, 0, 0, 20, 0, 2, 0xFF, 2, 9, 30, 1, 1});
  dump.put("FishGroups", {50, low(rod), high(rod), low(rod), high(rod), low(rod), high(rod)});
  dump.put("TimeFishGroups", {1, 5, 2, 6, 252, 1, 1, 1});
  // The roaming monsters are read out of machine code that loads a value (0x3E) and stores it
  // (0xEA). Species 2 and level 40 go to 0xD010 and 0xD011; 0xAF makes the zero for 0xD017, and
  // that empty slot yields no entry.
  dump.put("InitRoamMons", {0x3E, 2, 0xEA, 0x10, 0xD0, 0x3E, 40, 0xEA, 0x11, 0xD0, 0xAF, 0xEA, 0x17, 0xD0, 0xC9});
  dump.run(extractEncounters);
  EXPECT_EQ(
      dump.written("encounters", "fishGroups.POND.old"),
      R"([{"chance":10,"day":{"level":5,"species":"X"},"level":5,"nite":{"level":6,"species":"Y"},"species":"X",)"
      R"("timeGroup":0},{"chance":20,"level":2,"species":0,"timeGroup":2},{"chance":255,"level":9,"species":"Y"}])");
  EXPECT_EQ(dump.written("encounters", "roamMons"), R"([{"level":40,"species":"Y"}])");
  dump.put("InitRoamMons", {0x3E, 2, 0xEA, 0x10, 0xD0, 0x00, 0xC9});
  dump.run(extractEncounters);
  EXPECT_EQ(dump.written("encounters", "roamMons == nil"), "true");
}

TEST(RareBytes, InASpecies) {
  SecondDump dump;
  dump.edit(R"(constants.speciesOrder = {'PECKIT'} constants.itemOrder = {'STONE'} symbols.EggMovePointers = nil)");
  Bytes row(32);
  row[0] = 1, row[12] = 1, row[17] = 0x55;
  const RomPlace stored = dump.put("BaseData", row);
  // Evolutions take three bytes, or four for method 5, up to a 0; then come pairs of level and
  // move. The unknown method 9 must also be passed over as three bytes, or the level 6 behind it
  // would be misread.
  const RomPlace life = dump.put("life", {2, 1, 1, 3, 0xFF, 1, 4, 3, 1, 5, 20, 2, 1, 9, 7, 1, 0, 6, 1, 0});
  dump.put("EvosAttacksPointers", {low(life), high(life)});
  extractKirvane(dump.extractor());
  EXPECT_EQ(dump.written("kirvane", "PECKIT.evolutions"),
            R"([{"into":"PECKIT","item":"STONE","method":"EVOLVE_ITEM"},{"into":"PECKIT","method":"EVOLVE_TRADE"},)"
            R"({"into":"PECKIT","method":"EVOLVE_HAPPINESS","time":"NITE"},)"
            R"({"comparison":"ATK_LT_DEF","into":"PECKIT","level":20,"method":"EVOLVE_STAT"},)"
            R"({"into":"PECKIT","method":9,"parameter":7}])");
  EXPECT_EQ(dump.written("kirvane", "{PECKIT.levelMoves[1].level, PECKIT.items[1] == nil, PECKIT.items[2]}"),
            R"([6,true,"STONE"])");

  dump.poke(stored + 17, {0x50});
  EXPECT_EQ(raised([&] { extractKirvane(dump.extractor()); }), "battle/front/peckit.png: the picture has no size");
}

TEST(RareBytes, InBattleAnimations) {
  SecondDump dump;
  // These lie one behind the other from 0x4000: Second at 4000, Inner at 4001, First at 4003.
  // Start must be put directly after First, because first + 3 is used as its address beforehand.
  const RomPlace second = dump.put("Second", {0xFF}), inner = dump.put("Inner", {0xCF, 0xFF});
  const RomPlace first = dump.put("First", {0xFC, low(inner), high(inner)}), start = first + 3;
  dump.put("Start", {0xFE, low(first), high(first), 0xFD, 3, low(start), high(start), 0xFC, low(second), high(second)});
  Bytes pointers;
  for (int row = 0; row < 278; row++) pointers.insert(pointers.end(), {low(start), high(start)});
  dump.put("BattleAnimations", pointers);
  const RomPlace frames = dump.put("Frames", {0, 0xC5, 0xFD, 4, 0xFE});
  dump.put("BattleAnimFrameData", {low(frames), high(frames)});
  dump.put("AnimObjGFX", {1, EMPTY_BANK, low(LAST_BYTE), high(LAST_BYTE)});
  dump.poke(LAST_BYTE, {0x00});
  dump.edit(R"(constants.battleAnimFramesetOrder = {'F'} constants.battleAnimOamsetOrder = {'O'}
    constants.battleAnimGfxOrder = {'BROKEN'})");
  dump.run(extractBattleAnims);
  // All 278 pointers share one script, which is kept once. Its targets follow depth first: the
  // call to 4003, that one's jump to 4001, and only then 4000.
  EXPECT_EQ(dump.written("battle_anims", "scriptOrder"), R"(["4006","4003","4001","4000"])");
  EXPECT_EQ(dump.written("battle_anims", "{scripts[ids.ANIM_HIT_CONFUSION], scripts['4001']}"),
            R"([[["call","4003"],["loop",3,"4006"],["jump","4000"]],[["wait",207],["ret"]]])");
  // 0xC5 holds the duration 5 in its low six bits, and its top two bits move down by one: 0xC0
  // becomes 0x60 = 96. The broken graphics want a byte beyond their bank and drop out without
  // stopping the stage.
  EXPECT_EQ(dump.written("battle_anims", "{framesets.F, gfx.BROKEN}"),
            R"([[["frame","O",5,96],["wait",4],["restart"]]])");
}

TEST(RareBytes, InScreens) {
  SecondDump dump;
  // Pairs of tile and count. A count of 0 adds nothing, tile 79 fills what is left, and the
  // phone's 400 tiles are cut to 20 by 18 = 360.
  dump.put("ClockTilemapRLE", {0x10, 3, 0x11, 0, 0xFF});
  dump.put("PhoneTilemapRLE", {1, 200, 2, 200});
  const Table cards = doziriveGfx(dump.extractor()).table("cards"_n);
  EXPECT_THAT(Json::encode(cards.get("clock"_n)), testing::StartsWith("[16,16,16,79,79,"));
  EXPECT_EQ(cards.table("phone"_n).length(), 360);

  dump.put("PyrrowPuzzleLZ", {0x01, 0x80, 0x80, 0xFF});  // one black pixel
  dump.put("PuzzlePieceBorderData.TileBordersGFX", joined({Bytes(126, 0), {0x01, 0x00}}));
  glyphidPuzzleGfx(dump.extractor());
  // The source pixel is doubled to 2 by 2. The border's only set bit is the last pixel of its
  // eighth tile, so it shows at 23, 23 in each of the sixteen pieces of 24 pixels.
  PixelData expected(96, 96, ImageWriter::WHITE);
  for (int at = 0; at < 4; at++) expected.set(at % 2, at / 2, ImageWriter::BLACK);
  for (int piece = 0; piece < 16; piece++)
    expected.set(piece % 4 * 24 + 23, piece / 4 * 24 + 23, ImageWriter::SHADES[1]);
  EXPECT_TRUE(dump.picture("menu/glyphid_puzzle/pyrrow.png") == expected);

  dump.put("GlyphidPuzzleStartCancelLZ", {0x60, 0xFF});
  EXPECT_EQ(raised([&] { glyphidPuzzleGfx(dump.extractor()); }), "2bpp payload is 1 bytes, expected 304");
}

TEST(RareBytes, InPicturesThatTheGameCanDoWithout) {
  SecondDump dump("belmire");
  // The first class's picture begins in a bank's last byte; the second's lies in a bank that is not there.
  dump.poke({EMPTY_BANK - 1, 0x7FFF}, {0x2F, 0xFF, 0xFF});
  // belmire adds 0x36 to a stored bank, so it is subtracted here to reach 0x7E. The picture there
  // repeats 0xFF sixteen times, and since that 0xFF lies in the next bank, a black tile shows that
  // the read went on.
  dump.poke({EMPTY_BANK, 0x5000}, {EMPTY_BANK - 1 - 0x36, 0xFF, 0x7F, 0xC0, 0x00, 0x40});
  dump.edit(R"(symbols.TrainerPicPointers = {0x7F, 0x5000} constants.trainerClassOrder = {'NONE', 'OVER', 'LOST'}
    symbols.DudeBackpic = {0x7E, 0x7FFF})");
  const Table hud = battleHudGfx(dump.extractor()), pictures = hud.table("trainerPics"_n);
  EXPECT_EQ(dump.picture("battle/trainers/over.png").at(7, 7), ImageWriter::BLACK);
  EXPECT_TRUE(pictures.get("LOST"_n).absent());
  EXPECT_FALSE(pictures.get("MIRVA"_n).absent());
  EXPECT_TRUE(hud.get("dudeBack"_n).absent()) << "only the pictures of tables may run on into the next bank";
}

}  // namespace
}  // namespace kirvane::gen2
