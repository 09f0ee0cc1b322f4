// The title of the first two editions: a screen that is cut into tiles, and a creature whose poses share objects.
#include <algorithm>

#include "core/GameVersion.h"
#include "gen2/tables/Scenes.h"

namespace kirvane::cartridge::gen2 {
namespace {

// The console's background map is 32 cells wide, of which the screen shows 20. As 0xFF ends the
// map, it cannot be a tile's number too.
constexpr int SCREEN_ACROSS = 20, SCREEN_DOWN = 18, MAP_ACROSS = 32, HALF_OF_THE_TILES = 0x80, END_OF_MAP = 0xFF;

// An object of 8 by 16 pixels: where it stands from the pose's origin, in tiles, and its first tile.
struct PoseObject {
  // The tile is even, since an object also shows the one after it.
  int x, y, tile;
};
using Pose = std::vector<PoseObject>;

struct Creature {
  int across;  // of a pose, in tiles; its origin is in the middle, three tiles down
  std::vector<Pose> poses;
};

// clang-format off
Creature skyBird() {
  // These seven objects stand in all five poses, so the drawing must be the same at their places
  // in each.
  const Pose common = {{-4, -1, 0x00}, {-3, -2, 0x02}, {1, 1, 0x1C}, {2, -1, 0x1E}, {2, 1, 0x20}, {3, -2, 0x22}, {3, 0, 0x24}};
  Creature bird{8, {
      {{-3, 0, 0x04}, {-2, -3, 0x06}, {-2, -1, 0x08}, {-2, 1, 0x0A}, {-1, -3, 0x0C}, {-1, -1, 0x0E}, {-1, 1, 0x10},
       {0, -3, 0x12}, {0, -1, 0x14}, {0, 1, 0x16}, {1, -3, 0x18}, {1, -1, 0x1A}},
      {{-3, 0, 0x04}, {-2, -1, 0x26}, {-2, 1, 0x0A}, {-1, -3, 0x28}, {-1, -1, 0x2A}, {-1, 1, 0x10}, {0, -1, 0x2C},
       {0, 1, 0x16}, {1, -1, 0x30}},
      {{-3, 0, 0x32}, {-2, -1, 0x34}, {-2, 1, 0x36}, {-1, -1, 0x38}, {-1, 1, 0x3A}, {0, -1, 0x3C}, {0, 1, 0x3E},
       {1, -1, 0x30}},
      {{-3, 0, 0x04}, {-2, -1, 0x40}, {-2, 1, 0x42}, {-2, 3, 0x44}, {-1, -1, 0x46}, {-1, 1, 0x48}, {-1, 3, 0x4A},
       {0, -1, 0x4C}, {0, 1, 0x4E}, {1, -1, 0x30}},
      {{-3, 0, 0x04}, {-2, -1, 0x50}, {-2, 1, 0x0A}, {-1, -3, 0x52}, {-1, -1, 0x54}, {-1, 1, 0x10}, {0, -3, 0x56},
       {0, -1, 0x2E}, {0, 1, 0x16}, {1, -1, 0x30}}}};
  for (Pose& pose : bird.poses) pose.insert(pose.end(), common.begin(), common.end());
  return bird;
}

// Each pose has tiles of its own. In the last two the tail is raised.
Creature seaBird() {
  constexpr std::pair<int, int> PLACES[] = {{-5, -2}, {-5, 0}, {-4, -2}, {-4, 0}, {-3, -1}, {-2, -1}, {-1, -2}, {-1, 0},
                                            {0, -2}, {0, 0}, {1, -2}, {1, 0}, {2, -2}, {2, 0}, {3, -1}, {4, -1}};
  Creature bird{10, std::vector<Pose>(4)};
  int tile = 0;
  for (size_t pose = 0; pose < bird.poses.size(); pose++) {
    // Sixteen objects of two tiles use 32 numbers, so the second pose begins at 0x20 and the
    // fourth ends at 0x7F. From the third pose on, columns 3 and 4 stand one tile higher.
    for (auto [x, y] : PLACES) bird.poses[pose].push_back({x, x >= 3 && pose >= 2 ? y - 1 : y, std::exchange(tile, tile + 2)});
  }
  return bird;
}
// clang-format on

Bytes creatureTiles(Build& build, const Creature& creature) {
  // Cuts the objects out of a sheet that has the poses one below the other, eight tiles each, and
  // lays them by tile number. For a creature 8 tiles wide, the object at x -4, y -1 is cut at left
  // 0, top 16 in the first pose and at top 80 in the second.
  constexpr int POSE_DOWN = 8, ORIGIN_DOWN = 3;
  Picture poses = build.gallery.sheet("title/creature", creature.across, POSE_DOWN * creature.poses.size());
  const Picture blank{TILE_PIXELS, CELL_PIXELS, Bytes(TILE_PIXELS * CELL_PIXELS)};
  std::map<int, Picture> objects;
  for (size_t pose = 0; pose < creature.poses.size(); pose++) {
    for (const PoseObject& object : creature.poses[pose]) {
      const int left = (creature.across / 2 + object.x) * TILE_PIXELS,
                top = (pose * POSE_DOWN + ORIGIN_DOWN + object.y) * TILE_PIXELS;
      const Picture drawn = poses.part(left, top, TILE_PIXELS, CELL_PIXELS);
      // The first pose that uses a tile decides its picture; a later one is only compared with it.
      if (objects.try_emplace(object.tile, drawn).first->second != drawn)
        throw Error("title/creature: pose " + std::to_string(pose + 1) + " must be as an earlier one at x " +
                    std::to_string(left));
      // Wiping what was cut leaves just the pixels that no object covers, for the check below. It
      // also means that objects of one pose must not overlap, as the second would be cut from a
      // wiped place.
      paste(poses, blank, left, top);
    }
  }
  if (std::ranges::any_of(poses.shades, [](uint8_t shade) { return shade != 0; }))
    throw Error("title/creature is drawn where no object is");
  // The map is sorted, so its last key is the highest tile, and 2 more make room for both tiles of
  // that object. For skyBird that is 0x56, giving 0x58 tiles. Numbers without an object stay
  // blank.
  Bytes tiles((objects.rbegin()->first + 2) * TILE_BYTES);
  for (const auto& [tile, picture] : objects)
    std::ranges::copy(twoBitTiles(picture), tiles.begin() + tile * TILE_BYTES);
  return tiles;
}

void writeTitleScreen(Build& build) {
  TilePool pool(END_OF_MAP);
  const Bytes cells = pool.mapOf(build.gallery.sheet("title/screen", SCREEN_ACROSS, SCREEN_DOWN));
  if (pool.overflows()) throw Error("title/screen has more than 255 different tiles");
  Bytes map(MAP_ACROSS * SCREEN_DOWN);
  // Widens rows of 20 cells to rows of 32: cell 25, the sixth of the second row, goes to place 37.
  // The twelve cells beyond the screen stay 0.
  for (size_t cell = 0; cell < cells.size(); cell++)
    map[cell / SCREEN_ACROSS * MAP_ACROSS + cell % SCREEN_ACROSS] = cells[cell];
  map.push_back(END_OF_MAP);
  // With 128 tiles or fewer the second half is empty, but it is still written under its label.
  const auto half = pool.tiles().begin() + std::min<size_t>(pool.count(), HALF_OF_THE_TILES) * TILE_BYTES;
  build.put("TitleScreenGFX1", compressLz3(Bytes(pool.tiles().begin(), half)));
  build.put("TitleScreenGFX2", compressLz3(Bytes(half, pool.tiles().end())));
  build.put("TitleScreenTilemap", map);
}

// The third edition's sheets only need to be laid as its screen takes them.
void writeThirdTitle(Build& build) {
  constexpr int FRAME_ACROSS = 8, FRAME_DOWN = 6, FRAMES = 4, SHEET_SIDE = 16, NOTICE_TILES = 13;
  Bytes logo = twoBitTiles(build.gallery.sheet("title/belmire_logo", SCREEN_ACROSS, 7));
  // The notice follows the logo's 140 tiles directly, so its first tile is number 140 of the
  // sheet.
  std::ranges::copy(twoBitTiles(build.gallery.sheet("title/belmire_notice", NOTICE_TILES, 1)),
                    std::back_inserter(logo));
  build.put("TitleLogoGFX", compressLz3(logo));

  const Picture frames = build.gallery.sheet("title/belmire_nymbrel", FRAME_ACROSS, FRAMES * FRAME_DOWN);
  const int side = SHEET_SIDE * TILE_PIXELS, height = FRAME_DOWN * TILE_PIXELS;
  Picture sheet{side, side, Bytes(side * side)};
  // The frames stand in a column in the picture and two by two in the sheet. Frame 3 goes to x 64,
  // y 64. A frame is 48 pixels high in a space of 64, so two rows of tiles stay blank below it.
  for (int frame = 0; frame < FRAMES; frame++)
    paste(sheet, frames.part(0, frame * height, frames.width, height), frame % 2 * side / 2, frame / 2 * side / 2);
  build.put("TitleNymbrelGFX", compressLz3(twoBitTiles(sheet)));
}

}  // namespace

void writeTitle(Build& build) {
  // The third edition gets neither the tile map nor the creature's objects, so the labels of the
  // two kinds do not mix.
  if (build.third) return writeThirdTitle(build);
  writeTitleScreen(build);
  build.put("TitleScreenGFX4",
            compressLz3(creatureTiles(build, build.sources.edition().id == "orvo" ? skyBird() : seaBird())));
}

}  // namespace kirvane::cartridge::gen2
