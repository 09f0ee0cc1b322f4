/*
 * Checks the reading of cartridge bytes on small inputs made by hand: places given as bank and
 * address, text, packed decimals and the two kinds of compressed data. The streams are short
 * enough to be worked out on paper, and the expected bytes stand next to them. Damaged input goes
 * through raised, which gives the message of the error, so the wording is checked along with the
 * refusal.
 */
#include "import/Rom.h"

#include <gtest/gtest.h>

#include "support/Raised.h"

namespace kirvane {
namespace {

// The first digit becomes the highest bit of the first byte, so "0001 0001" gives 0x11. Blanks are
// there for the reader, and a last byte that is not full ends in zero bits.
Bytes bits(std::string digits) {
  std::erase(digits, ' ');
  Bytes bytes((digits.size() + 7) / 8);
  for (size_t at = 0; at < digits.size(); at++) bytes[at / 8] |= (digits[at] == '1') << (7 - at % 8);
  return bytes;
}

TEST(Rom, KeepsSingleReadsInsideTheirBankAndLetsRunsGoOn) {
  std::string data(3 * Rom::BANK_SIZE, 'a');
  // The first byte of bank 2, directly behind the last one of bank 1.
  data[2 * Rom::BANK_SIZE] = 'b';
  const Rom rom(data);
  const Charmap charmap(Table::make());
  // 0x1F * 0x4000 + (0x7FFF - 0x4000) = 0x7FFFF.
  EXPECT_EQ(Rom::offset({0x1F, 0x7FFF}), 0x7FFFFu);
  // A run may cross into the next bank, while a word at the same place, below, may not: its second
  // byte would lie at $8000.
  EXPECT_EQ(rom.bytes({1, 0x7FFF}, 2)[1], 'b');
  EXPECT_EQ(raised([&] { rom.byte({0, 0x4000}); }), "ROM0 address out of range: $4000");
  EXPECT_EQ(raised([&] { rom.byte({2, 0x3FFF}); }), "bank 02 address out of range: $3FFF");
  EXPECT_EQ(raised([&] { rom.word({1, 0x7FFF}); }), "bank 01 address out of range: $8000");
  EXPECT_EQ(raised([&] { rom.readString({1, 0x7FF0}, charmap); }), "bank 01 address out of range: $8000");
  // The data holds no terminator. With a limit of 32 the search stops there, well before the end
  // of the bank that stops the string above.
  EXPECT_EQ(raised([&] { rom.readString({1, 0x4000}, charmap, 32); }), "unterminated string at 01:4000");
  EXPECT_EQ(raised([&] { rom.byte({3, 0x4000}); }), "ROM read past end at 03:4000");
  EXPECT_EQ(raised([&] { rom.bytes({2, 0x7FFF}, 2); }), "ROM read past end at 02:7FFF + 2");
}

TEST(Rom, DecodesTextAndPackedDecimals) {
  const Charmap charmap(Table::make({{"128"_n, "A"}}));
  // 0x50 ends the string and counts in the length, hence 3; the last byte is not read. Keys of the
  // charmap are decimal, so 128 is 0x80.
  const Rom::String read = Rom("\x80\x4E\x50\x80").readString({}, charmap);
  EXPECT_EQ(read.text, "A{BYTE:4E}");
  EXPECT_EQ(read.length, 3);
  EXPECT_EQ(Rom::decodeText(Bytes{0x80, 0x50, 0x80}, charmap), "A");
  EXPECT_EQ(Rom::bcd(Bytes{0x01, 0x02, 0x50}), 10250);
}

TEST(Rom, CombinesThePlanesOfAPictureByItsMode) {
  // One tile. In the top row the first plane changes colour at pixel 0, the second one at pixel 1.
  const std::string first = " 1 10 00 11110 00000 ", second = " 1 01 00 11110 00000 ";
  struct Case {
    std::string order, mode;
    uint8_t low, high;
  };
  // In mode 0 both planes are decoded by colour changes, to 0xFF and 0x7F. Mode 10 combines the
  // second plane undecoded: 0x40 ^ 0xFF = 0xBF. Mode 11 decodes it first: 0x7F ^ 0xFF = 0x80. The
  // order digit says which byte the first plane goes to.
  for (const Case& c : {Case{"0", "0", 0xFF, 0x7F}, Case{"1", "0", 0x7F, 0xFF}, Case{"0", "10", 0xFF, 0xBF},
                        Case{"0", "11", 0xFF, 0x80}, Case{"1", "11", 0x80, 0xFF}}) {
    SCOPED_TRACE(c.order + " " + c.mode);
    Bytes expected{c.low, c.high};
    expected.resize(16);
    EXPECT_EQ(Rom::decompressPic(bits("0001 0001" + c.order + first + c.mode + second)).tiles, expected);
  }
}

// The first plane is 56 + 1 + 71 = 128 groups, which is 8 columns of 16; the second is one run of
// 126 + 1 + 1 = 128.
TEST(Rom, FillsAPictureColumnByColumnAndGivesItsTilesRowByRow) {
  // Two tiles a side, 16 groups a column. After 56 empty groups comes the fourth column's ninth row.
  const Rom::Picture picture =
      Rom::decompressPic(bits("0010 0010 0  0 11110 11001  01 00 111110 001000  0  0 1111110 0000001"));
  Bytes expected(64);
  // The group 01 changes colour at the last pixel of the lower left tile's top row.
  expected[2 * 16] = 0x01;
  expected[3 * 16] = 0xFF;  // the colour holds into the tile on the right
  EXPECT_EQ(picture.side, 2);
  EXPECT_EQ(picture.tiles, expected);
}

TEST(Rom, RefusesDamagedPictures) {
  for (const auto& [stream, message] : std::vector<std::pair<Bytes, std::string>>{
           {{0x56}, "compressed picture is not a non-empty square (5x6)"},
           {{0x00}, "compressed picture is not a non-empty square (0x0)"},
           {{0x55, 0x7F}, "compressed picture ended unexpectedly"},
           {bits("0001 0001 0 0 1111111111111111"), "invalid compressed picture zero run"}})
    EXPECT_EQ(raised([&] { Rom::decompressPic(stream); }), message);
}

TEST(Rom, RunsEveryCommandOfLz3) {
  // The upper three bits are the command and the lower five the length less one: 0x22 repeats a
  // byte three times. A copy offset with its top bit set counts back from the end, so 0x80 is the
  // last byte, and a copy may read what it has just written. An upper 111 marks a long form with
  // ten bits of length: 0xE7 0xFF means 1024.
  for (const auto& [stream, output] :
       std::vector<std::pair<Bytes, Bytes>>{{{0xFF, 0x00}, {}},
                                            {{0x22, 7, 0x42, 1, 2, 0x61, 0xFF}, {7, 7, 7, 1, 2, 1, 0, 0}},
                                            {{0x00, 9, 0x83, 0x80, 0xFF}, {9, 9, 9, 9, 9}},
                                            {{0x01, 0x01, 0x30, 0xA1, 0, 0, 0xFF}, {0x01, 0x30, 0x80, 0x0C}},
                                            {{0x02, 1, 2, 3, 0xC2, 0x80, 0xFF}, {1, 2, 3, 3, 2, 1}},
                                            {{0x01, 1, 2, 0xFC, 0x01, 0x81, 0xFF}, {1, 2, 1, 2}},
                                            {{0xE7, 0xFF, 5, 0xFF}, Bytes(1024, 5)}})
    EXPECT_EQ(Rom::decompressLz3(stream), output);
  // The last two copy from offset 1 of a one-byte output, and backwards past its start.
  for (const auto& [stream, message] : std::vector<std::pair<Bytes, std::string>>{
           {{}, "lz3 stream ended without a terminator"},
           {{0x02, 0x41}, "lz3 stream ended unexpectedly"},
           {{0x00, 1, 0x80, 0, 1, 0xFF}, "lz3 stream copies from outside its output"},
           {{0x00, 1, 0xC1, 0x80, 0xFF}, "lz3 stream copies from outside its output"}})
    EXPECT_EQ(raised([&] { Rom::decompressLz3(stream); }), message);
}

}  // namespace
}  // namespace kirvane
