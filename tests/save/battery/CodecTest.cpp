/*
 * Checks the codec between a 32 KB battery image and a Save, against bytes placed by hand at fixed
 * offsets. smallTables() supplies a tiny crosswalk, and byHand() builds an image whose expected
 * decoding is written out as Lua. The fixture's encoded() turns a save back into an image, so most
 * tests decode, change something, encode and compare bytes. A decoded save carries the image it
 * came from under rawImport, and encoding starts from that, or from zeros if there is none. An
 * image edited after sealing has to be sealed again, or decoding warns of the checksum.
 */
#include "base/Tables.h"
#include "base/text/Format.h"
#include "save/battery/Records.h"
#include "support/BatteryImages.h"

namespace kirvane::battery {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Ints = std::vector<int>;

// No two neighbours are alike, and none is zero.
Ints run(int first, int count) {
  // The values count up by one, so a byte copied to the wrong offset shows in a comparison.
  Ints bytes;
  while (count--) bytes.push_back(first++);
  return bytes;
}

// Holds just enough entries to reach the edges of each table: first and last bits, machine items,
// a map without saved bytes. DOG has dex 3 but a source of BaseStats[151], and byHand() sets the
// bit of number 151 to own it, so the number in the source counts. In DEN's objects, flag 0x80 in
// an object's sixth byte adds one byte and 0x40 adds two, so the records are 7, 8 and 6 long. The
// song's address lies 3 * 123 past 0x4000, which makes its id 123.
CrosswalkSet::Tables smallTables() {
  return {
      .kirvane = literal(R"({source = 'a note',
            CAT = {index = 7, name = 'CAT', source = 'ROM:BaseStats[10]', types = {'FIRE'}, catchRate = 45},
            DOG = {index = 200, name = 'HOUND', source = 'ROM:BaseStats[151]', dex = 3, types = {'ICE', 'GHOST'}}})"),
      .moves = literal("{BITE = {index = 3}, PURR = {index = 165}}"),
      .items = literal(R"({BONE = {index = 4}, YARN = {index = 9}, HM_CUT = {machine = {kind = 'HM', number = 1}},
            TM_LAST = {machine = {kind = 'TM', number = 50}}})"),
      .maps = literal(R"({TOWN = {index = 0}, CITY = {index = 9}, OLD = {index = 20},
            DEN = {index = 40, tileset = 'ROCKS',
                   objects = {{index = 1, name = 'BALL', item = 'BONE'}, {index = 2, name = 'BEAST', kirvane = 'DOG'},
                              {index = 3, name = 'GUARD'}},
                   sram = {header = {1, 9, 10, 4, 5, 6, 7, 8, 3, 0x19},
                           connections = {21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 36, 37, 38, 39, 40, 41, 42},
                           objects = {50, 2, 51, 52, 53, 54, 55, 56, 57, 58, 2, 61, 62, 63, 64, 65, 66, 3,
                                      70, 71, 72, 73, 74, 0x8B, 75,
                                      80, 81, 82, 83, 84, 0xCC, 85, 86,
                                      90, 91, 92, 93, 94, 0x0D}}}})"),
      .tilesets = literal("{ROCKS = {header = {101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 111, 112}}}"),
      .audio = literal("{mapSongs = {DEN = 'Drips'}, songs = {Drips = {bank = 0x11F, address = 0x4000 + 3 * 123}}}"),
      .eventFlags =
          literal("{byBit = {[0] = 'FIRST', [9] = 'SWITCH', [17] = 'EVENT_BIKE_VOUCHER_RECEIVED', [2559] = 'LAST'}}"),
      .toggleObjects = literal(R"({byBit = {[0] = {'DEN', 'BALL', true}, [9] = {'DEN', 'BEAST', true},
            [10] = {'DEN', 'GUARD', true}, [255] = {'TOWN', 'GUEST', false}}})"),
      .hiddenItems = literal("{{'TOWN', 1, 2}, {'DEN', 13, 4}}"),
      .charmap = literal(R"((function()
            local map = {[0] = '<NULL>', [0x50] = '@', [0xE6] = '?', [0xBA] = 'é', [0xE1] = '<KR>'}
            for at = 0, 25 do map[0x80 + at] = string.char(65 + at) end
            return {byByte = map}
          end)())")};
}

// Each test gets its own set, so tests may edit the tables freely. encoded() throws on a refusal,
// which fails the test with the codec's message.
struct Codec : testing::Test {
  HandImage encoded(const Table& save) const {
    const auto made = GenSave::encode(Save(save), set);
    if (!made) throw Error(made.message());
    return {made->image};
  }
  HandImage encoded(const std::string& fields) const { return encoded(literal("{" + fields + "}")); }
  CrosswalkSet set{smallTables(), "oxa"};
};

// The monster of this number: a cat when it is odd.
Ints recordOf(int n, bool inParty) {
  // Words are stored high byte first: hp is 1, n, so 256 + n. 0xF0 0x2F holds attack 15, defense
  // 0, speed 2 and special 15, and hp gathers their lowest bits: 8 + 0 + 0 + 1 = 9. In 0xC5 the
  // top two bits are 3 ups and the rest 5 pp.
  Ints record{n % 2 ? 7 : 200,
              1,
              n,
              30 + n,
              0x08,
              21,
              22,
              99,
              3,
              165,
              0,
              0,
              0x12,
              0x34,
              1,
              2,
              n,
              1,
              1,
              2,
              2,
              3,
              3,
              4,
              4,
              5,
              5,
              0xF0,
              0x2F,
              0xC5,
              0x21,
              0,
              0};
  // A party record repeats the level and adds five computed stats, 33 + 11 = 44 bytes.
  if (inParty) record.insert(record.end(), {30 + n, 2, 0, 0, 11, 0, 12, 0, 13, 1, 14});
  return record;
}

// The Lua text that recordOf() of the same number must decode to; the two have to be changed
// together. Only a cat gets a nickname: CAP differs from the species name CAT, while HOUND equals
// DOG's and so counts as none. The trailing comma lets the texts be strung together as list
// entries.
std::string monsterOf(int n, bool inParty) {
  return formatText(
      "{species = '%s', hp = %d, level = %d, status = 'PSN', typeBytes = {21, 22}, catchRate = 99, otId = 0x1234,"
      " moves = {{id = 'BITE', pp = 5, ppUps = 3}, {id = 'PURR', pp = 33, ppUps = 0}}, exp = %d, ot = 'OWNER%c',"
      " statExp = {hp = 257, attack = 514, defense = 771, speed = 1028, special = 1285}, %s %s"
      " dvs = {hp = 9, attack = 15, defense = 0, speed = 2, special = 15}},",
      n % 2 ? "CAT" : "DOG", 256 + n, 30 + n, 0x10200 + n, 'A' + n, n % 2 ? "nickname = 'CAP'," : "",
      inParty ? "stats = {hp = 512, attack = 11, defense = 12, speed = 13, special = 270}," : "");
}

void putRegion(HandImage& image, size_t at, const Ints& monsters, bool inParty = false) {
  // The offsets follow from the sizes. For a party of 6: a count, 6 species and an end mark make
  // 8, then 8 + 6 * 44 = 272 and 272 + 6 * 11 = 338. For a box of 20: 22, then 22 + 20 * 33 = 682
  // and 682 + 20 * 11 = 902, and the box ends at 1122.
  const size_t records = inParty ? 8 : 22, owners = inParty ? 272 : 682, nicknames = inParty ? 338 : 902;
  image.put(at, {int(monsters.size())});
  for (size_t slot = 0; slot < monsters.size(); slot++) {
    const int n = monsters[slot];
    image.put(at + 1 + slot, {n % 2 ? 7 : 200});
    image.put(at + records + slot * (inParty ? 44 : 33), recordOf(n, inParty));
    image.name(at + owners + slot * 11, formatText("OWNER%c", 'A' + n));
    image.name(at + nicknames + slot * 11, n % 2 ? "CAP" : "HOUND");
  }
  // The end mark follows the last species used, so an empty region is 0 and 0xFF.
  image.put(at + 1 + monsters.size(), {0xFF});
}

HandImage byHand() {
  HandImage image;
  // Fills the image with values from 1 to 251, never zero, so a byte that the codec should leave
  // alone but clears is noticed. The real fields are laid over this.
  for (size_t at = 0; at < image.bytes.size(); at++) image.put(at, {int(1 + at * 7 % 251)});
  image.name(0x2598, "ANNABELLES");
  image.name(0x25F6, "BO");
  image.put(0x25A4, {0xFD});  // number 10 is not owned
  image.put(0x25B5, {0x40});
  image.put(0x25B7, {0x02});
  image.put(0x25C8, {0xFF});
  // Three stacks as id and amount, closed by 0xFF. Machines have ids without an index: 196 is HM 1
  // and 250 is TM 50.
  image.put(0x25C9, {3, 9, 99, 196, 1, 250, 2, 0xFF});
  // Two decimal digits to a byte, so this is 012345.
  image.put(0x25F3, {0x01, 0x23, 0x45});
  image.put(0x2602, {0x81});
  image.put(0x2605, {0xAB, 0xCD});
  image.put(0x260A, {40});
  // y comes before x.
  image.put(0x260D, {7, 5});
  image.put(0x2611, {9});
  image.put(0x27E6, {1, 4, 12, 0xFF});
  // The low bits count boxes from 0, so 7 is box 8.
  image.put(0x284C, {0x87});
  image.put(0x2850, {0x98, 0x76});
  // A set bit means hidden. Bits 0 and 9 hide BALL and BEAST, and the clear bit 10 shows GUARD.
  image.put(0x2852, {0xF1, 0xFB});
  image.put(0x2871, {0x7F});
  image.put(0x299C, {0xFE});
  // Bit 9 is CITY, the only set bit here that belongs to a map in the tables; the others must
  // survive unread.
  image.put(0x29B7, {0x00, 0xFA});
  image.put(0x29D4, {0xAF});
  image.put(0x29DA, {0x01});
  image.put(0x29E0, {0xFD});
  // Bits 3 and 9 are trades 4 and 10. Bit 2 is set too but decodes to nothing, which the clearing
  // test relies on.
  image.put(0x29E3, {0x0C, 0xFE});
  image.put(0x29F3, {0xFE, 0x02, 0x02});
  image.put(0x2B32, {0x80});
  // 12 hours, 34 minutes, 56 seconds and 30 of 60 frames: 43200 + 2040 + 56.5 = 45296.5. The
  // second byte marks a clock that has run out.
  image.put(0x2CED, {12, 0, 34, 56, 30});
  putRegion(image, 0x2F2C, {1, 2, 3, 4, 5, 6}, true);
  // Every box needs a valid empty region first, or the background would read as monsters. Six
  // boxes of 1122 bytes lie in each bank.
  for (const size_t bank : {0x4000, 0x6000})
    for (size_t box = 0; box < 6; box++) putRegion(image, bank + box * 1122, {});
  putRegion(image, 0x4000, run(1, 20));
  putRegion(image, 0x75EA, {9});
  // Box 8 is the current one, so its monsters stand both in the working copy at 0x30C0 and in its
  // own place, 0x6000 + 1122 = 0x6462. Encoding writes both, so they have to agree for the bytes
  // to match.
  for (const size_t current : {0x30C0, 0x6462}) putRegion(image, current, {7, 8});
  // Has to come after the last put(), since the checksums cover the bytes placed above.
  image.sealed();
  return image;
}

TEST_F(Codec, ReadsAnImageLaidOutByHandAndWritesTheSameBytes) {
  const std::string image = byHand().bytes;
  std::string party, full;
  for (int n = 1; n <= 6; n++) party += monsterOf(n, true);
  for (int n = 1; n <= 20; n++) full += monsterOf(n, false);
  // Species, items, maps and flags missing from the tables must not appear here, even where the
  // background sets their bits.
  const Table expected = literal(formatText(
      R"({meta = {format = 'gen1_import'}, money = 12345, coins = 9876, playTime = 45296.5,
          player = {name = 'ANNABELLES', rival = 'BO', id = 0xABCD, map = 'DEN', x = 5, y = 7},
          lastOutdoor = {id = 'CITY'}, visited = {CITY = true},
          voskdex = {owned = {DOG = true}, seen = {CAT = true, DOG = true}},
          inventory = {YARN = 99, HM_CUT = 1, TM_LAST = 2, BOULDERBADGE = 1, CLAYBADGE = 1},
          bagOrder = {'YARN', 'HM_CUT', 'TM_LAST'}, pcItems = {BONE = 12}, pcOrder = {'BONE'},
          objectToggles = {DEN = {BALL = false, BEAST = false, GUARD = true}, TOWN = {GUEST = true}},
          hiddenTaken = {DEN_13_4 = true},
          flags = {SWITCH = true, LAST = true, EVENT_BIKE_VOUCHER_RECEIVED = true, EVENT_GOT_BIKE_VOUCHER = true,
                   EVENT_GOT_OLD_ROD = true, EVENT_GOT_SUPER_ROD = true, EVENT_GOT_BERGAMUT = true,
                   EVENT_TRADE_4_MADE = true, EVENT_TRADE_10_MADE = true},
          currentBox = 8, party = {%s}, boxes = {{%s}, {}, {}, {}, {}, {}, {}, {%s}, {}, {}, {}, {%s}}})",
      party, full, monsterOf(7, false) + monsterOf(8, false), monsterOf(9, false)));

  auto [save, warnings] = GenSave::decode(image, set);
  EXPECT_THAT(warnings, IsEmpty());
  // Encoded before the next line takes rawImport out, because with() alters the save itself and
  // the background bytes come from there.
  EXPECT_THAT(differences(encoded(save).bytes, image), IsEmpty());
  EXPECT_EQ(spelled(with(save, {{"rawImport"_n, Value()}})), spelled(expected));
}

TEST_F(Codec, TakesTheCurrentBoxFromItsWorkingCopyAndWritesItTwice) {
  HandImage image = byHand();
  image.put(0x284C, {0x0F});  // beyond the last
  const Save save = GenSave::decode(image.sealed(), set).save;
  // 15 is brought down to box 12. The two monsters are those of the working copy, although
  // byHand() put a single one into box 12 itself.
  EXPECT_EQ(save.boxes().current(), 12);
  EXPECT_EQ(save.boxes().active().length(), 2);
  const HandImage again = encoded(save);
  EXPECT_EQ(again.at(0x284C), 0x0B);
  // Skips the 22 bytes of header and compares two records of 33, now copied over box 12's old
  // content.
  EXPECT_EQ(again.from(0x75EA + 22, 66), again.from(0x30C0 + 22, 66));
}

TEST_F(Codec, KeepsEachStatusInItsOwnBit) {
  // The first party record begins 8 bytes into the region, and the status is its fifth byte.
  constexpr int AILING = 0x2F2C + 8 + 4;
  for (const auto& [bit, status] :
       {std::pair<uint8_t, const char*>{0x08, "PSN"}, {0x10, "BRN"}, {0x20, "FRZ"}, {0x40, "PAR"}}) {
    HandImage image = byHand();
    image.put(AILING, {bit});
    const auto [save, warnings] = GenSave::decode(image.bytes, set);
    EXPECT_EQ(save.party().at(1).status(), status);
    EXPECT_EQ(encoded(save).at(AILING), bit);
  }
}

TEST_F(Codec, ReadsWhatIsOddWithoutFailing) {
  HandImage image = byHand();
  // A count of 9 is read as the 6 slots there are; the empty first one is skipped, which leaves 5.
  image.put(0x2F2C, {9});
  image.put(0x2F2C + 8, {0});                                             // an empty slot
  image.put(0x2F2C + 8 + 44, {99, 0, 1, 5, 0x03, 0, 0, 0, 0, 3, 0, 77});  // unknown, asleep, and moves with gaps
  // Two stacks of item 4 add up to 5 + 7 = 12 with a single place in the order, and the unknown 77
  // is dropped. The count before them still says 3.
  image.put(0x25CA, {4, 5, 77, 3, 4, 7, 0xFF});
  image.put(0x25F3, {0xFF, 0, 0});
  image.put(0x260A, {250});
  const auto [save, warnings] = GenSave::decode(image.bytes, set);
  EXPECT_THAT(warnings,
              ElementsAre("main data checksum mismatch (importing anyway)", "unknown map index 250, defaulting spawn"));
  EXPECT_EQ(spelled(save.player()), spelled(literal("{name = 'ANNABELLES', rival = 'BO', id = 0xABCD}")));
  ASSERT_EQ(save.party().length(), 5);
  const Monster odd = save.party().at(1);
  // The level is 32, from the party part of the record, and not the 5 written into the box part.
  EXPECT_EQ(std::tuple(odd.species(), odd.level(), odd.status()), std::tuple("", 32, "SLP"));
  // Empty move slots are closed up but each move keeps the pp of its own slot: BITE in the second
  // takes 33. The unknown 77 leaves an entry without an id.
  EXPECT_EQ(spelled(odd.moves()), spelled(literal("{{id = 'BITE', pp = 33, ppUps = 0}, {pp = 0, ppUps = 0}}")));
  EXPECT_EQ(save.inventory().get("BONE"_n).integer(), 12) << "of two stacks";
  EXPECT_EQ(spelled(save.table("bagOrder"_n)), spelled(literal("{'BONE'}")));
  // A digit of 15 is taken as it is: 15 * 10 + 15 = 165, times 10000.
  EXPECT_EQ(save.money(), 1650000);
  EXPECT_THROW(GenSave::decode(image.bytes.substr(1), set), Error);
}

TEST_F(Codec, WritesASaveThatBeganHereOverZeros) {
  const std::string CAT = "party = {{species = 'CAT', status = 'SLP', moves = {{id = 'MODDED', pp = 70, ppUps = 4}}}}";
  struct Row {
    std::string fields;
    size_t at;
    Ints bytes;
  };
  // Amounts are clamped to what the bytes hold: 150 YARN splits into 99 and 51, pp 70 with 4 ups
  // becomes 63 with 3, or 0xFF, and 1000 hours stop at 255:59:59 with the mark set. A flag counts
  // only if it is true, so SWITCH = 1 stays clear. Toggles start from their defaults, hence 0x80
  // for the hidden GUEST. itemsTaken hides an object only if it has an item, and defeatedTrainers
  // only if it has a kirvane.
  for (const auto& [fields, at, bytes] : std::initializer_list<Row>{
           {"", 0x2598, {0x8E, 0x97, 0x80, 0x50, 0x50, 0x50, 0x50, 0x50, 0x50, 0x50, 0x50}},
           {"", 0x2601, {3}},
           {"options = {textSpeed = 5, battleStyle = 'set', animations = false}", 0x2601, {0xC5}},
           {"currentBox = 3", 0x284C, {0x82}},
           {"money = 1e12", 0x25F3, {0x99, 0x99, 0x99}},
           {"coins = -4", 0x2850, {0, 0}},
           {"playTime = 1000 * 3600", 0x2CED, {255, 1, 59, 59, 59}},
           {"playTime = 256 * 3600 - 0.02", 0x2CED, {255, 0, 59, 59, 59}},
           {"inventory = {YARN = 150, BONE = 0, MODDED = 1, HM_CUT = 1, TIDEBADGE = 1}, bagOrder = {'YARN', 'YARN'}",
            0x25C9,
            {3, 9, 99, 9, 51, 196, 1, 0xFF}},
           {CAT, 0x2F2C, {1, 7, 0xFF, 0, 0, 0, 0, 0, 7, 0, 0, 1, 0x07, 20, 20, 45, 0}},
           {CAT, 0x2F2C + 8 + 29, {0xFF, 0, 0, 0, 1}},
           {CAT + ", player = {name = 'B'}", 0x2F2C + 272, {0x81, 0x50}},
           {"boxes = {{{species = 'DOG'}}}", 0x4000 + 22 + 5, {25, 8}},
           {"flags = {FIRST = false, SWITCH = 1, EVENT_GOT_BIKE_VOUCHER = true}", 0x29F3, {0, 0, 0x02}},
           {"", 0x2871, {0x80}},
           {"objectToggles = {TOWN = {GUEST = true}}", 0x2871, {0}},
           {"itemsTaken = {DEN_obj_1 = true}, defeatedTrainers = {DEN_obj_2 = true, DEN_obj_3 = true}", 0x2852, {1, 2}},
           {"itemsTaken = {DEN_obj_2 = true}, objectToggles = {DEN = {GUARD = false}}", 0x2852, {0, 4}},
       }) {
    HandImage image = encoded(fields);
    EXPECT_EQ(image.from(at, bytes.size()), bytes) << fields;
    // Sealing again changes nothing, so encoding has already written the right checksums.
    EXPECT_THAT(differences(HandImage(image).sealed(), image.bytes), IsEmpty()) << fields;
  }
}

TEST_F(Codec, HoldsNoMoreItemsThanTheListHasRoomFor) {
  HandImage image;
  const ItemList items{literal("{YARN = 1, BONE = 2, HM_CUT = 3}"), literal("{'YARN'}")};
  std::vector<std::string> left;
  // Five bytes hold two stacks and the end mark. The ordered YARN goes first, then the items the
  // order does not mention, and HM_CUT is handed back in left.
  EXPECT_EQ(encodeItemList(ImageView(image.bytes)[{0, 5}], items, set, left), 2);
  EXPECT_THAT(image.from(0, 6), ElementsAre(9, 1, 4, 2, 0xFF, 0));
  EXPECT_THAT(left, ElementsAre("HM_CUT"));
}

TEST_F(Codec, SpellsNames) {
  // At most ten characters and the terminator are written; without padding the byte after it keeps
  // its 1. A character missing from the charmap becomes one '?', as does a broken byte. '@' is the
  // terminator itself, so A@B reads back as A. The backslash in the expected text keeps its two
  // question marks and '<' from forming a trigraph.
  for (const auto& [text, bytes, read] : std::initializer_list<std::tuple<std::string, Ints, std::string>>{
           {"", {0x50, 1}, ""},
           {"ABCDEFGHIJKL", {0x80, 0x81, 0x82, 0x83, 0x84, 0x85, 0x86, 0x87, 0x88, 0x89, 0x50, 1}, "ABCDEFGHIJ"},
           {"é<KR><NULL>♪\xFF", {0xBA, 0xE1, 0, 0xE6, 0xE6, 0x50, 1}, "é<KR><NULL>??"},
           {"<A><<KR>", {0xE6, 0x80, 0xE6, 0xE6, 0xE1, 0x50, 1}, "?A?\?<KR>"},
           {"A@B", {0x80, 0x50, 0x81, 0x50, 1}, "A"}}) {
    HandImage image{std::string(12, '\1')};
    const ImageView field = ImageView(image.bytes)[{0, 11}];
    encodeName(field, text, false, set);
    EXPECT_EQ(image.from(0, bytes.size()), bytes) << text;
    EXPECT_EQ(decodeName(field, set), read);
  }
  // With no terminator in the field, reading stops at its end.
  std::string endless(11, '\1');
  EXPECT_EQ(decodeName(ImageView(endless), set), "???????????");
}

TEST_F(Codec, ClearsWhatTheGameHasResetAndKeepsWhatItDoesNotName) {
  const HandImage image = byHand();
  Save save = GenSave::decode(image.bytes, set).save;
  // An empty table means that nothing is set, so the bits the codec can name are cleared: 0x0C
  // loses trade 4 and keeps the unnamed bit 2, giving 0x04.
  with(save, {{"flags"_n, literal("{EVENT_BIKE_VOUCHER_RECEIVED = true}")}, {"visited"_n, Table::make()}});
  const HandImage cleared = encoded(save);
  EXPECT_THAT(cleared.from(0x29F3, 3), ElementsAre(0xFE, 0, 0x02));
  EXPECT_THAT(cleared.from(0x29E3, 2), ElementsAre(0x04, 0xFC));
  EXPECT_THAT(cleared.from(0x29B7, 2), ElementsAre(0, 0xF8));
  // A missing table means that nothing is known, and the imported bits stay as they were.
  with(save, {{"flags"_n, Value()}, {"visited"_n, Value()}});
  EXPECT_THAT(differences(encoded(save).bytes, image.bytes), IsEmpty());
}

TEST_F(Codec, KnowsTheFollowersByteOnlyInTheThirdEdition) {
  EXPECT_EQ(encoded("bramblitHappiness = 5").at(0x271C), 0);
  // Only this edition writes the byte: 90 when the save has no value, and at most 255.
  set.gameVersion = "corsel";
  EXPECT_EQ(encoded("").at(0x271C), 90);
  EXPECT_EQ(GenSave::decode(encoded("bramblitHappiness = 300").bytes, set).save.get("bramblitHappiness"_n).integer(),
            255);
}

TEST_F(Codec, LeavesBehindWhomACartridgeCannotHold) {
  const auto made = GenSave::encode(Save(literal(R"({money = 1000020, party = {{species = 'WYRM'}, {species = 'DOG'}},
      boxes = {{{species = 'CAT'}, {species = 'WYRM', nickname = 'NOODLE'}, {species = 'DOG'}}},
      daycare = {mon = {species = 'DOG'}}, labFossilMon = 'CAT'})")),
                                    set);
  ASSERT_TRUE(made);
  // In the order party, boxes, daycare, fossil, money. A nickname is preferred to the species
  // name, and the money is what exceeds 999999: 1000020 - 999999 = 21.
  EXPECT_THAT(made->stayedBehind, ElementsAre("WYRM", "NOODLE", "HOUND", "CAT", "¥21"));
  EXPECT_THAT(HandImage{made->image}.from(0x2F2C, 3), ElementsAre(1, 200, 0xFF));
  // The dropped NOODLE leaves no gap: CAT and DOG move together and the count is 2.
  EXPECT_THAT(HandImage{made->image}.from(0x30C0, 4), ElementsAre(2, 7, 200, 0xFF));
  EXPECT_EQ(GenSave::encode(Save(literal("{party = {{species = 'WYRM'}}}")), set).message(),
            "the cartridge knows nobody in the party: WYRM");
}

// After a move, the part of the image that describes the loaded map can no longer be kept and is
// rebuilt from DEN's saved bytes. The expected image starts as a copy of the old one, so any byte
// written beyond those listed fails the test.
TEST_F(Codec, RebuildsTheMapsWindowWhenThePlayerHasMoved) {
  HandImage before = byHand();
  before.put(0x260D, {8, 4});
  Save save = GenSave::decode(before.sealed(), set).save;
  save.player().spot({"DEN", 5, 7});

  HandImage expected = before;
  expected.put(0x2607, {123, 0x1F});
  // The view address, low byte first, then y and x, then their remainders within a block: 7 % 2
  // and 5 % 2.
  expected.put(0x260B, {0x2B, 0xC7, 7, 5, 1, 1});
  expected.put(0x2613, {1, 9, 10, 4, 5, 6, 7, 8, 3, 0x19});
  expected.put(0x261D, run(21, 11));
  // The low bits of the header's last byte, 0x19, are 1001, so only the first and the fourth of
  // the four connections have 11 bytes each; the two between are marked 0xFF.
  for (const size_t unconnected : {0x2628, 0x2633}) expected.put(unconnected, {0xFF, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  expected.put(0x263E, run(32, 11));
  expected.put(0x2659, {50, 2, 51, 52, 53, 54, 55, 56, 57, 58});
  // Signs are split up: their y and x go here and their text numbers into a list of their own.
  expected.put(0x275C, {2, 61, 62, 64, 65});
  expected.put(0x277D, {63, 66});
  expected.put(0x278D, {3});
  // Two bytes for each object, the second without its flag bits: 0x8B gives 0x0B and 0xCC gives
  // 0x0C. The extra bytes follow in pairs, padded with 0.
  expected.put(0x2790, {74, 0x0B, 84, 0x0C, 94, 0x0D});
  expected.put(0x27B0, {75, 0, 85, 86, 0, 0});
  // The height and width, 9 and 10 blocks, in cells.
  expected.put(0x27D0, {18, 20});
  expected.put(0x27D7, run(101, 11));
  expected.put(0x3522, {112});
  // Two tables of 16 sprites with 16 bytes each. Both are cleared, so nothing of the old sprites
  // remains; slot 0 is the player's, and the objects begin at 1.
  expected.put(0x2D2C, Ints(512));
  for (int sprite = 1; sprite < 16; sprite++) expected.put(0x2D2C + 16 * sprite + 2, {0xFF});
  for (int sprite = 1; sprite <= 3; sprite++) {
    expected.put(0x2D2C + 16 * sprite, {60 + 10 * sprite});
    expected.put(0x2E2C + 16 * sprite + 4, run(61 + 10 * sprite, 3));
  }
  EXPECT_THAT(differences(encoded(save).bytes, expected.sealed()), IsEmpty());

  // Without a tileset's header or a song's id, those bytes stay.
  set.tables.tilesets = {};
  expected.put(0x27D7, before.from(0x27D7, 11));
  // Unlike its neighbours this byte does not keep its old value but becomes 0.
  expected.put(0x3522, {0});
  expected.put(0x2607, before.from(0x2607, 2));
  // None of these gives a song id: one lies below 0x4000, one is not a multiple of 3 past it, and
  // 0x300 / 3 = 256 does not fit a byte.
  for (const int address : {0x3FFD, 0x4001, 0x4300}) {
    set.tables.audio.table("songs"_n).table("Drips"_n).set("address"_n, address);
    EXPECT_THAT(differences(encoded(save).bytes, expected.sealed()), IsEmpty()) << address;
  }
}

TEST_F(Codec, RefusesAMapThatNoCartridgeCouldContinueOn) {
  const auto exportedFrom = [&](const char* map) {
    return GenSave::encode(Save(literal(formatText("{player = {map = '%s'}}", map))), set);
  };
  EXPECT_EQ(exportedFrom("ISLE").message(), "unknown map ISLE");
  EXPECT_EQ(exportedFrom("OLD").message(), "map cache has no saved-map bytes (re-import the ROM)");

  const auto withObjects = [&](const std::string& head, int more) {
    // Extends the given start with bytes of 17, which has neither flag bit, so an object made of
    // them is exactly 6 long.
    Table bytes = literal("{" + head + "}");
    while (more--) bytes.append(17);
    set.mapDef("DEN").table("sram"_n).set("objects"_n, bytes);
    return exportedFrom("DEN");
  };
  // The first three end too early: no object count, 5 of 6 bytes, and one of the two extra bytes
  // that 0x40 calls for. The others have bytes to spare but count 33 warps, 17 signs or 17
  // objects.
  for (const auto& [head, more] : {std::pair{"9, 0, 0", 0},
                                   {"9, 0, 0, 1", 5},
                                   {"9, 0, 0, 1, 1, 1, 1, 1, 1, 0x40", 1},
                                   {"9, 33", 900},
                                   {"9, 0, 17", 900},
                                   {"9, 0, 0, 17", 900}})
    EXPECT_EQ(withObjects(head, more).message(), "malformed object data for DEN") << head;
  // A sixteenth object would land on the player's structure of the second table.
  const HandImage crowded{withObjects("9, 0, 0, 16", 16 * 6)->image};
  // Sixteen objects are accepted but only fifteen get a sprite.
  EXPECT_EQ(crowded.at(0x2D2C + 15 * 16), 17);
  EXPECT_THAT(crowded.from(0x2E2C, 16), testing::Each(0));
}

}  // namespace
}  // namespace kirvane::battery
