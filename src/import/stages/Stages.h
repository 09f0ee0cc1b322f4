#pragma once
#include <set>

#include "import/Reading.h"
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

using namespace reading;

inline constexpr int LONGEST_NAME = 32;  // bytes, with the one that ends it
inline constexpr int TILESET_HEADER_BYTES = 12;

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

Bytes nybbles(const RomExtractor& in, const std::string& key, int count);  // the high one of each byte first
// Where a record came from: "ROM:06:42A1".
std::string placeSource(RomPlace at);
// JSON has no numbers for keys: {"3": x} becomes {[3] = x}.
Table withNumberKeys(const Table& record);

}  // namespace kirvane::stages
