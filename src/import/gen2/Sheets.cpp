/*
 * Turns cartridge tiles into saved pictures. A sheet's flags and size steer its bytes through
 * copying or unpacking, fitting to whole rows, reordering, decoding and the treatment of shade 0,
 * and the caller gets the saved path back. Tiles already in hand, for instance after overlayTiles
 * has patched them, can join at writeSheet. Apart from sheets, TileSet decodes single tiles once
 * and stamps them onto a target as often as needed.
 */
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

int bytesPerTile(const Sheet& sheet) {
  return sheet.form & ONE_BIT ? TILE_BYTES / 2 : TILE_BYTES;
}

}  // namespace

Bytes readTiles(const RomExtractorGen2& in, RomPlace at, const Sheet& sheet) {
  if (sheet.form & PACKED) return in.decompress(at);
  // The length comes from the sheet, so Sheet::ALL, which is -1, does not suit unpacked tiles.
  return in.atMost(at, sheet.tiles * bytesPerTile(sheet));
}

PixelData drawSheet(Bytes tiles, const Sheet& sheet) {
  require(sheet.wide > 0, sheet.file + ": the picture has no size");  // a species' is a byte of the cartridge
  const int each = bytesPerTile(sheet);
  const int wanted = sheet.tiles == Sheet::ALL ? std::max(1, count(tiles) / each) : sheet.tiles;
  const int rows = (wanted + sheet.wide - 1) / sheet.wide, size = rows * sheet.wide * each;
  // One flag is consulted, the one for the way the length is off; if it is set, the length stays
  // wrong for the decoder. Ten tiles at 4 wide need 3 rows, so two tiles are added.
  if (!(sheet.form & (count(tiles) > size ? NOT_CUT : NOT_FILLED))) tiles.resize(size);
  if (sheet.form & BY_COLUMNS) tiles = ImageWriter::columnsToRows(tiles, sheet.wide, rows, each);

  const auto decode = sheet.form & ONE_BIT ? ImageWriter::decode1bpp : ImageWriter::decode2bpp;
  PixelData image =
      decode(tiles, 8 * sheet.wide, 8 * rows, sheet.form & SEE_THROUGH ? Backdrop::transparent : Backdrop::opaque);
  if (sheet.form & MATTE) return ImageWriter::matteColor0(std::move(image));
  if (sheet.form & INK) return ImageWriter::inked(std::move(image));
  return image;
}

std::string writeSheet(const RomExtractorGen2& in, Bytes tiles, const Sheet& sheet) {
  return in.save(drawSheet(std::move(tiles), sheet), sheet.file);
}

std::string copySheet(const RomExtractorGen2& in, RomPlace at, const Sheet& sheet) {
  return writeSheet(in, readTiles(in, at, sheet), sheet);
}

std::string copySheet(const RomExtractorGen2& in, const std::string& label, const Sheet& sheet) {
  return copySheet(in, in.symbol(label), sheet);
}

void copyArt(const RomExtractorGen2& in, Table record, std::initializer_list<Art> rows) {
  for (const Art& art : rows) {
    if (art.need != Art::required && !in.hasSymbol(art.label)) continue;
    const auto copy = [&]() -> Value { return copySheet(in, art.label, art.sheet); };
    // Only expendable art goes through ifReadable; an error in the other kinds leaves this
    // function.
    record.set(art.field, art.need == Art::expendable ? in.ifReadable(art.label, copy) : copy());
  }
}

void overlayTiles(Bytes& target, int at, ByteView source, int tiles, int from) {
  target.resize(std::max(count(target), (at + tiles) * TILE_BYTES));
  for (int i = 0; i < tiles * TILE_BYTES; i++) {
    const int read = from * TILE_BYTES + i;
    // Past the source's end zeros are written, so older tiles there are blanked.
    target[at * TILE_BYTES + i] = read < count(source) ? source[read] : 0;
  }
}

TileSet::TileSet(ByteView bytes, Backdrop backdrop) {
  constexpr int MOST = 256;  // a tile's number is a byte
  // A last piece shorter than a tile is dropped.
  for (; count(bytes) >= TILE_BYTES && count(tiles_) < MOST; bytes = bytes.subspan(TILE_BYTES))
    tiles_.push_back(ImageWriter::decode2bpp(bytes.first(TILE_BYTES), 8, 8, backdrop));
}

void TileSet::draw(PixelData& target, int tile, int x, int y, Mirror mirror) const {
  if (has(tile)) ImageWriter::stamp(target, tiles_[tile], x, y, mirror);
}

void TileSet::drawTall(PixelData& target, int tile, int x, int y, Mirror mirror) const {
  draw(target, tile, x, y, mirror);
  draw(target, tile + 1, x, y + 8, mirror);
}

}  // namespace kirvane::gen2::stages
