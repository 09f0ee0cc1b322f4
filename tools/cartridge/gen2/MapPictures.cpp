/*
 * Paints whole maps, and a sheet of all battle pictures, from the same build that the cartridge is
 * made of. The constructor reads the sources and cuts the maps once, and each picture is then put
 * together from those and the sections of data/colors.txt. A map is painted from the bottom up:
 * its blocks, then the frames of warps, signs and triggers, and last the objects, so that a person
 * covers the frame of the cell.
 */
#include "gen2/MapPictures.h"

#include <algorithm>
#include <ranges>

#include "art/Painting.h"
#include "gen2/script/Assembler.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr int BANKS_TO_DRAW_FROM = 128;
constexpr Pixel TRIGGER_FRAME{0, 200, 0};

// An id without an underscore stays whole, since npos + 1 is 0. Only the first prefix goes:
// "SPRITE_OLD_MAN" becomes "OLD_MAN".
std::string afterPrefix(const std::string& id) {
  return id.substr(id.find('_') + 1);
}

// The word behind an option of an object's line.
const std::string* optionOf(const Line& object, std::string_view option) {
  const auto found = std::ranges::find(object.words, option);
  return found == object.words.end() ? nullptr : &object.word(found - object.words.begin() + 1);
}

}  // namespace

// Members are built in the order of their declaration, and each of the first four is handed to a
// later one, so that order in the header must stay.
MapPictures::MapPictures(const Sources& sources)
    : cartridge_(BANKS_TO_DRAW_FROM),
      build_(sources, cartridge_),
      tilesets_(build_),
      maps_(cutMaps(build_, tilesets_)),
      colors_(build_.read("data/colors.txt")) {}

std::vector<std::string> MapPictures::ids() const {
  std::vector<std::string> all;
  for (const auto& [id, map] : maps_) all.push_back(id);
  return all;
}

PixelData MapPictures::of(const std::string& id) {
  if (!maps_.contains(id)) throw Error(id + " is not drawn");
  const DrawnMap& map = maps_.at(id);
  // A block is two cells wide and high, so objects and warps count cells up to 2 * width - 1.
  PixelData picture(map.width * 2 * CELL_PIXELS, map.height * 2 * CELL_PIXELS);
  drawGround(picture, map);
  for (auto [list, color] : {std::pair{"warps", WARP_FRAME}, {"signs", SIGN_FRAME}, {"triggers", TRIGGER_FRAME}}) {
    for (const Line& line : linesOf(map.source, list))
      frameCell(picture, line.number(0, 0, 2 * map.width - 1), line.number(1, 0, 2 * map.height - 1),
                line.word(2) == "HIDDEN_ITEM" ? HIDDEN_FRAME : color);
  }
  for (const Line& object : linesOf(map.source, "objects")) drawObject(picture, object);
  return picture;
}

PixelData MapPictures::ofSpecies() {
  constexpr int COLUMNS = 8, SIDE = 58;
  std::vector<std::pair<std::string, const Line*>> shown;
  for (const std::optional<Section>& species : build_.species) {
    for (const char* folder : {"battle/front/", "battle/back/"}) {
      if (species) shown.emplace_back(folder + lowerCase(species->name()), &species->line("colors"));
    }
  }
  // The first class is left out. One that has no section of its own wears the colors of PLAYER.
  for (const std::string& id : build_.names["classes"].names() | std::views::drop(1)) {
    const Section* described = findSection(build_.classes(), id);
    shown.emplace_back("battle/trainers/" + lowerCase(id),
                       described ? &described->line("colors") : &sectionNamed(colors_, "pictures").line("PLAYER"));
  }
  // COLUMNS counts pairs of front and back, so a row holds 16 pictures. 20 of them give 20 / 16 +
  // 1 = 2 rows.
  PixelData sheet(2 * COLUMNS * SIDE, (shown.size() / (2 * COLUMNS) + 1) * SIDE, {255, 255, 255});
  for (int at = 0; at < std::ssize(shown); at++) {
    const auto& [name, colors] = shown[at];
    const Picture picture = build_.gallery.drawn(name);
    // Pictures stand on the lower edge of their row, whatever their height. Number 17 lies at x =
    // 58 with its foot at y = 116.
    paint(sheet, picture, at % (2 * COLUMNS) * SIDE, (at / (2 * COLUMNS) + 1) * SIDE - picture.height,
          {{{255, 255, 255}, pixelOf(*colors, 1), pixelOf(*colors, 2), {0, 0, 0}}});
  }
  return sheet;
}

// By day, or as the map is always lit. A dark one is shown as FLASH leaves it.
void MapPictures::drawGround(PixelData& picture, const DrawnMap& map) {
  const Section& head = map.head();
  const int light = head.find("light") ? build_.number("lights", head.line("light"), 1) : 0;
  // Without a light of its own a map takes column 2. Lights 1 to 3 take the column of their
  // number, and higher ones share column 3.
  const int column = light == 0 ? 2 : std::min(light, 3);
  const Section& palettes = sectionNamed(
      colors_, "tiles " + sectionNamed(colors_, "environments").line(head.line("environment").word(1)).word(column));
  const std::string& group = build_.names.groups()[build_.names.map(head.line("id"), 1).group - 1].heading().word(1);
  const Line* roof = sectionNamed(colors_, "roofs").find(group);
  const bool underTheSky = build_.number("environments", head.line("environment"), 1) <= 2;

  Tileset tileset = tilesets_.cutter(head.line("tileset"), 1).tileset();
  if (underTheSky) tilesets_.layRoof(tileset, group);
  std::vector<Shades> shades;
  for (const std::string& color : tileset.colors) {
    shades.push_back(shadesOf(palettes.line(color.empty() ? TILE_COLORS.front() : color)));
    // Only the two middle shades come from the roof of the map's group. The outer ones stay as the
    // palette has them.
    for (size_t shade = 1; roof && underTheSky && color == "ROOF" && shade <= 2; shade++)
      shades.back()[shade] = pixelOf(*roof, shade);
  }
  paintBlocks(picture, tileset, map.blocks, shades);
}

void MapPictures::drawObject(PixelData& picture, const Line& object) {
  const int x = object.number(0), y = object.number(1);
  const std::string stem = afterPrefix(object.word(3));
  std::string name = "sprites/" + lowerCase(stem), color = SPRITE_COLORS.front();
  // An object may be named after a species, which is then drawn by its icon.
  for (const std::optional<Section>& species : build_.species) {
    if (species && species->name() == stem) name = "icons/" + lowerCase(afterPrefix(species->line("icon").word(1)));
  }
  // What has no picture still shows where it stands, as a black frame.
  if (!build_.gallery.has(name)) return frameCell(picture, x, y, {0, 0, 0});
  // The last line that lists the sprite wins, and the object's own "colors" goes before them all.
  for (const Line& line : sectionNamed(colors_, "who wears them").lines) {
    if (std::ranges::count(line.words, stem)) color = line.word(0);
  }
  if (const std::string* own = optionOf(object, "colors")) color = *own;
  paintPerson(picture, build_.gallery.drawn(name), x, y, afterPrefix(object.word(4)),
              shadesOf(sectionNamed(colors_, "sprites DAY").line(color)), optionOf(object, "flag"));
}

}  // namespace kirvane::cartridge::gen2
