#pragma once
#include "import/gen2/Stages.h"

// The one way from a cartridge's tiles to a picture in the cache, so that most art is a row of a table.
namespace kirvane::gen2::stages {

inline constexpr int TILE_BYTES = ImageWriter::TILE_BYTES;
inline constexpr int SHEET_TILES = 16;  // in a row, where a screen finds a tile by its number

// Without any of these, tiles have two bits a pixel, lie as they are shown, row by row, and shade 0 is white.
enum SheetForm : unsigned {
  PACKED = 1 << 0,
  ONE_BIT = 1 << 1,
  BY_COLUMNS = 1 << 2,
  SEE_THROUGH = 1 << 3,  // shade 0 is transparent, as for the handheld's objects
  MATTE = 1 << 4,        // only the white around the picture is
  INK = 1 << 5,          // the two dark shades are black and the rest is transparent, so that drawing can tint it
  NOT_CUT = 1 << 6,      // too many tiles are a fault of the cartridge
  NOT_FILLED = 1 << 7,   // too few are
  PICTURE = PACKED | BY_COLUMNS | MATTE,  // of a monster or a person
};

struct Sheet {
  static constexpr int ALL = -1;  // tiles: as many as there are
  std::string file;
  int wide = 1, tiles = 1;  // the picture has whole rows: what is missing is shade 0, and what is over is cut off
  unsigned form = 0;
};
inline Sheet squareSheet(std::string file, int side, unsigned form) {
  return {std::move(file), side, side * side, form};
}

Bytes readTiles(const RomExtractorGen2& in, RomPlace at, const Sheet& sheet);
PixelData drawSheet(Bytes tiles, const Sheet& sheet);
// These give the path, as records hold it.
std::string writeSheet(const RomExtractorGen2& in, Bytes tiles, const Sheet& sheet);
std::string copySheet(const RomExtractorGen2& in, RomPlace at, const Sheet& sheet);
std::string copySheet(const RomExtractorGen2& in, const std::string& label, const Sheet& sheet);

struct Art {
  enum Need { required, optional, expendable };  // the last may be damaged as well as missing
  Name field;
  std::string label;
  Sheet sheet;
  Need need = required;
};
// Writes each sheet and notes its path in the record.
void copyArt(const RomExtractorGen2& in, Table record, std::initializer_list<Art> rows);

// Puts `tiles` of a source over a sheet's from tile `at` on. Either is taken to go on with empty tiles.
void overlayTiles(Bytes& target, int at, ByteView source, int tiles, int from = 0);

// For pictures that are put together as the handheld does it.
class TileSet {
 public:
  TileSet(ByteView bytes, Backdrop backdrop);
  // One that the set does not have draws nothing.
  void draw(PixelData& target, int tile, int x, int y, Mirror mirror = Mirror::no) const;
  // An object of 8 x 16: the tile, and the next one below it.
  void drawTall(PixelData& target, int tile, int x, int y, Mirror mirror = Mirror::no) const;
  bool has(int tile) const { return tile >= 0 && tile < count(tiles_); }

 private:
  std::vector<PixelData> tiles_;
};

}  // namespace kirvane::gen2::stages
