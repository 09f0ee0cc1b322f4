// The sheets of people and things on maps, and the party icons that have tiles of their own.
#include "Build.h"
#include "PictureFormats.h"
#include "core/GameVersion.h"

namespace kirvane::cartridge {
namespace {

constexpr std::string_view SPRITE_PREFIX = "SPRITE_";
constexpr int STANDING_FRAMES = 3;
constexpr int BYTES_OF_A_ROW = CELL_PIXELS / 4;

// Gives the sheet's entry of the manifest.
Table writeSheet(Build& build, const std::string& table, const std::string& base) {
  const Picture* sheet = build.picture("sprites/" + base, CELL_PIXELS);
  if (sheet) {
    build.putTiles(table, twoBitTiles(*sheet));
  } else {
    build.putBlank(table);
  }
  return Table::make(
      {{"imageBase"_n, base}, {"imageWidth"_n, CELL_PIXELS}, {"imageHeight"_n, sheet ? sheet->height : CELL_PIXELS}});
}

// One that the table of sprites leaves out: the manifest names its label.
void writeOwnSheet(Build& build, const Name& key, const char* table, const std::string& base) {
  Table entry = writeSheet(build, table, base);
  entry.set("label"_n, table);
  build.cartridge.section("sprites").set(key, entry);
}

// Icons are symmetrical, so only the left half of each frame is stored.
void writeIcon(Build& build, const std::string& name, const std::array<const char*, 2>& frames) {
  const Picture* icon = build.picture(name, TILE_PIXELS, 2 * CELL_PIXELS);
  for (int frame = 0; frame < 2; frame++) {
    if (icon) {
      build.putTiles(frames[frame], twoBitTiles(icon->part(0, frame * CELL_PIXELS, TILE_PIXELS, CELL_PIXELS)));
    } else {
      build.putBlank(frames[frame]);
    }
  }
}

}  // namespace

void writeSprites(Build& build) {
  build.cartridge.section("constants").set("spriteOrder"_n, listOf(build.ids.sprites.names()));
  Bank& bank = build.cartridge.bank(banks::WORLD).table(tables::SPRITE_SHEETS);
  for (const std::string& id : build.ids.sprites.names()) {
    std::string table = labelOf(id);
    Table entry = writeSheet(build, table, lowerCase(id.substr(SPRITE_PREFIX.size())));
    entry.set("id"_n, id);
    build.cartridge.section("sprites.order").append(entry);
    int standingRows = std::min(entry.get("imageHeight"_n).integer(), STANDING_FRAMES * CELL_PIXELS);
    bank.farPointer(table).byte(standingRows * BYTES_OF_A_ROW).bankOf(table);
  }
  writeOwnSheet(build, "bike"_n, tables::BIKE_SPRITE, "oxa_bike");
  if (build.sources.edition().id == "corsel")
    writeOwnSheet(build, "surfBramblit"_n, tables::SURFING_SPRITE, "surfing_bramblit");

  writeIcon(build, "icons/bug", {tables::BUG_ICON_1, tables::BUG_ICON_2});
  writeIcon(build, "icons/plant", {tables::PLANT_ICON_1, tables::PLANT_ICON_2});
  writeIcon(build, "icons/snake", {tables::SNAKE_ICON_1, tables::SNAKE_ICON_2});
  writeIcon(build, "icons/quadruped", {tables::QUADRUPED_ICON_1, tables::QUADRUPED_ICON_2});
}

}  // namespace kirvane::cartridge
