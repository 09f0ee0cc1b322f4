/*
 * Draws whole maps, and a sheet of all species, from the art and colours of the sources. A map is
 * painted in layers: the ground, then frames around warps, signs and hidden items, then its
 * objects, so that what comes later covers what came before. The art is read once on construction,
 * but the colour tables are read anew for each picture, so the sources must outlive this object.
 */
#include "MapPictures.h"

#include "art/Painting.h"
#include "tables/Build.h"

namespace kirvane::cartridge {
namespace {

constexpr Shades OF_PEOPLE{{{}, {255, 210, 166}, {160, 95, 194}, {26, 26, 36}}};

}  // namespace

std::vector<std::string> MapPictures::ids() const {
  std::vector<std::string> all;
  for (const auto& [id, map] : art_.maps) all.push_back(id);
  return all;
}

PixelData MapPictures::of(const std::string& id) const {
  if (!art_.maps.contains(id)) throw Error(id + " is not drawn");
  const MapLayout& map = art_.maps.at(id);
  // The size counts blocks of two by two cells: a map of 10 by 9 becomes 20 by 18 cells.
  PixelData picture(map.width * 2 * CELL_PIXELS, map.height * 2 * CELL_PIXELS);
  drawGround(picture, map);
  for (const Warp& warp : map.warps) frameCell(picture, warp.x, warp.y, WARP_FRAME);
  for (const Sign& sign : map.signs) frameCell(picture, sign.x, sign.y, SIGN_FRAME);
  for (const HiddenItem& item : map.hiddenItems) frameCell(picture, item.x, item.y, HIDDEN_FRAME);
  for (const MapObject& object : map.objects) drawObject(picture, object);
  return picture;
}

PixelData MapPictures::ofSpecies() const {
  constexpr int COLUMNS = 6, FRONT = 58, WIDTH = FRONT + 36;
  const std::vector<Section> catalogue = sources_.read("data/species.txt"), colors = sources_.read("data/palettes.txt");
  // Rows are rounded up: 13 species need (13 + 5) / 6 = 3 rows of 58 pixels.
  PixelData sheet(COLUMNS * WIDTH, (catalogue.size() + COLUMNS - 1) / COLUMNS * FRONT, {255, 255, 255});
  for (int at = 0; at < std::ssize(catalogue); at++) {
    const Line& palette = sectionNamed(colors, "palettes").line(catalogue[at].line("palette").word(1));
    const Shades shades{{{255, 255, 255}, pixelOf(palette, 2), pixelOf(palette, 3), pixelOf(palette, 4)}};
    for (const auto& [folder, left] : {std::pair{"battle/front/", 0}, {"battle/back/", FRONT}}) {
      // Pictures of different heights stand on a common bottom edge. The eighth species, at 7, is
      // in column 1 of the second row: its front begins at x = 94, its back at 152, and both end
      // at y = 116.
      const Picture& picture = art_.pictures.at(folder + lowerCase(catalogue[at].name()));
      paint(sheet, picture, at % COLUMNS * WIDTH + left, (at / COLUMNS + 1) * FRONT - picture.height, shades);
    }
  }
  return sheet;
}

void MapPictures::drawGround(PixelData& picture, const MapLayout& map) const {
  const Tileset& tileset = art_.tilesets.at(map.tileset);
  const std::vector<Section> colorSource = sources_.read("data/colors.txt");
  // Null for a map without a line of its own, whose roofs then keep the colours of the tileset.
  const Line* roof = sectionNamed(colorSource, "roofs").find(map.id);
  std::vector<Shades> colors;
  for (const Line& row : tileColorRows(sources_, tileset)) {
    colors.push_back(shadesOf(row));
    // Only the two middle shades are the map's own; the lightest and the darkest stay.
    for (size_t shade = 1; roof && row.word(0) == "roof" && shade <= 2; shade++)
      colors.back()[shade] = pixelOf(*roof, shade);
  }
  paintBlocks(picture, tileset, map.blocks, colors);
}

void MapPictures::drawObject(PixelData& picture, const MapObject& object) const {
  // Drops what stands before the first underscore. Without one, `npos + 1` wraps round to 0 and
  // the whole name is kept.
  const auto sheet = art_.pictures.find("sprites/" + lowerCase(object.sprite.substr(object.sprite.find('_') + 1)));
  if (sheet == art_.pictures.end()) return frameCell(picture, object.x, object.y, OF_PEOPLE.back());
  paintPerson(picture, sheet->second, object.x, object.y, object.range, OF_PEOPLE, object.hidden);
}

}  // namespace kirvane::cartridge
