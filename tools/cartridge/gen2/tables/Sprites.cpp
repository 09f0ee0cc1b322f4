// The sheets of people and things on maps, the icons of the party, and the monsters that show an icon on a map.
#include "gen2/tables/Tilesets.h"

namespace kirvane::cartridge::gen2 {
namespace {

// Stores the sheets of map sprites with a descriptive row for each, then the species behind the
// monster sprites, then the party icons. writeSprites() checks the color lists before it writes
// the rows, and calls writeIcons() last. Sprite numbers count from 1, while the list of names is
// indexed from 0.
constexpr int SHEET_SPRITES = 95, FIRST_MONSTER_SPRITE = 128;
constexpr int WALKING_FRAMES = 6, STANDING_FRAMES = 3;
enum SpriteType { WALKING = 1, STANDING, STILL };

std::string stemOf(const std::string& id) {
  // Cuts up to the first underscore only: "SPRITE_OLD_MAN" gives "OLD_MAN". Without an underscore
  // npos + 1 wraps round to 0 and the whole id remains.
  return id.substr(id.find('_') + 1);
}

void writeSheetRow(Build& build, Bank& bank, const std::string& id, const Section& colors) {
  const std::string name = id.starts_with("SPRITE_SPARE_") ? "sprites/boulder" : "sprites/" + lowerCase(stemOf(id));
  const Picture sheet = build.gallery.drawn(name);
  if (sheet.width != CELL_PIXELS) throw Error(name + " must be 16 pixels wide");
  const Bytes tiles = twoBitTiles(sheet);
  build.room(tiles.size()).label(id).bytes(tiles);

  // A sprite that no list names keeps palette 0; if several lists name it, the last one counts.
  int palette = 0;
  for (const Line& line : colors.lines) {
    if (std::ranges::count(line.from(1), stemOf(id))) palette = line.choice(0, SPRITE_COLORS);
  }
  const int frames = sheet.height / CELL_PIXELS;
  const SpriteType type = frames == WALKING_FRAMES ? WALKING : frames == STANDING_FRAMES ? STANDING : STILL;
  // A walking sheet tells half its length: six frames are 384 bytes, too many for one byte, and
  // are given as 192. Three standing frames are 192 as they are.
  bank.farPointer(id).byte(tiles.size() / (type == WALKING ? 2 : 1)).bankOf(id).row({type, palette});
}

void writeIcons(Build& build) {
  const std::vector<std::string>& icons = build.names["icons"].names();
  Bank& bank = build.room(Bank::SIZE / 2).table("IconPointers");
  for (const std::string& id : icons) bank.pointer(id);
  bank.table("Icons");
  for (const std::string& id : icons)
    bank.label(id).bytes(twoBitTiles(build.gallery.sheet("icons/" + lowerCase(stemOf(id)), 2, 4)));
  bank.table("MonMenuIcons");
  for (size_t number = 1; number < build.species.size(); number++)
    bank.byte(build.species[number] ? build.number("icons", build.species[number]->line("icon"), 1) : 0);
}

}  // namespace

void writeSprites(Build& build) {
  const IdList& sprites = build.names["sprites"];
  const std::vector<Section> source = build.read("data/colors.txt");
  const Section& colors = sectionNamed(source, "who wears them");
  for (const Line& line : colors.lines) {
    // Looked up just for the check, so that a misspelt name does not leave its sprite on palette 0
    // unnoticed.
    for (const std::string& stem : line.from(1)) sprites.number("SPRITE_" + stem, line);
  }
  Bank& bank = build.bank(banks::WORLD).table("OverworldSprites");
  for (int at = 0; at < SHEET_SPRITES; at++) writeSheetRow(build, bank, sprites.names()[at], colors);

  const auto speciesOf = [&](const std::string& id) {
    const int number = build.names["species"].number(stemOf(id));
    // A monster whose species has no description gives 0, in the table as in the order below.
    return build.species[number] ? number : 0;
  };
  bank.table("SpriteMons");
  for (int at = FIRST_MONSTER_SPRITE - 1; at < sprites.size(); at++) bank.byte(speciesOf(sprites.names()[at]));
  build.setOrder("spriteOrder", sprites, [&](const std::string& id) {
    const int number = sprites.number(id);
    // The numbers between the last sheet and the first monster are left out, and so are monsters
    // without a species.
    return number <= SHEET_SPRITES || (number >= FIRST_MONSTER_SPRITE && speciesOf(id) != 0);
  });
  build.constants().set("numOverworldSprites"_n, SHEET_SPRITES);
  build.constants().set("spriteKirvane"_n, FIRST_MONSTER_SPRITE);
  writeIcons(build);
}

}  // namespace kirvane::cartridge::gen2
