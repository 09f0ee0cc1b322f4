// The manifest's `field`: data/field.lua with the files of data/field/, and what the tilesets and maps tell the
// overworld besides their tables.
#include "Build.h"
#include "Pages.h"
#include "base/Tables.h"
#include "base/text/DataText.h"
#include "core/GameVersion.h"

namespace kirvane::cartridge {
namespace {

Table readFieldFile(const Build& build, const std::string& path) {
  Result<Table> field = DataText::read(build.sources.content(path), path);
  // A file that cannot be parsed ends the build here, with the reader's own message.
  if (!field) throw Error(field.message());
  return *field;
}

// Records gain keys and lists gain entries. Nothing may be said twice.
void addToField(Table field, const Table& more, const std::string& path) {
  // List entries are always appended, so several files can each add to the same list. The order in
  // which the files are merged is the order of the entries.
  for (int at = 1; at <= more.length(); at++) field.append(more.get(at));
  for (const auto& [key, value] : more.entries()) {
    // These keys were appended above. For a table {a, b, x = 1} the keys 1 and 2 are passed over
    // and only x goes on to the check for duplicates.
    if (key.integer() >= 1 && key.integer() <= more.length()) continue;
    // Two tables under the same key are merged in turn. Any other clash is an error, even when
    // both files say the same value. The merge relies on a copied Table still referring to the
    // same contents, since the caller's table has to change.
    const Value present = field.get(key);
    if (present.absent())
      field.set(key, value);
    else if (present.kind() == Kind::table && value.kind() == Kind::table)
      addToField(Table(present), Table(value), path);
    else
      throw Error(path + ": another file has said " + key.text());
  }
}

Table cellRecord(int x, int y) {
  return Table::make({{"x"_n, x}, {"y"_n, y}});
}

// One hops down a ledge from whatever can be walked on.
void addLedges(Table ledges, const Tileset& tileset) {
  // Each ledge tile is paired with each floor and each grass tile of the tileset: 2 ledge tiles, 3
  // floor tiles and 1 grass tile make 2 * 4 = 8 records.
  for (int ledge : tileset.tilesOf(Role::ledge)) {
    for (Role ground : {Role::floor, Role::grass}) {
      for (int standing : tileset.tilesOf(ground)) {
        ledges.append(Table::make({{"tileset"_n, tileset.id},
                                   {"facing"_n, "down"},
                                   {"input"_n, "down"},
                                   {"standingTile"_n, standing},
                                   {"ledgeTile"_n, ledge}}));
      }
    }
  }
}

void addTiles(Cartridge& cartridge, const std::string& key, const Tileset& tileset, Role role) {
  // The section is asked for only inside the loop, so a tileset without tiles of this role asks
  // for none.
  for (int tile : tileset.tilesOf(role)) cartridge.section("field." + key + "." + tileset.id).append(tile);
}

void addMap(Build& build, const MapLayout& map) {
  Cartridge& cartridge = build.cartridge;
  const Value id(map.id);
  if (map.palette) {
    // The number found for the palette's word is at once the index into the list of names, so
    // palettes are counted from 0 in that list's order.
    const std::string& name = build.ids.palettes.names()[build.ids.palettes.number(*map.palette, 1)];
    cartridge.section("field.palettes.byMap").set(id, name);
  }
  for (auto [x, y] : map.computers) cartridge.section("field.hiddenExtras.pcTiles." + map.id).append(cellRecord(x, y));
  for (auto [x, y] : map.statues) cartridge.section("field.hiddenExtras.gymStatues." + map.id).append(cellRecord(x, y));
  for (const auto& [x, y, line] : map.hiddenItems) {
    // The number is not kept, for the record below holds the item's word. The call is here to have
    // the name looked up, with the line at hand for the message.
    build.ids.itemNumber(line.word(2), line);
    cartridge.section("field.hiddenItems." + map.id).append(with(cellRecord(x, y), {{"item"_n, line.word(2)}}));
  }
  for (const auto& [x, y, direction, cells] : map.spinners) {
    // A spinner has a single direction and its cells, but the record holds a list of moves, hence
    // the list of one.
    const Table move = Table::make({{"dir"_n, direction}, {"cells"_n, cells}});
    cartridge.section("field.spinners." + map.id).append(with(cellRecord(x, y), {{"moves"_n, Table::list({move})}}));
  }
  if (map.landing) cartridge.section("field.landings").set(id, cellRecord(map.landing->x, map.landing->y));
  if (map.dark) cartridge.section("field.darkMaps").append(id);
  if (map.place) {
    // The length is taken after encoding, since the box is filled by the game's characters and not
    // by the bytes of the source text.
    if (build.charmap.encode(map.place->word(3), *map.place).size() > size_t{BOX_COLUMNS})
      map.place->fail("the box below the town map has no room for this name");
    // The bounds make the town map a grid of 20 by 18 cells, counted from 0.
    const Table cell = cellRecord(map.place->number(1, 0, 19), map.place->number(2, 0, 17));
    cartridge.section("field.townMap.locations").set(id, with(cell, {{"name"_n, map.place->word(3)}}));
  }
}

}  // namespace

void writeField(Build& build) {
  // This table is the base that the other files are merged into. It goes into the manifest only
  // after the last merge.
  const Table field = readFieldFile(build, "data/field.lua");
  for (const std::string& path : build.sources.list("data/field", ".lua"))
    addToField(field, readFieldFile(build, path), path);
  for (const std::string& path : build.sources.list("data/editions", ".lua")) {
    // The slash makes the whole file name count: for an edition "red", a file "darkred.lua" ends
    // with the id but does not match.
    if (path.ends_with("/" + build.sources.edition().id + ".lua")) addToField(field, readFieldFile(build, path), path);
  }
  build.manifest.set("field"_n, field);

  // What follows goes into sections of the cartridge, not into the manifest's table built above.
  for (const auto& [id, tileset] : build.art.tilesets) {
    if (tileset.outdoors) {
      for (const char* list : {"field.outsideTilesets", "field.bikeRiding.tilesets"})
        build.cartridge.section(list).append(id);
    }
    addLedges(build.cartridge.section("field.ledges"), tileset);
    addTiles(build.cartridge, "waterTiles", tileset, Role::water);
    addTiles(build.cartridge, "bookshelves", tileset, Role::bookshelf);
    for (const Tree& tree : tileset.trees) {
      build.cartridge.section("field.trees." + id)
          .append(Table::make({{"block"_n, tree.block}, {"x"_n, tree.x}, {"y"_n, tree.y}, {"felled"_n, tree.felled}}));
    }
  }
  // Maps come in the order of their ids, which is therefore the order of lists such as
  // field.darkMaps.
  for (const auto& [id, map] : build.art.maps) addMap(build, map);
}

}  // namespace kirvane::cartridge
