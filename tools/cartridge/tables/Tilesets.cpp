// The tilesets: their sheets and blocks, and the lists that tell which tiles are floor, doors and stairs.
#include "Build.h"
#include "PictureFormats.h"

namespace kirvane::cartridge {
namespace {

constexpr int NONE = 0xFF;
constexpr size_t COUNTER_TILES = 3;

// An import takes the sheet to end where the blocks begin.
void writeSheetAndBlocks(Build& build, const Tileset& tileset) {
  Bytes sheet = twoBitTiles(tileset.sheet);
  // Room is asked for both at once, because the header names a single bank for the sheet and the
  // blocks.
  Bank& bank = build.pictureBank(sheet.size() + tileset.blocks.size() * sizeof(Block));
  bank.label(tileset.id + ".sheet").bytes(sheet).label(tileset.id + ".blocks");
  for (const Block& block : tileset.blocks) bank.bytes({block.begin(), block.end()});
  build.cartridge.section("tilesets")
      .append(Table::make({{"id"_n, tileset.id},
                           {"blockCount"_n, tileset.blocks.size()},
                           {"imageBase"_n, lowerCase(tileset.id)},
                           {"imageWidth"_n, tileset.sheet.width},
                           {"imageHeight"_n, tileset.sheet.height}}));
}

Bytes tilesOrNone(const Tileset& tileset, Role role, size_t count) {
  Bytes tiles = tileset.tilesOf(role);
  // Short lists are filled up with 0xFF and long ones are cut: a single counter tile 0x18 becomes
  // 18 FF FF.
  tiles.resize(count, NONE);
  return tiles;
}

void writeHeader(Bank& bank, const Tileset& tileset) {
  const std::string& id = tileset.id;
  // One bank byte serves the sheet and the blocks. The walkable list lies in COLLISIONS, and the
  // header does not store that bank.
  bank.bankOf(id + ".sheet").farPointer(id + ".blocks").farPointer(id + ".sheet").farPointer(id + ".walkable");
  bank.bytes(tilesOrNone(tileset, Role::counter, COUNTER_TILES)).bytes(tilesOrNone(tileset, Role::grass, 1));
  bank.byte(tileset.animation);
}

void writeDoors(Bank& bank, const std::vector<std::string>& order) {
  bank.table(tables::DOOR_TILES);
  // The number is the tileset's place in the order, the same index that the headers and the warp
  // pointers go by.
  for (size_t number = 0; number < order.size(); number++) bank.byte(number).pointer(order[number] + ".doors");
  bank.byte(NONE);
}

void writeTileLists(Build& build, const Tileset& tileset) {
  build.cartridge.bank(banks::COLLISIONS).label(tileset.id + ".walkable").bytes(tileset.walkableTiles()).byte(NONE);
  Bank& bank = build.cartridge.bank(banks::WORLD);
  bank.label(tileset.id + ".warps").bytes(tileset.warpTiles()).byte(NONE);
  // This list ends with 0, where the two above end with 0xFF.
  bank.label(tileset.id + ".doors").bytes(tileset.tilesOf(Role::door)).byte(0);
}

}  // namespace

// Places count only the drawn tilesets: if those with the numbers 0, 2 and 5 are drawn, they come
// out at places 0, 1 and 2.
std::vector<std::string> drawnTilesets(const Build& build) {
  std::vector<std::string> drawn;
  for (const auto& [id, tileset] : build.art.tilesets) drawn.push_back(id);
  std::ranges::sort(drawn, {}, [&](const std::string& id) { return build.ids.tilesets.number(id); });
  return drawn;
}

void writeTilesets(Build& build) {
  std::vector<std::string> order = drawnTilesets(build);
  build.cartridge.section("constants").set("tilesetOrder"_n, listOf(order));
  build.manifest.set("tileAnimations"_n, listOf(TILE_ANIMATIONS));

  Bank& bank = build.cartridge.bank(banks::WORLD);
  bank.table(tables::TILESET_HEADERS);
  // All three tables walk the same order, which the manifest holds as tilesetOrder, so a change to
  // it must reach them together.
  for (const std::string& id : order) writeHeader(bank, build.art.tilesets.at(id));
  bank.table(tables::WARP_TILE_POINTERS);
  for (const std::string& id : order) bank.pointer(id + ".warps");
  writeDoors(bank, order);
  // The warp and door lists go to the same bank as the tables, so they wait until the last table
  // is complete.
  for (const std::string& id : order) {
    writeTileLists(build, build.art.tilesets.at(id));
    writeSheetAndBlocks(build, build.art.tilesets.at(id));
  }
}

}  // namespace kirvane::cartridge
