/*
 * Holds the small helpers that several stages share: writing tile sheets, unpacking four-bit
 * values, formatting ROM places and turning text keys into numbers. Both sheet writers go through
 * writeSheet, which chooses the decoder by bits per pixel.
 */
#include "import/stages/Stages.h"

#include <charconv>

namespace kirvane::stages {

namespace {

void writeSheet(const RomExtractor& in, const Sheet& sheet) {
  if (sheet.bits == 1)
    in.raw1bpp(sheet.key, sheet.width, sheet.height, sheet.name, sheet.backdrop);
  else
    in.raw2bpp(sheet.key, sheet.width, sheet.height, sheet.name, sheet.backdrop);
}

}  // namespace

void writeSheets(const RomExtractor& in, Steps& steps, std::initializer_list<Sheet> sheets) {
  for (const Sheet& sheet : sheets) {
    writeSheet(in, sheet);
    steps.step();
  }
}

void writeSheetsPresent(const RomExtractor& in, std::initializer_list<Sheet> sheets) {
  // Counts no steps, so a stage's total does not depend on which sheets turn up.
  for (const Sheet& sheet : sheets)
    if (in.hasSymbol(sheet.key)) writeSheet(in, sheet);
}

Bytes nybbles(const RomExtractor& in, const std::string& key, int count) {
  // Rounds up: five values need three bytes, and the low half of the last one is ignored.
  const ByteView packed = in.table(key, (count + 1) / 2);
  Bytes values(count);
  for (int at = 0; at < count; at++) values[at] = at % 2 == 0 ? packed[at / 2] >> 4 : packed[at / 2] & 15;
  return values;
}

std::string placeSource(RomPlace at) {
  return formatText("ROM:%02X:%04X", at.bank, at.address);
}

Table withNumberKeys(const Table& record) {
  Table result = Table::make();
  for (const auto& [key, value] : record.entries()) {
    const std::string digits = key.shown();
    int number = 0;
    const auto [end, failure] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // Parsing stops at the first character that is no digit, so "12a" would pass as 12 without the
    // look at the terminator. An empty key already fails in from_chars.
    require(failure == std::errc() && *end == '\0', "ROM import metadata has a key that is no number: " + digits);
    result.set(number, value);
  }
  return result;
}

}  // namespace kirvane::stages
