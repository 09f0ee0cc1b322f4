/*
 * Runs the extraction of a first-generation cartridge as a fixed table of stages and gives the
 * stages their shared helpers. The picture helpers find a place by its key or take it directly,
 * read the bytes through Rom, decode them with ImageWriter and, where a name is given, save the
 * result. Nothing here catches an Error, so a read that fails leaves runStages and the remaining
 * stages do not run.
 */
#include "import/RomExtractor.h"

#include "import/stages/Stages.h"

namespace kirvane {

namespace {

void extractConstants(const RomExtractor& in) {
  in.write("constants", in.manifest().constants().fields());
  in.tick(1, 1);
}

struct Stage {
  const char* caption;
  void (*extract)(const RomExtractor&);
};
// Run from top to bottom. The length is fixed by STAGE_COUNT, which the constructor also hands to
// Extractor: an entry too many does not compile, but one too few leaves a null function that
// runStages would call. Change both together.
constexpr Stage STAGES[RomExtractor::STAGE_COUNT] = {
    {"Game constants", extractConstants},
    {"World tiles", stages::extractTilesets},
    {"Maps", stages::extractMaps},
    {"Fonts", stages::extractFont},
    {"Overworld sprites", stages::extractSprites},
    {"Moves", stages::extractMoves},
    {"Battle animations", stages::extractBattleAnimations},
    {"Items", stages::extractItems},
    {"Types", stages::extractTypeChart},
    {"Color palettes", stages::extractPalettes},
    {"Party icons", stages::extractIcons},
    {"Kirvane", stages::extractKirvane},
    {"Trainers", stages::extractTrainers},
    {"Wild Kirvane", stages::extractEncounters},
    {"Dialogue", stages::extractText},
    {"Interface artwork", stages::extractField},
    {"Sound programs", stages::extractAudio},
};

std::string idOf(const Table& order, int number, const char* unknown) {
  // The number itself is the key, without any shift. An unlisted 10 with "ITEM" becomes ITEM_0A.
  return order.get(number).text(formatText("%s_%02X", unknown, number));
}

}  // namespace

RomExtractor::RomExtractor(Extraction extraction)
    : Extractor(extraction, STAGE_COUNT), manifest_(extraction.manifest) {}

void RomExtractor::runStages() {
  for (const Stage& stage : STAGES) {
    beginStage(stage.caption);
    stage.extract(*this);
  }
}

Bytes RomExtractor::readTerminated(RomPlace at, uint8_t terminator, int limit) const {
  Bytes list;
  // The limit includes the terminator: with 256, at most 255 values can precede it.
  for (int i = 0; i < limit; i++) {
    const uint8_t byte = rom().byte(at + i);
    if (byte == terminator) return list;
    list.push_back(byte);
  }
  throw Error(formatText("unterminated byte list at %02X:%04X", at.bank, at.address));
}

std::vector<std::string> RomExtractor::readNames(const std::string& key, size_t count) const {
  RomCursor cursor{rom(), symbol(key)};
  std::vector<std::string> names(count);
  // Each name starts right behind the stop byte of the one before, so a single name cannot be
  // reached without reading those ahead of it.
  for (std::string& name : names) name = cursor.string(charmap(), stages::LONGEST_NAME);
  return names;
}

PixelData RomExtractor::sheet(const std::string& key, int width, int height, Backdrop backdrop) const {
  // Two bits a pixel make four pixels a byte: a sheet of 128 by 48 takes 1536 bytes.
  return ImageWriter::decode2bpp(table(key, width * height / 4), width, height, backdrop);
}

PixelData RomExtractor::shortSheet(RomPlace at, int stored, int width, int height, Backdrop backdrop) const {
  const ByteView read = rom().bytes(at, stored);
  Bytes padded(read.begin(), read.end());
  // A picture of 16 by 16 needs 64 bytes; with 40 stored, 24 zero bytes are added. The max keeps
  // surplus stored bytes from being cut off.
  padded.resize(std::max(stored, width * height / 4));
  return ImageWriter::decode2bpp(padded, width, height, backdrop);
}

std::vector<PixelData> RomExtractor::tiles(const std::string& key, int count, Backdrop backdrop) const {
  std::vector<PixelData> result;
  // The length is a whole number of tiles, so the rest ends exactly at empty and first() does not
  // reach past it. A count of 0 gives no tiles.
  for (ByteView rest = table(key, count * ImageWriter::TILE_BYTES); !rest.empty();
       rest = rest.subspan(ImageWriter::TILE_BYTES))
    result.push_back(ImageWriter::decode2bpp(rest.first(ImageWriter::TILE_BYTES), 8, 8, backdrop));
  return result;
}

std::string RomExtractor::raw2bpp(const std::string& key, int width, int height, const std::string& name,
                                  Backdrop backdrop) const {
  return save(sheet(key, width, height, backdrop), name);
}

std::string RomExtractor::raw1bpp(const std::string& key, int width, int height, const std::string& name,
                                  Backdrop backdrop) const {
  // One bit a pixel, so a tile of 8 by 8 takes 8 bytes.
  return save(ImageWriter::decode1bpp(table(key, width * height / 8), width, height, backdrop), name);
}

int RomExtractor::writeCompressedPic(const std::string& key, const std::string& name) const {
  // Passes on everything up to the end of the bank, and the decoder stops by itself. From $6000
  // that is 0x8000 - 0x6000 = 0x2000 bytes.
  const RomPlace at = symbol(key);
  // Its length is stored nowhere.
  const Rom::Picture picture = Rom::decompressPic(rom().bytes(at, 2 * Rom::BANK_SIZE - at.address));
  // The side counts tiles of 8 pixels, so a side of 7 gives a picture of 56 by 56.
  save(ImageWriter::matteColor0(ImageWriter::decode2bpp(picture.tiles, 8 * picture.side, 8 * picture.side)), name);
  return picture.side;
}

std::string RomExtractor::species(int number) const {
  return idOf(manifest_.constants().fields().table("speciesOrder"_n), number, "SPECIES");
}

std::string RomExtractor::item(int number) const {
  return idOf(manifest_.fields().table("items"_n), number, "ITEM");
}

Value RomExtractor::move(int number) const {
  // Answered before the lookup, or an empty slot would show up as a move called MOVE_00.
  if (number == 0) return {};
  return idOf(manifest_.constants().fields().table("moveOrder"_n), number, "MOVE");
}

std::string RomExtractor::type(int number) const {
  // This table runs from name to number, so it is searched backwards. If two names share a number,
  // the first entry wins.
  for (const auto& [name, value] : manifest_.constants().types().entries())
    if (value.integer(-1) == number) return name.text();
  return formatText("TYPE_%02X", number);
}

}  // namespace kirvane
