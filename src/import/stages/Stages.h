#pragma once
#include <set>

#include "base/Format.h"
#include "import/CacheLayout.h"
#include "import/RomExtractor.h"

// The stages of a first-generation import, each in the file of its name, and the small things that several of them
// need.
namespace kirvane::stages {

void extractTilesets(const RomExtractor& in);
void extractMaps(const RomExtractor& in);
void extractFont(const RomExtractor& in);
void extractSprites(const RomExtractor& in);
void extractMoves(const RomExtractor& in);
void extractBattleAnimations(const RomExtractor& in);
void extractItems(const RomExtractor& in);
void extractTypeChart(const RomExtractor& in);
void extractPalettes(const RomExtractor& in);
void extractIcons(const RomExtractor& in);
void extractKirvane(const RomExtractor& in);
void extractTrainers(const RomExtractor& in);
void extractEncounters(const RomExtractor& in);
void extractText(const RomExtractor& in);
void extractField(const RomExtractor& in);
void extractAudio(const RomExtractor& in);

using Backdrop = ImageWriter::Backdrop;
using Mirror = ImageWriter::Mirror;

inline constexpr int LONGEST_NAME = 32;  // bytes, with the one that ends it
inline constexpr int TILESET_HEADER_BYTES = 12;
inline constexpr uint8_t END_OF_LIST = 0xFF;

// Counts the steps of a stage up to their total.
class Steps {
 public:
  Steps(const RomExtractor& in, int total) : in_(in), total_(total) {}
  void step() { in_.tick(done_ = std::min(done_ + 1, total_), total_); }
  void finish() { in_.tick(total_, total_); }

 private:
  const RomExtractor& in_;
  int done_ = 0, total_;
};

// Tiles that become a picture as they are.
struct Sheet {
  const char* key;
  int width, height;
  const char* name;
  Backdrop backdrop;
  int bits = 2;  // a pixel
};
void writeSheets(const RomExtractor& in, Steps& steps, std::initializer_list<Sheet> sheets);  // a step each
void writeSheetsPresent(const RomExtractor& in, std::initializer_list<Sheet> sheets);  // those that the edition has

void require(bool holds, const std::string& otherwise);  // raises Error
template <class List>
int count(const List& list) {
  return static_cast<int>(list.size());
}
inline int word(ByteView bytes, int at) {
  return bytes[at] + 256 * bytes[at + 1];
}
inline bool bit(ByteView bytes, int number) {  // the lowest of each byte first
  return bytes[number / 8] >> number % 8 & 1;
}
inline int rescaled(int value, int from, int to) {  // a half rounds up
  return (2 * value * to + from) / (2 * from);
}
Bytes nybbles(const RomExtractor& in, const std::string& key, int count);  // the high one of each byte first
Table listOf(ByteView bytes);
inline Value trueOrAbsent(bool set) {
  return set ? Value(true) : Value();
}
// Where a record came from: "ROM:Moves[3]" and "ROM:06:42A1".
std::string rowSource(const std::string& key, int row);
std::string placeSource(RomPlace at);
// JSON has no numbers for keys: {"3": x} becomes {[3] = x}.
Table withNumberKeys(const Table& record);
// False for the numbers in the order of species that were never given to anything.
bool isInUse(const std::string& species);

}  // namespace kirvane::stages
