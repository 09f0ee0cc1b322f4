/*
 * Runs single import stages on practice cartridges that each test changes first, and compares what
 * the stages write or raise. A test puts bytes under a symbol or edits the manifest, takes an
 * extractor from the dump, runs a stage and reads the result back as an encoded expression. The
 * edits come before the extractor, so that a stage meets the changed cartridge. Two tests work on
 * a larger scale: one follows the keys and paths of finished imports, the other damages whole
 * cartridges and accepts a refusal but no other failure.
 */
#include "import/gen2/Stages.h"

#include <gmock/gmock.h>

#include <random>

#include "SecondDump.h"
#include "import/gen2/scripts/ScriptWalker.h"
#include "import/gen2/scripts/TextStream.h"
#include "support/Raised.h"

namespace kirvane::gen2 {
namespace {

using namespace stages;

// Takes the number from the cartridge's own command table, which has empty slots to step over. The
// command must be in the table, since only a match ends the search.
uint8_t opcode(const RomExtractorGen2& in, std::string_view command) {
  int code = 0;
  while (!in.opcodes()[code] || in.opcodes()[code]->name != command) code++;
  return code;
}

TEST(SecondStages, ReadRowsByteForByte) {
  SecondDump dump;
  dump.edit("constants.moveOrder = {'M'} constants.itemOrder = {'I', 'UNUSED', 'J'} constants.itemNameCount = 3");
  // Accuracy and effect chance are stored as parts of 255 and come out in percent: 0xE6 = 230
  // gives 90, 0x4D = 77 gives 30.
  dump.put("Moves", {0x21, 0x07, 0x5A, 0x14, 0xE6, 0x0A, 0x4D});
  // Seven bytes an item. The last one holds the field menu in its high nibble and the battle menu
  // in its low one, so 0x50 is 5 and 0. J's 2 and 1 have no names and leave both fields out. The
  // unused item yields no record but still takes its row here and its empty name below.
  dump.put("ItemAttributes", {0xC8, 0, 1, 0x0A, 0x40, 1, 0x50, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0x21});
  dump.put("ItemNames", {A, 0x50, 0x50, B, 0x50});
  dump.put("BargainShopData", {1, 3, 0xE8, 0x03, 0xFF});
  for (const auto stage : {extractMoves, extractItems, extractMarts}) dump.run(stage);
  EXPECT_EQ(dump.written("moves", "{M.animation, M.effectId, M.power, M.type, M.accuracy, M.pp, M.effectChance}"),
            R"([33,7,90,"FIRE",90,10,30])");
  EXPECT_EQ(dump.written("items", "{I.price, I.heldParameter, I.canSelect, I.canToss, I.fieldMenu, I.battleMenu}"),
            R"([200,10,false,true,"ITEMMENU_PARTY","ITEMMENU_NOUSE"])");
  EXPECT_EQ(dump.written("items", "{J.name, J.fieldMenu, J.battleMenu, UNUSED}"), R"(["B"])");
  EXPECT_EQ(dump.written("marts", "bargain"), R"([{"item":"J","price":1000}])");
}

TEST(SecondStages, RunATextsCommands) {
  SecondDump dump;
  // Circle is put directly behind these three bytes, so its address is known before it exists and
  // it can point at itself.
  const RomPlace far = dump.put("Far", {0, B, 0x57}), circle = far + 3;
  dump.put("Circle", {0, A, 0x50, 0x16, low(circle), high(circle), EMPTY_BANK});
  // 0x50 only leaves the running text, so another command may follow, whereas 0x57 and 0x58 end
  // everything, even from within a far text. The text that leads back into itself is given up
  // after eight rounds.
  for (const auto& [bytes, text] : std::vector<std::pair<Bytes, std::string>>{
           {{0x50, A}, ""},
           {{0, A, 0x50, 0, B, 0x57, A}, "AB"},
           {{0, A, 0x4F, B, 0x55, A, 0x51, 0x52, 0x58}, "A\nB\vA\f{PLAYER}"},
           {{0, A, 0x01, 0x91, 0xCF, B, 0x50, 0x09, 1, 2, 3, 0x50}, "A{STRBUF}B{NUM}"},
           {{0x16, low(far), high(far), EMPTY_BANK, 0, A, 0x57}, "B"},
           {{0, A, 0x50, 0x16, 0x00, 0x10, 0, 0, B, 0x57}, "A"},
           {{0x16, low(circle), high(circle), EMPTY_BANK}, "AAAAAAAA"}}) {
    const RomPlace at = dump.put("Text", bytes);
    EXPECT_EQ(decodeGen2Text(dump.extractor(), at), text);
  }
}

TEST(SecondStages, CarryALongScriptOnAndMarkABrokenOne) {
  SecondDump dump;
  const uint8_t facePlayer = opcode(dump.extractor(), "faceplayer");
  Bytes bytes(300, facePlayer);
  bytes.push_back(opcode(dump.extractor(), "end"));
  const RomPlace longOne = dump.put("Long", bytes), unknown = dump.put("Unknown", {0xFE}), last{EMPTY_BANK, 0x7FFF};
  dump.poke(last + -1, {facePlayer, opcode(dump.extractor(), "pause")});

  const RomExtractorGen2 in = dump.extractor();
  ScriptData data(in);
  const auto rows = [&](RomPlace at) { return decodeScript(in, at, data, Table::make()); };
  // A script is cut after 255 commands, and row 256 becomes a jump to the rest: 0x4000 + 255 =
  // 0x40FF. The rest is queued and has the remaining 45 commands and the end, 46 rows.
  EXPECT_EQ(Json::encode(rows(longOne).get(256)), R"({"op":"sjump","script":"7f:40ff"})");
  ASSERT_EQ(data.queue().size(), 1u);
  EXPECT_EQ(rows(data.queue()[0]).length(), 46);
  EXPECT_EQ(Json::encode(rows(unknown)), R"([{"code":254,"op":"unknown","source":"ROM:7f:412d"}])");
  // The pause stands on the bank's last byte, so its argument would lie outside.
  EXPECT_EQ(Json::encode(rows(last + -1)), R"([{"op":"faceplayer"},{"op":"truncated","reason":"args"}])");
}

TEST(SecondStages, FindAMovedTableOnlyInItsRevision) {
  SecondDump dump("belmire");
  // put() moves the symbol to the new table. The old place is kept here and restored below, so
  // that only the revision called later knows the moved one.
  dump.edit("before = symbols.BargainShopData");
  dump.put("BargainShopData", {1, 1, 7, 0, 0xFF});
  dump.edit("symbolRevisions = {later = {BargainShopData = symbols.BargainShopData}} symbols.BargainShopData = before");
  extractMarts(dump.extractor({}, "later"));
  EXPECT_EQ(dump.written("marts", "{#bargain, bargain[1].price, #lists}"), "[1,7,34]");
  extractMarts(dump.extractor({}, "first"));
  EXPECT_EQ(dump.written("marts", "bargain[3].price"), "2400");
}

TEST(SecondStages, RefuseAManifestThatDoesNotFitTheCartridge) {
  struct Case {
    SecondDump::Stage stage;
    const char *edit, *message;
  };
  const SecondDump::Stage maps = [](const RomExtractorGen2& in) { extractMaps(in); };
  for (const Case& c :
       std::vector<Case>{{maps, "maps.HERON_WAY.width = 1", "HERON_WAY: attributes dims mismatch manifest"},
                         {maps, "maps.HERON_WAY = nil", "ROM import metadata lacks the map HERON_WAY"},
                         {extractConstants, "constants.specialOrder = nil", "ROM import metadata lacks specialOrder"},
                         {extractConstants, "constants.mapGroups[2].width = nil",
                          "constants.mapGroups has no width for PLAYERS_HOUSE_1F"},
                         {extractItems, "constants.itemOrder = nil", "ROM import metadata lacks itemOrder"},
                         {extractMoves, "symbols.Moves[2] = '0x7FFE'", "Moves must be two numbers, [bank, address]"},
                         {extractMoves, "symbols.Moves = {6, 0x7FFE}", "bank 06 address out of range: $8004"}}) {
    // Each case gets a new dump, because the edits would otherwise pile up. In the last case a row
    // of seven bytes from 0x7FFE would end at 0x8004, which is the address in the message.
    SecondDump dump;
    dump.edit(c.edit);
    EXPECT_EQ(raised([&] { dump.run(c.stage); }), c.message);
  }
}

TEST(SecondStages, LeaveNoKeyOrPathThatLeadsNowhere) {
  for (const std::string edition : {"orvo", "nuvrin", "belmire"}) {
    DiskFiles cache(practice::cacheFolder() + "/" + edition);
    const auto read = [&](const std::string& path) { return *DataText::read(*cache.read(path)); };
    const Table scripts = read(modulePath("scripts")), texts = read(modulePath("text"));
    int keys = 0, paths = 0;
    // Goes down through nested records and judges each value by its shape: a path starts with the
    // assets folder, a key has seven characters with a colon third, as in 7f:4000. A key may lead
    // to a script, a text or a movement.
    const std::function<void(const Table&)> walk = [&](const Table& record) {
      for (const auto& [field, value] : record.entries()) {
        walk(Table(value));
        const std::string text = value.text();
        if (text.starts_with(GENERATED_ASSETS)) {
          paths++;
          EXPECT_TRUE(cache.info(text)) << text;
        }
        // A menu's key only names it.
        if (text.size() != 7 || text[2] != ':' || !record.get("cursor"_n).absent()) continue;
        keys++;
        EXPECT_TRUE(scripts.get(value).truthy() || texts.get(value).truthy() ||
                    scripts.table("movements"_n).get(value).truthy())
            << edition << " " << field.shown() << " " << text;
      }
    };
    for (const std::string& name : cache.list(GENERATED_DATA)) walk(read(GENERATED_DATA + ("/" + name)));
    // Without this floor the test would also pass if the walk recognised nothing.
    EXPECT_GT(std::min(keys, paths), 100);
  }
}

// A whole import would end at the first stage that notices, so each stage meets the damage by itself.
TEST(SecondStages, EndOrRaiseWhateverTheBytes) {
  const SecondDump::Stage scripts = [](const RomExtractorGen2& in) {
    extractScriptsAndText(in, extractMaps(in), extractStdScripts(in));
  };
  const SecondDump::Stage species = [](const RomExtractorGen2& in) { extractTobrinSpeech(in, extractKirvane(in)); };
  const SecondDump::Stage audio = [](const RomExtractorGen2& in) { extractAudio(in, Table::make()); };
  // The generator keeps its default seed, so each run does the same damage. It is shared by the
  // three rounds: a change to one alters the bytes of those after it.
  std::minstd_rand luck;
  for (const auto& [edition, spacing] : {std::pair("orvo", 40), {"belmire", 40}, {"belmire", 700}}) {
    SecondDump dump(edition);
    // The gap to the next damaged byte is 1 to spacing, so the round with 700 leaves longer
    // stretches whole than those with 40.
    for (size_t at = 0; at < practice::cartridge(edition).size(); at += 1 + luck() % spacing)
      dump.poke(at, static_cast<uint8_t>(luck()));
    const RomExtractorGen2 in = dump.extractor();
    int refusals = 0;
    for (const SecondDump::Stage stage : {scripts,
                                          species,
                                          audio,
                                          extractPalettes,
                                          extractTilesets,
                                          extractSprites,
                                          extractMarts,
                                          extractEncounters,
                                          extractLandmarks,
                                          extractStubs,
                                          extractText,
                                          extractMoves,
                                          extractItems,
                                          extractTrainers,
                                          extractVoskdex,
                                          extractIcons,
                                          extractBattleAnims,
                                          extractFont,
                                          extractMenuGfx,
                                          extractCredits,
                                          extractDiploma,
                                          extractTrade,
                                          in.thirdEdition() ? BelmireMovie::extractIntro : extractIntro,
                                          in.thirdEdition() ? BelmireMovie::extractTitle : extractTitle}) {
      // An Error is the one accepted way to give up; another exception would fail the test.
      try {
        stage(in);
      } catch (const Error&) {
        refusals++;
      }
    }
    EXPECT_GT(refusals, 0) << "the damage went unnoticed";
  }
}

}  // namespace
}  // namespace kirvane::gen2
