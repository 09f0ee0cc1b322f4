/*
 * Runs single stages of the extraction, and once all of them, on a practice cartridge that each
 * test changes to its needs. A fresh Dump takes new bytes through put or poke and changes to the
 * manifest as a piece of Lua through edit; both must happen before run. Afterwards written
 * evaluates a Lua expression on the generated data, and picture gives a generated image. Tests of
 * refusal compare the message that raised catches.
 */
#include <gmock/gmock.h>

#include "import/Dump.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using namespace stages;

TEST(Stages, ReportRisingProgressUnderTheirCaptions) {
  std::vector<std::string> captions;
  double reached = 0;
  Dump dump;
  dump.extractor([&](const ImportProgress& report) {
        EXPECT_GE(report.progress, reached) << report.stage;
        reached = report.progress;
        if (!captions.empty() && captions.back() == report.stage) return;
        // A new caption has to appear at a whole number, that of the captions before it: the first
        // at 0, the second at exactly 1. Reports between those may have fractions and only have to
        // rise.
        EXPECT_EQ(reached, captions.size());
        captions.push_back(report.stage);
      })
      .run();
  EXPECT_EQ(reached, 17);
  EXPECT_EQ(captions.front() + ", " + captions[13] + ", " + captions.back(), "Game constants, Wild Kirvane, Ready");
}

// A map of two by one blocks in place of all others.
struct SmallMap {
  // Eleven bytes for each neighbour, the first being its map number. North keeps its offset in the
  // ninth byte: 0xFC is -4, which halved and with its sign turned gives 2. West keeps it in the
  // eighth, where 6 gives -3.
  Bytes connections = {1, 0, 0, 0, 0, 0, 0, 3, 0xFC, 0, 0, /* west */ 2, 0, 0, 0, 0, 0, 0, 6, 3, 0, 0};
  // One bit for each of the two connections above; a bit above the lowest four is refused.
  uint8_t flags = 0x0A;
  // Border block 9, then one warp at y 5, x 6 to warp 0 of map 0xFF, no signs and two people. A
  // person has sprite, y and x, both 4 too high, two bytes of movement and a text number. The 0x40
  // on that number announces two more bytes: class and party for the first, species and level for
  // the second.
  Bytes objects = {9, 1, 5, 6, 0, 0xFF, 0, 2, 1, 4, 9, 0xFF, 0xD0, 0x41, 200, 3, 2, 5, 5, 0xFE, 0x02, 0x42, 1, 50};

  // Blocks and objects go in first because the header holds their addresses.
  void putInto(Dump& dump) const {
    const RomPlace blocks = dump.put("blocks", {7}), data = dump.put("objects", objects);
    // Height stands before width here, so 1, 2 is a map two blocks wide.
    Bytes header{0, 1, 2, low(blocks), high(blocks), 0, 0, 0, 0, flags};
    header.insert(header.end(), connections.begin(), connections.end());
    header.insert(header.end(), {low(data), high(data)});
    dump.put("SmallHeader", header);
    // Only one of the two blocks is stored, and the border block 9 fills the other, which gives
    // [7,9].
    dump.edit(R"(constants.maps.SMALL = {width = 2, height = 1, index = 77}
      maps = {SMALL = {label = "Small", blockLength = 1, signTexts = {},
                       objects = {{text = "A", trainerClass = "OPP_A", hidden = false}, {text = "B", kirvane = "QUIB"}}}})");
  }
};

TEST(Stages, ReadAMapWithItsNeighboursAndPeople) {
  Dump dump;
  SmallMap().putInto(dump);
  dump.run(extractMaps);
  // Each field is pasted behind "SMALL.", so the last one uses "and" to get from that prefix to a
  // sum of its own: 22 + 24 bytes = 46.
  for (
      const auto& [field, expected] : std::vector<std::pair<std::string, std::string>>{
          {"blocks", "[7,9]"},
          {"connections", R"({"north":{"map":"SORVALE_CITY","offset":2},"west":{"map":"BRACKWELL_CITY","offset":-3}})"},
          {"warps", R"([{"destMap":"LAST_MAP","destWarp":1,"x":6,"y":5}])"},
          {"objects[1]",
           R"({"hidden":false,"index":1,"movement":"STAY","range":"DOWN","sprite":"SPRITE_OXA","text":"A","trainerClass":"OPP_A","trainerParty":3,"x":5,"y":0})"},
          {"objects[2].level", "50"},
          {"sram.connections[22] and #SMALL.sram.connections + #SMALL.sram.objects", "46"}})
    EXPECT_EQ(dump.written("maps", "SMALL." + field), expected);
}

TEST(Stages, RefuseAMapThatIsNotAsDescribed) {
  using Damage = void (*)(SmallMap&);
  // Index 5 of the objects is the warp's target, 6 and 7 are the counts of signs and people, and 8
  // to 15 are the first person. At 13, 0x81 announces an item where the manifest has a trainer,
  // and 0x01 announces nothing.
  for (const auto& [damage, message] : std::vector<std::pair<Damage, std::string>>{
           {[](SmallMap& map) { map.connections[8] = 1; }, "SMALL: odd connection offset"},
           {[](SmallMap& map) { map.flags |= 0x10; }, "SMALL: unknown connection flags"},
           {[](SmallMap& map) { map.objects[5] = 0xFE; }, "unknown map id $FE"},
           {[](SmallMap& map) { map.objects[6] = 1; }, "SMALL: sign count mismatch"},
           {[](SmallMap& map) { map.objects[7] = 3; }, "SMALL: object count mismatch"},
           {[](SmallMap& map) { map.objects[8] = 0; }, "SMALL: unknown object sprite"},
           {[](SmallMap& map) { map.objects[12] = 0xD4; }, "SMALL: unknown movement encoding"},
           {[](SmallMap& map) { map.objects[13] = 0x81; }, "SMALL: unexpected item payload"},
           {[](SmallMap& map) { map.objects[13] = 0x01; }, "SMALL: missing extra payload"}}) {
    Dump dump;
    SmallMap map;
    // The damage must come before putInto, which copies the bytes into the cartridge.
    damage(map);
    map.putInto(dump);
    EXPECT_EQ(raised([&] { dump.run(extractMaps); }), message);
  }
}

TEST(Stages, RefuseAManifestThatDoesNotFitTheCartridge) {
  struct Case {
    Dump::Stage stage;
    const char *edit, *message;
  };
  // Lua counts from 1, so the second number of a symbol is its address. Adding 6 to that of Moves,
  // or 28 to that of BaseStats, begins the table one row late, and the first row then has the
  // number of the second. Bank 64 is one past the last of a 1 MiB cartridge, whose banks are 0 to
  // 63.
  for (const Case& c : std::vector<Case>{
           {extractTilesets, "tilesets[1].id = 'OTHER'", "tileset metadata is out of order"},
           {extractTilesets, "tilesets[1].imageHeight = 8", "OVERWORLD: invalid stored tileset graphics length"},
           {extractTilesets, "tileAnimations = {}", "OVERWORLD: unknown tile animation"},
           {extractMaps, "constants.maps.CRESS_LANE.width = 1", "CRESS_LANE: ROM dimensions do not match metadata"},
           {extractMaps, "maps.CRESS_LANE.blockLength = 9999", "CRESS_LANE: block payload exceeds map dimensions"},
           {extractSprites, "sprites.order[1].imageWidth = 56", "SPRITE_OXA: ROM sprite length not tile-aligned"},
           {extractSprites, "sprites.order[1].imageHeight = 2^31 - 1", "has no usable imageHeight"},
           {extractPalettes, "symbols.SpeciesPalettes = {1, 2^31 - 1}", "bank 01 address out of range: $7FFFFFFF"},
           {extractMoves, "symbols.Moves[2] = symbols.Moves[2] + 6", "Moves row stores wrong animation id"},
           {extractBattleAnimations, "battleAnimations.frameBlockCount = 0", "subanimation 0 has invalid frame block"},
           {extractBattleAnimations, "symbols.AnimationTiles1 = symbols.Font",
            "battle animation tilesheet 1 pointer differs"},
           {extractBattleAnimations, "battleAnimations.tilesheets[3].path = 'saves/slot.lua'",
            "invalid generated asset path"},
           {extractKirvane, "dexOrder = {}", "missing dex number for BRANNIK"},
           {extractKirvane, "symbols.BaseStats[2] = symbols.BaseStats[2] + 28", "BRANNIK: base stats dex mismatch"},
           {extractTrainers, "symbols.TrainerAi[2] = 0x4000", "trainer party data overran "},
           {extractText, "text.trainerHeaders.CressLane = {['1st'] = {}}",
            "ROM import metadata has a key that is no number: 1st"},
           {extractField, "constants.tilesetOrder = {}", "OVERWORLD tileset not found in tilesetOrder"},
           {extractField, "symbols.TradeCableTilemap = {63, 0x7000}", "is outside the animation atlas"},
           {extractField, "field.hiddenExtras.trashCans = nil", "ROM import metadata lacks trashCans"},
           {extractAudio, "audio.programBanks = {64}", "ROM read past end at 40:4000 + 16384"}}) {
    Dump dump;
    dump.edit(c.edit);
    EXPECT_THAT(raised([&] { dump.run(c.stage); }), testing::HasSubstr(c.message)) << c.edit;
  }
}

TEST(Stages, CheckEveryRowOfABattleAnimation) {
  // A plain row has three bytes: tileset in the upper two bits with the delay in the lower six,
  // sound, subanimation. So 0x40 is tileset 1 with delay 0, and 0xC1 is tileset 3 with delay 1. A
  // special effect has two, its number and a sound. 0xFF in the first place ends the script, which
  // 600 bytes of 0xFB never do.
  for (const auto& [script, message] :
       std::vector<std::pair<Bytes, std::string>>{{{0x40, 0xFF, 0, 0xFF}, "BUMP: zero animation delay"},
                                                  {{0x01, 0xFF, 0xFE, 0xFF}, "BUMP: unknown subanimation"},
                                                  {{0xC1, 0xFF, 0, 0xFF}, "BUMP: unknown animation tileset"},
                                                  {{0xFB, 0xFE, 0xFF}, "BUMP: unknown animation sound"},
                                                  {{0xFD, 0xFF, 0xFF}, "BUMP: unknown special effect"},
                                                  {Bytes(600, 0xFB), "BUMP: unterminated battle animation"}}) {
    Dump dump;
    const RomPlace at = dump.put("script", script);
    // The new table has a single pointer, for the first move, so the messages name BUMP.
    dump.put(tables::ANIMATION_POINTERS, {low(at), high(at)});
    EXPECT_EQ(raised([&] { dump.run(extractBattleAnimations); }), message);
  }
  Dump dump;
  dump.poke(dump.place(tables::ANIMATION_TILE_SETS), {0});
  EXPECT_THAT(raised([&] { dump.run(extractBattleAnimations); }),
              testing::EndsWith(": animation tile is out of range"));
}

TEST(Stages, FindAMovesShakeByTheManifestsFirstSpecialEffect) {
  Dump dump;
  // As a special effect 0xC0 takes two bytes, and 0xFB begins the next row. As a plain row it
  // would take three and swallow the 0xFB.
  const RomPlace at = dump.put("script", {0xC0, 0xFF, 0xFB, 0xFF, 0xFF});
  dump.put(tables::ANIMATION_POINTERS, {low(at), high(at)});
  // The accuracy 191 is out of 255, which is 75 percent. Effect 0xEE and type 0x2A have no names
  // and are written with their numbers.
  dump.put(tables::MOVES, {1, 0xEE, 40, 0x2A, 191, 35});
  dump.edit("constants.moveOrder = {'BUMP'}; battleAnimations.firstSpecialEffect = 0xC0");
  dump.run(extractMoves);
  // The flash is nil and stands last, so the list ends with the type.
  EXPECT_EQ(dump.written("moves", "{BUMP.anim.shake, BUMP.accuracy, BUMP.effect, BUMP.type, BUMP.anim.flash}"),
            R"([true,75,"EFFECT_EE","TYPE_2A"])");
}

TEST(Stages, CutASpriteSheetToWhatTheCartridgeStores) {
  Dump dump;
  // The manifest asks for 64 rows but the cartridge stores 48, which make three frames of 16.
  dump.edit("sprites.order[1].imageHeight = 64");
  dump.run(extractSprites);
  EXPECT_EQ(dump.written("sprites", "{SPRITE_OXA.frames, SPRITE_OXA.walker, SPRITE_TULM.walker, SPRITE_TULM.source}"),
            R"([3,false,true,"ROM:SpriteSheets[1]"])");
  EXPECT_EQ(dump.picture("sprites/oxa.png").height(), 48);
}

TEST(Stages, LayTheCataloguesFrameTilesOverTheTextBoxes) {
  Dump dump;
  dump.put(tables::TEXT_BOX_TILES, Bytes(32 * 16, 0));
  dump.put(tables::CATALOGUE_FRAME_TILES, Bytes(2 * 16, 0xFF));
  dump.run(extractFont);
  // Two frame tiles side by side cover 16 by 8 pixels. The first pixel to their right and the
  // first below still come from the empty text box tiles.
  const PixelData sheet = dump.picture("fonts/font_extra.png");
  EXPECT_EQ(sheet.at(15, 7), ImageWriter::BLACK);
  EXPECT_EQ(sheet.at(16, 7).alpha + sheet.at(15, 8).alpha, 0);
}

TEST(Stages, GiveAHandMadePartyOnlyToAClassWithoutAny) {
  Dump dump;
  // Level 5, then species 1 and 0xEE, then 0 as the end. The second class's pointer is the place
  // where the parties end, so it has none and takes the party from the manifest, while the first
  // keeps its own.
  const RomPlace first = dump.put("parties", {5, 1, 0xEE, 0}), end = dump.put(tables::TRAINER_AI, {});
  dump.put(tables::TRAINER_PARTIES, {low(first), high(first), low(end), high(end)});
  dump.edit(R"(local party = {{level = 9, species = "QUIB"}}
    trainers, trainerPics, trainerPartyOverrides = {"A", "B"}, {false}, {OPP_A = party, OPP_B = party})");
  dump.run(extractTrainers);
  EXPECT_EQ(
      dump.written("trainers", "{OPP_A.parties, OPP_B.parties, OPP_A.pic}"),
      R"([[[{"level":5,"species":"BRANNIK"},{"level":5,"species":"SPECIES_EE"}]],[[{"level":9,"species":"QUIB"}]]])");
}

TEST(Stages, DecodeTheCommandsOfAText) {
  struct Case {
    Bytes stream;
    std::string slots, expected;
  };
  // 0x4B becomes {_CONT} although the charmap has an entry for 75, so control codes go first. In
  // the second stream the bytes 0x50 behind 1 and 9 are operands and end nothing; 0x58 ends the
  // text, and 0xEE is not read.
  for (const Case& c : std::vector<Case>{{{0, 0x80, 0x52, 0x4B, 0x10, 0x50, 0x50}, "", "\"A{PLAYER}{_CONT}{BYTE:10}\""},
                                         {{1, 0x50, 0x50, 9, 0x50, 0x50, 0x50, 0, 0x80, 0x58, 0xEE},
                                          "{1, '{NAME}'}, {9, '{NUM}'}",
                                          "\"{NAME}{NUM}A\""},
                                         {{0, 0x57}, "{1, 'x'}", "T: unused dynamic text substitutions"},
                                         {{2, 0, 0, 0}, "", "T: missing dynamic text substitution"},
                                         {{2, 0, 0, 0}, "{9, 'x'}", "T: dynamic text command mismatch"},
                                         {{0x17}, "", "T: unsupported text command $17"}}) {
    Dump dump;
    dump.put("T", c.stream);
    dump.edit(
        "charmap = {['128'] = 'A', ['82'] = '<PLAYER>', ['75'] = 'no'}; text.labels = {'T'}; text.dynamic = {T = {" +
        c.slots + "}}");
    // raised gives an empty string when nothing was thrown, so one column can hold either the text
    // or the message.
    const std::string failure = raised([&] { dump.run(extractText); });
    EXPECT_EQ(failure.empty() ? dump.written("text", "T") : failure, c.expected);
  }
}

}  // namespace
}  // namespace kirvane
