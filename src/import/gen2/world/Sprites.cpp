/*
 * Builds the "sprites" module, which describes the figures on the map, and writes their pictures.
 * The manifest's order gives each sprite a number, and that number decides the path: low ones have
 * a row in the cartridge's sprite table and a sheet of their own, while high ones are monsters
 * that borrow a party icon. Sprites with the same file name share one picture, tracked by a set
 * that lives for the whole run.
 */
#include <set>

#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int WALKING_SPRITE = 1, FRAME_TILES = 4, WALKER_FRAMES = 6;

Table readSprite(const RomExtractorGen2& in, const Order::Entry& sprite, ByteView row, std::set<std::string>& written) {
  // Types are numbered from 1 and colours from 0, to match the row's bytes 4 and 5.
  const Order types(Table::list({"WALKING_SPRITE", "STANDING_SPRITE", "STILL_SPRITE"}), 1);
  const Order colors(Table::list({"PAL_OW_RED", "PAL_OW_BLUE", "PAL_OW_GREEN", "PAL_OW_BROWN", "PAL_OW_PINK",
                                  "PAL_OW_EMOTE", "PAL_OW_TREE", "PAL_OW_ROCK"}),
                     0);
  // The length of a walker is that of its standing frames.
  const bool walks = row[4] == WALKING_SPRITE;
  // A walker's length is doubled to take in its other frames: 192 stored bytes become 384, which
  // is 24 tiles or 6 frames.
  const int length = walks ? 2 * row[2] : row[2], tiles = length / TILE_BYTES;
  require(length > 0 && length % TILE_BYTES == 0, sprite.name + ": sprite length not tile-aligned");
  require(tiles % FRAME_TILES == 0, sprite.name + ": sprite height not frame-aligned");
  const std::string file = "sprites/" + fileStem(sprite.name, "sprite_") + ".png";
  // The insert succeeds only for a new file name, so a repeated one isn't copied again. Byte 3 is
  // the bank, and bytes 0 and 1 the address.
  if (written.insert(file).second) copySheet(in, RomPlace{row[3], word(row, 0)}, {file, 2, tiles, SEE_THROUGH});
  return Table::make({
      {"id"_n, sprite.name},
      {"source"_n, rowSource("OverworldSprites", sprite.number - 1)},
      {"image"_n, assetPath(file)},
      {"frames"_n, tiles / FRAME_TILES},
      {"walker"_n, walks || tiles / FRAME_TILES >= WALKER_FRAMES},
      {"spriteType"_n, types[row[4]]},
      {"palette"_n, colors[row[5]]},
      {"paletteId"_n, row[5]},
  });
}

// A monster on the map is its icon of the party's menu, which a later stage writes.
Table readMonsterSprite(const RomExtractorGen2& in, const std::string& name, int index) {
  const int species = in.byte(in.symbol("SpriteMons") + index);
  // Icons are stored from species 1 on, so species 1 reads the first byte.
  const int number = in.byte(in.symbol("MonMenuIcons") + (species - 1));
  const Value icon = in.manifest().icons().find(number);
  require(!icon.absent(), formatText("%s: no ICON_* name for icon %d", name, number));
  return Table::make({
      {"id"_n, name},
      {"source"_n, rowSource("SpriteMons", index)},
      {"image"_n, assetPath(iconFile(icon.text()))},
      {"frames"_n, 2},
      {"walker"_n, false},
      {"spriteType"_n, "KIRVANE_SPRITE"},
      {"palette"_n, "PAL_OW_RED"},
      {"paletteId"_n, 0},
      {"species"_n, in.manifest().species().find(species)},
      {"icon"_n, icon},
  });
}

}  // namespace

void extractSprites(const RomExtractorGen2& in) {
  in.manifest().require("spriteOrder"_n);
  const RomPlace table = in.symbol("OverworldSprites");
  const Order order = in.manifest().sprites();
  const int lastWithSheet = in.manifest().numOverworldSprites(), firstMonster = in.manifest().spriteKirvane();
  std::set<std::string> written;
  Table sprites = Table::make();
  for (const Order::Entry& sprite : order.entries()) {
    // Monsters are indexed from 0, counting from firstMonster. A used number that lies above
    // lastWithSheet but below firstMonster gets no entry, though it still counts towards progress.
    if (sprite.used() && sprite.number >= firstMonster)
      sprites.set(Value(sprite.name), readMonsterSprite(in, sprite.name, sprite.number - firstMonster));
    else if (sprite.used() && sprite.number <= lastWithSheet)
      sprites.set(Value(sprite.name), readSprite(in, sprite, in.row(table, sprite.number - 1, 6), written));
    in.tick(sprite.number, order.size());
  }
  in.write("sprites", sprites);
}

}  // namespace kirvane::gen2::stages
