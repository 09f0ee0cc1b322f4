#pragma once
#include "base/text/Ascii.h"
#include "import/Reading.h"
#include "import/gen2/RomExtractorGen2.h"

// The stages of a second-generation import, each in a file of its own, and the small things that several of them need.
// Only three give something to a later one.
namespace kirvane::gen2::stages {

using namespace reading;

void extractConstants(const RomExtractorGen2& in);
void extractAudio(const RomExtractorGen2& in, const Table& maps);

// world/
void extractPalettes(const RomExtractorGen2& in);
void extractTilesets(const RomExtractorGen2& in);
void extractRoofs(const RomExtractorGen2& in);
Table extractMaps(const RomExtractorGen2& in);
void extractSprites(const RomExtractorGen2& in);
void extractMarts(const RomExtractorGen2& in);
void extractEncounters(const RomExtractorGen2& in);
void extractLandmarks(const RomExtractorGen2& in);
void extractStubs(const RomExtractorGen2& in);

// scripts/
Table extractStdScripts(const RomExtractorGen2& in);
// Gives each event of the maps the key of its script, and writes them again.
void extractScriptsAndText(const RomExtractorGen2& in, const Table& maps, const Table& stdScripts);
void extractInitialEvents(const RomExtractorGen2& in);
void extractText(const RomExtractorGen2& in);

// battle/
Table extractKirvane(const RomExtractorGen2& in);
void extractMoves(const RomExtractorGen2& in);
void extractItems(const RomExtractorGen2& in);
void extractTrainers(const RomExtractorGen2& in);
void extractVoskdex(const RomExtractorGen2& in);
void extractIcons(const RomExtractorGen2& in);
void extractBattleAnims(const RomExtractorGen2& in);

// menus/
void extractFont(const RomExtractorGen2& in);
void extractMenuGfx(const RomExtractorGen2& in);
void extractMobileGfx(const RomExtractorGen2& in);

// scenes/
void extractIntro(const RomExtractorGen2& in);
void extractTobrinSpeech(const RomExtractorGen2& in, const Table& species);
void extractTitle(const RomExtractorGen2& in);
void extractCredits(const RomExtractorGen2& in);
void extractDiploma(const RomExtractorGen2& in);
void extractTrade(const RomExtractorGen2& in);
namespace BelmireMovie {  // the third edition has these two of its own
void extractIntro(const RomExtractorGen2& in);
void extractTitle(const RomExtractorGen2& in);
}  // namespace BelmireMovie

inline constexpr int MAP_GROUPS = 26;
inline constexpr int SCREEN_COLUMNS = 20, SCREEN_ROWS = 18, SCREEN_CELLS = SCREEN_COLUMNS * SCREEN_ROWS;
inline constexpr auto LETTER_SPECIES = "GLYPHID";

// How most modules open.
inline Table moduleFrom(const std::string& source) {
  return Table::make({{"generation"_n, 2}, {"source"_n, source}});
}
inline void add(Table record, std::initializer_list<std::pair<Name, Value>> fields) {
  for (const auto& [name, value] : fields) record.set(name, value);
}
template <class List>
Table tableOf(const List& values) {
  Table list = Table::make();
  for (const auto& value : values) list.append(value);
  return list;
}
inline Table tableOf(std::initializer_list<std::initializer_list<int>> rows) {
  Table list = Table::make();
  for (const auto& row : rows) list.append(tableOf(row));
  return list;
}
inline Table rowsOf(ByteView bytes, int length) {
  Table rows = Table::make();
  for (int at = 0; at < count(bytes); at += length) rows.append(listOf(bytes.subspan(at, length)));
  return rows;
}
inline Value unlessEmpty(const Table& record) {
  return record.empty() ? Value() : Value(record);
}

inline int signedByte(uint8_t byte) {
  return static_cast<int8_t>(byte);
}
inline RomPlace farPointer(ByteView bytes, int at) {  // the bank first; only texts have it last
  return {bytes[at], word(bytes, at + 1)};
}
inline Value unlessNoFlag(int eventFlag) {
  return eventFlag == 0xFFFF ? Value() : Value(eventFlag);
}
inline std::string keyOf(RomPlace at) {
  return Opcodes::key(at.bank, at.address);
}
inline Table placeRecord(RomPlace at) {
  return Table::make({{"bank"_n, at.bank}, {"address"_n, at.address}});
}
inline RomPlace placeOf(const Table& record) {
  return {record.get("bank"_n).integer(), record.get("address"_n).integer()};
}

// "TILESET_NEVRA" is kept in "nevra.png".
inline std::string fileStem(const std::string& name, std::string_view prefix) {
  const std::string lower = lowerCase(name);
  return lower.starts_with(prefix) ? lower.substr(prefix.size()) : lower;
}
inline std::string iconFile(const std::string& icon) {
  return "icons/gen2/" + fileStem(icon, "icon_") + ".png";
}

}  // namespace kirvane::gen2::stages
