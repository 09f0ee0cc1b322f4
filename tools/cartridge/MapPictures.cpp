#include "MapPictures.h"

#include "tables/Build.h"

namespace kirvane::cartridge {
namespace {

using Shades = std::array<Pixel, 4>;

constexpr Shades OF_PEOPLE{{{}, {255, 210, 166}, {160, 95, 194}, {26, 26, 36}}};
constexpr Pixel WARP_FRAME{255, 0, 0}, SIGN_FRAME{0, 60, 255}, HIDDEN_FRAME{255, 220, 0};

Pixel pixelOf(const Line& row, size_t word) {
  const int value = row.numberIn("$" + row.word(word), 0, 0xFFFFFF);
  return {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

void frameCell(PixelData& picture, int x, int y, Pixel color) {
  for (int along = 0; along < CELL_PIXELS; along++) {
    for (int side : {0, CELL_PIXELS - 1}) {
      picture.set(x * CELL_PIXELS + along, y * CELL_PIXELS + side, color);
      picture.set(x * CELL_PIXELS + side, y * CELL_PIXELS + along, color);
    }
  }
}

}  // namespace

std::vector<std::string> MapPictures::ids() const {
  std::vector<std::string> all;
  for (const auto& [id, map] : art_.maps) all.push_back(id);
  return all;
}

PixelData MapPictures::of(const std::string& id) const {
  if (!art_.maps.contains(id)) throw Error(id + " is not drawn");
  const MapLayout& map = art_.maps.at(id);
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
  PixelData sheet(COLUMNS * WIDTH, (catalogue.size() + COLUMNS - 1) / COLUMNS * FRONT, {255, 255, 255});
  for (int at = 0; at < std::ssize(catalogue); at++) {
    const Line& palette = sectionNamed(colors, "palettes").line(catalogue[at].line("palette").word(1));
    const Shades shades{{{255, 255, 255}, pixelOf(palette, 2), pixelOf(palette, 3), pixelOf(palette, 4)}};
    for (const auto& [folder, left] : {std::pair{"battle/front/", 0}, {"battle/back/", FRONT}}) {
      const Picture& picture = art_.pictures.at(folder + lowerCase(catalogue[at].name()));
      for (int y = 0; y < picture.height; y++) {
        for (int x = 0; x < picture.width; x++)
          sheet.set(at % COLUMNS * WIDTH + left + x, (at / COLUMNS + 1) * FRONT - picture.height + y,
                    shades[picture.at(x, y)]);
      }
    }
  }
  return sheet;
}

void MapPictures::drawGround(PixelData& picture, const MapLayout& map) const {
  const Tileset& tileset = art_.tilesets.at(map.tileset);
  const std::vector<Section> colorSource = sources_.read("data/colors.txt");
  const Line* roof = sectionNamed(colorSource, "roofs").find(map.id);
  std::vector<Shades> colors;
  for (const Line& row : tileColorRows(sources_, tileset)) {
    colors.push_back({pixelOf(row, 1), pixelOf(row, 2), pixelOf(row, 3), pixelOf(row, 4)});
    for (size_t shade = 1; roof && row.word(0) == "roof" && shade <= 2; shade++)
      colors.back()[shade] = pixelOf(*roof, shade);
  }
  const int columns = tileset.sheet.width / TILE_PIXELS;
  for (int y = 0; y < picture.height(); y++) {
    for (int x = 0; x < picture.width(); x++) {
      const int tileX = x / TILE_PIXELS, tileY = y / TILE_PIXELS;
      const int tile = tileset.blocks[map.blocks[tileY / 4 * map.width + tileX / 4]][tileY % 4 * 4 + tileX % 4];
      const int shade = tileset.sheet.at(tile % columns * TILE_PIXELS + x % TILE_PIXELS,
                                         tile / columns * TILE_PIXELS + y % TILE_PIXELS);
      picture.set(x, y, colors[tile][shade]);
    }
  }
}

// A sheet's frames look down, up and left; the last is mirrored for the right.
void MapPictures::drawObject(PixelData& picture, const MapObject& object) const {
  const auto sheet = art_.pictures.find("sprites/" + lowerCase(object.sprite.substr(object.sprite.find('_') + 1)));
  if (sheet == art_.pictures.end()) return frameCell(picture, object.x, object.y, OF_PEOPLE.back());
  const bool right = object.range == "RIGHT";
  const int frame = object.range == "UP" ? 1 : right || object.range == "LEFT" ? 2 : 0;
  const int top = frame * CELL_PIXELS < sheet->second.height ? frame * CELL_PIXELS : 0;
  for (int y = 0; y < CELL_PIXELS; y++) {
    for (int x = 0; x < CELL_PIXELS; x++) {
      const int shade = sheet->second.at(right ? CELL_PIXELS - 1 - x : x, top + y);
      if (shade > 0 && !(object.hidden && (x + y) % 2))
        picture.set(object.x * CELL_PIXELS + x, object.y * CELL_PIXELS + y, OF_PEOPLE[shade]);
    }
  }
}

}  // namespace kirvane::cartridge
