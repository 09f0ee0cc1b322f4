/*
 * Exports the sprite sheets as pictures, with a table that gives the source, image, frame count
 * and walker flag of each sprite. extractSprites goes through the manifest's entries and the ROM's
 * four-byte rows in step, and sheetHeight settles each height before any tiles are decoded. The
 * bike and the optional surfing sprite have no row there and are read by their own labels.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr int FRAME_HEIGHT = 16;

// Six frames of 16 pixels make a walker: a height of 96 passes, one of 48 has three frames and
// does not.
bool walks(int height) {
  return height / FRAME_HEIGHT >= 6;
}

std::string imageName(const manifest::SpriteSheet& entry) {
  return "sprites/" + entry.imageBase() + ".png";
}

void add(Table& sprites, const std::string& id, const std::string& source, const std::string& image, int height) {
  sprites.set(Value(id), Table::make({{"id"_n, id},
                                      {"source"_n, source},
                                      {"image"_n, assetPath(image)},
                                      {"frames"_n, height / FRAME_HEIGHT},
                                      {"walker"_n, walks(height)}}));
}

// The cartridge tells how long the standing frames are; a walker has as much again. Where that differs from the
// manifest's size, the cartridge wins.
int sheetHeight(const manifest::SpriteSheet& entry, int standingBytes) {
  // Four pixels fit in a byte, so a walker's sheet of 16 by 96 takes 384 bytes, of which the row
  // gives the standing half, 192.
  const auto storedBytes = [&](int height) { return walks(height) ? 2 * standingBytes : standingBytes; };
  const int width = entry.imageWidth(), stored = storedBytes(entry.imageHeight());
  if (stored == width * entry.imageHeight() / 4) return entry.imageHeight();
  require(width > 0 && stored * 4 % width == 0, entry.id() + ": ROM sprite length not tile-aligned");
  // With a manifest size of 16 by 48 and 64 bytes in the row, the height becomes 64 * 4 / 16 = 16.
  const int height = stored * 4 / width;
  // The new height may change the answer of walks, and with it the doubling. A manifest size of 16
  // by 96 with 64 bytes in the row gives 128 bytes and a height of 32, which is no walker and
  // would store only 64, so it is refused.
  require(storedBytes(height) == stored, entry.id() + ": sprite length mismatch");
  return height;
}

void writeOwnTable(const RomExtractor& in, const manifest::SpriteSheet& entry) {
  in.raw2bpp(entry.label(), entry.imageWidth(), entry.imageHeight(), imageName(entry), Backdrop::transparent);
}

}  // namespace

void extractSprites(const RomExtractor& in) {
  const auto order = in.manifest().constants().spriteOrder();
  const manifest::Sprites sheets = in.manifest().sprites();
  const auto entries = sheets.order();
  require(entries.size() == order.size(), "sprite metadata count does not match constants");
  RomCursor rows{in.rom(), in.symbol(tables::SPRITE_SHEETS)};

  Steps steps(in, count(order) + 1);
  std::set<std::string> written;
  Table sprites = Table::make();
  for (int at = 0; at < count(order); at++) {
    const manifest::SpriteSheet& entry = entries[at];
    require(entry.id() == order[at], "sprite metadata is out of order");
    // Read for each sprite, even when its picture is already written, because this moves the
    // cursor to the next row. A row holds the address word, the standing length and the bank.
    const ByteView row = rows.bytes(4);
    const int width = entry.imageWidth(), height = sheetHeight(entry, row[2]);
    if (written.insert(entry.imageBase()).second) {
      const ByteView tiles = in.rom().bytes({row[3], word(row, 0)}, width * height / 4);
      in.save(ImageWriter::decode2bpp(tiles, width, height, Backdrop::transparent), imageName(entry));
    }
    add(sprites, order[at], rowSource(tables::SPRITE_SHEETS, at), imageName(entry), height);
    steps.step();
  }

  writeOwnTable(in, sheets.bike());
  add(sprites, "SPRITE_OXA_BIKE", "ROM:OxaBikeSprite", "sprites/oxa_bike.png", sheets.bike().imageHeight());
  // Needs both an entry in the manifest and a symbol in the ROM; the label is asked for only when
  // the entry exists.
  if (const auto surfer = sheets.surfBramblit(); surfer && in.hasSymbol(surfer->label())) {
    writeOwnTable(in, *surfer);
    add(sprites, "SPRITE_SURFING_BRAMBLIT", "ROM:" + surfer->label(), imageName(*surfer), surfer->imageHeight());
  }
  in.write("sprites", sprites);
  steps.finish();
}

}  // namespace kirvane::stages
