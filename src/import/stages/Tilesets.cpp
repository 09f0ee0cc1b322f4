/*
 * Turns the tileset headers into records and writes the tile pictures they refer to.
 * extractTilesets pairs the manifest's entries with the ROM's headers by number; the header leads
 * to the blocks, graphics and walkable tiles, while door and warp tiles come from tables of their
 * own. The manifest supplies what a header does not hold, such as the block count and the
 * picture's size. Flower and spinner tiles are written at the end, apart from any header.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr int BLOCK_TILES = 16;
constexpr uint8_t NO_TILE = 0xFF;

// A view of one twelve-byte row: the bank, three address words for blocks, graphics and walkable
// tiles, three counter tiles, the grass tile and the animation. Blocks and graphics share the bank
// in byte 0, which writeSheet relies on.
struct Header {
  ByteView bytes;
  RomPlace blocks() const { return {bytes[0], word(bytes, 1)}; }
  RomPlace graphics() const { return {bytes[0], word(bytes, 3)}; }
  // The editions keep these lists in bank 0 or in bank 1; only the pointer tells.
  RomPlace walkable() const { return {word(bytes, 5) < Rom::BANK_SIZE ? 0 : 1, word(bytes, 5)}; }
  ByteView counters() const { return bytes.subspan(7, 3); }
  uint8_t grass() const { return bytes[10]; }
  int animation() const { return bytes[11]; }
};

Bytes sorted(Bytes tiles) {
  std::ranges::sort(tiles);
  return tiles;
}

std::map<int, Bytes> doorTiles(const RomExtractor& in) {
  std::map<int, Bytes> doors;
  RomCursor rows{in.rom(), in.symbol(tables::DOOR_TILES)};
  // Each row is a tileset number and an address word without a bank; the lists lie in the bank of
  // the table itself. They end with zero, unlike the other tile lists here, which end with
  // END_OF_LIST.
  for (int tileset; (tileset = rows.byte()) != END_OF_LIST;)
    doors[tileset] = sorted(in.readTerminated({rows.at.bank, rows.word()}, 0));
  return doors;
}

Bytes warpTiles(const RomExtractor& in, int tileset) {
  const RomPlace list = in.rom().pointer(in.symbol(tables::WARP_TILE_POINTERS), tileset);
  Bytes tiles = sorted(in.readTerminated(list, END_OF_LIST));
  // unique drops only neighbours that are equal, so the list has to be sorted first: 5, 3, 5
  // becomes 3, 5, 5 and then 3, 5.
  tiles.erase(std::unique(tiles.begin(), tiles.end()), tiles.end());
  return tiles;
}

Bytes counterTiles(const Header& header) {
  Bytes tiles(header.counters().begin(), header.counters().end());
  // The header always has three places for counters and fills the spare ones with NO_TILE: 0x18,
  // 0xFF, 0xFF leaves just 0x18.
  std::erase(tiles, NO_TILE);
  return tiles;
}

Table blocks(const RomExtractor& in, const Header& header, int blockCount) {
  const ByteView tiles = in.rom().bytes(header.blocks(), blockCount * BLOCK_TILES);
  Table list = Table::make();
  for (int block = 0; block < blockCount; block++) list.append(listOf(tiles.subspan(block * BLOCK_TILES, BLOCK_TILES)));
  return list;
}

// Graphics have no stored length: they end where the blocks begin.
void writeSheet(const RomExtractor& in, const manifest::Tileset& entry, const Header& header, const std::string& name) {
  // The difference is a length in bytes only because both places are in the same bank. Graphics at
  // 0x4000 with blocks at 0x45E0 give 1504 bytes, or 94 tiles, which fits a picture of 128 by 48
  // with its limit of 1536.
  const int stored = header.blocks().address - header.graphics().address;
  require(
      stored >= 0 && stored <= entry.imageWidth() * entry.imageHeight() / 4 && stored % ImageWriter::TILE_BYTES == 0,
      entry.id() + ": invalid stored tileset graphics length");
  in.save(in.shortSheet(header.graphics(), stored, entry.imageWidth(), entry.imageHeight()), name);
}

}  // namespace

void extractTilesets(const RomExtractor& in) {
  const auto order = in.manifest().constants().tilesetOrder();
  const auto entries = in.manifest().tilesets();
  const auto animations = in.manifest().tileAnimations();
  require(entries.size() == order.size(), "tileset metadata count does not match constants");
  const RomPlace headers = in.symbol(tables::TILESET_HEADERS);
  // Not const, because doors[number] below adds an empty list for a tileset that has no doors.
  std::map<int, Bytes> doors = doorTiles(in);

  // The four extra steps are three flower tiles and the spinners; finish reports the last one.
  Steps steps(in, count(order) + 4);
  std::set<std::string> written;
  Table tilesets = Table::make();
  for (int number = 0; number < count(order); number++) {
    const std::string& id = order[number];
    const manifest::Tileset& entry = entries[number];
    require(entry.id() == id, "tileset metadata is out of order");
    const Header header{in.rom().bytes(headers + number * TILESET_HEADER_BYTES, TILESET_HEADER_BYTES)};
    // Must come before the record is made, where this number indexes the animations.
    require(header.animation() < count(animations), id + ": unknown tile animation");
    const std::string image = "tilesets/" + entry.imageBase() + ".png";
    tilesets.set(Value(id), Table::make({
                                {"id"_n, id},
                                {"source"_n, rowSource(tables::TILESET_HEADERS, number)},
                                {"header"_n, listOf(header.bytes)},
                                {"image"_n, assetPath(image)},
                                {"imageWidth"_n, entry.imageWidth()},
                                {"imageHeight"_n, entry.imageHeight()},
                                {"tilesPerRow"_n, entry.imageWidth() / 8},
                                {"blocks"_n, blocks(in, header, entry.blockCount())},
                                {"walkable"_n, listOf(sorted(in.readTerminated(header.walkable(), END_OF_LIST)))},
                                {"counterTiles"_n, listOf(counterTiles(header))},
                                {"grassTile"_n, header.grass() == NO_TILE ? Value() : Value(header.grass())},
                                {"doorTiles"_n, listOf(doors[number])},
                                {"warpTiles"_n, listOf(warpTiles(in, number))},
                                {"animation"_n, animations[header.animation()]},
                            }));
    // Tilesets may share a picture: the first one writes it, and the length of the graphics is
    // checked for that one only.
    if (written.insert(image).second) writeSheet(in, entry, header, image);
    steps.step();
  }

  int frame = 1;
  for (const char* key : {tables::FLOWER_TILE_1, tables::FLOWER_TILE_2, tables::FLOWER_TILE_3}) {
    in.raw2bpp(key, 8, 8, formatText("tilesets/flower%d.png", frame++));
    steps.step();
  }
  in.raw2bpp(tables::SPINNER_TILES, 32, 8, "tilesets/spinners.png");
  in.write("tilesets", tilesets);
  steps.finish();
}

}  // namespace kirvane::stages
