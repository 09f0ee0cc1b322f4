// The manifest's `field`: data/field.lua, and what the tilesets and maps tell the overworld besides their tables.
#include "Build.h"
#include "base/text/DataText.h"

namespace kirvane::cartridge {
namespace {

constexpr auto FIELD_SOURCE = "data/field.lua";

// One hops down a ledge from whatever can be walked on.
void addLedges(Table ledges, const Tileset& tileset) {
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
  for (int tile : tileset.tilesOf(role)) cartridge.section("field." + key + "." + tileset.id).append(tile);
}

}  // namespace

void writeField(Build& build) {
  Result<Table> field = DataText::read(build.sources.content(FIELD_SOURCE), FIELD_SOURCE);
  if (!field) throw Error(field.message());
  build.manifest.set("field"_n, *field);

  for (const auto& [id, tileset] : build.art.tilesets) {
    addLedges(build.cartridge.section("field.ledges"), tileset);
    addTiles(build.cartridge, "waterTiles", tileset, Role::water);
    addTiles(build.cartridge, "bookshelves", tileset, Role::bookshelf);
    for (const Tree& tree : tileset.trees) {
      build.cartridge.section("field.trees." + id)
          .append(Table::make({{"block"_n, tree.block}, {"x"_n, tree.x}, {"y"_n, tree.y}, {"felled"_n, tree.felled}}));
    }
  }
  for (const auto& [id, map] : build.art.maps) {
    if (map.palette) {
      const std::string& name = build.ids.palettes.names()[build.ids.palettes.number(*map.palette, 1)];
      build.cartridge.section("field.palettes.byMap").set(Value(id), name);
    }
    for (Cell cell : map.computers) {
      build.cartridge.section("field.hiddenExtras.pcTiles." + id)
          .append(Table::make({{"x"_n, cell.x}, {"y"_n, cell.y}}));
    }
  }
}

}  // namespace kirvane::cartridge
