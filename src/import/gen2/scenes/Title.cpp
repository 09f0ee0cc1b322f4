// The title of the first two editions: a bird over clouds.
#include "import/gen2/scenes/TitleArt.h"

namespace kirvane::gen2::stages {

namespace {

// Builds the title from a screen map, a bird made of objects and a small trail, in the look of one
// of two editions. The pictures are drawn in stored greys first; from these come a coloured
// version, by the look's palettes, and a grey one, by the shades a register would show. The look,
// the bird's poses and the motion are chosen by the same edition and have to fit together. The
// steps all fill one title table, which is written after the motion is added.
constexpr int CLOUD_Y = 88, BIRD_HEIGHT = 64, BIRD_ORIGIN_Y = 24;

// Channels run from 0 to 31, as the handheld's colours do, and have to be scaled before use in a
// picture.
struct Color5 {
  int red, green, blue;
};
using Palette5 = std::array<Color5, 4>;
using GreyRegister = std::array<int, 4>;  // which shade the grey handheld shows for each stored one
// The values are indexes into TitleLook::regions, so the palettes there must be listed in this
// order.
enum TitleRegion { SKY, LOGO, EDITION_NAME, CLOUDS };

// The cartridges keep all of this in their code.
struct TitleLook {
  // The four regions are in the order of TitleRegion.
  Palette5 regions[4], bird, trail;
  GreyRegister birdGreys, trailGreys;
  // In pixels. The bird's width must hold its widest pose, and the trail's also decides how many
  // tiles are read for it.
  int birdWidth, trailWidth;
  // An index into the sky's palette: 0 gives white in the first look, 3 gives black in the second.
  int shadeBelow;  // of the sky's, under the clouds
};
// Swaps the two middle shades: a stored 1 is shown as 2, and a stored 2 as 1.
constexpr GreyRegister DMG_BGP = {0, 2, 1, 3};
// clang-format off
constexpr TitleLook ORVO_LOOK = {
    .regions = {{{{31, 31, 31}, {18, 23, 31}, {15, 20, 31}, { 0,  0,  0}}},
                {{{31, 21,  0}, {12, 14, 12}, {15, 20, 31}, { 0,  0, 17}}},
                {{{31, 31, 31}, {29, 25,  0}, {15, 20, 31}, {17, 10,  1}}},
                {{{31, 31, 31}, {23, 26, 31}, {18, 23, 31}, { 0,  0,  0}}}},
    .bird =      {{{31, 31, 31}, { 7,  6,  3}, { 7,  6,  3}, { 7,  6,  3}}},
    .trail =     {{{31, 31, 31}, {31, 31,  0}, {26, 22,  0}, { 0,  0,  0}}},
    .birdGreys = {3, 3, 3, 3}, .trailGreys = {0, 2, 3, 3}, .birdWidth = 64, .trailWidth = 8, .shadeBelow = 0};
// The bird is wider here because its objects run from x = -5 to 4, ten columns of 8 pixels. The
// other's run from -4 to 3, which makes 64.
constexpr TitleLook NUVRIN_LOOK = {
    .regions = {{{{31, 31, 31}, { 0, 12, 15}, { 4,  8, 21}, { 0,  0,  0}}},
                {{{31, 21,  0}, {15, 17, 15}, { 4,  8, 21}, { 0,  0, 17}}},
                {{{31, 31, 31}, {24, 23, 25}, { 4,  8, 21}, { 8,  8,  9}}},
                {{{31, 31, 31}, { 5, 10, 11}, { 0, 12, 15}, { 0,  0,  0}}}},
    .bird =      {{{31, 31, 31}, {31, 31, 31}, { 7,  6,  3}, { 7,  6,  3}}},
    .trail =     {{{31, 31, 31}, {31, 31, 31}, { 7,  6,  3}, { 7,  6,  3}}},
    .birdGreys = {0, 0, 3, 3}, .trailGreys = {0, 0, 3, 3}, .birdWidth = 80, .trailWidth = 16, .shadeBelow = 3};
// clang-format on

// Objects of 8 x 16, placed in tiles from the bird's middle.
struct BirdObject {
  // The tile is the first of the two that an object covers, which is why the numbers in the poses
  // are even.
  int x, y, tile;
};
using BirdPose = std::vector<BirdObject>;

// The order of the poses matters, since the motion's sequence names them by number from 1. Parts
// that stay still keep their tiles from pose to pose: 0x00, 0x02, 0x22 and 0x24 are in all five at
// the same places.
std::vector<BirdPose> pyrrowFrames() {
  // clang-format off
  return {
      {{-4, -1, 0x00}, {-3, -2, 0x02}, {-3, 0, 0x04}, {-2, -3, 0x06}, {-2, -1, 0x08}, {-2, 1, 0x0A}, {-1, -3, 0x0C},
       {-1, -1, 0x0E}, {-1, 1, 0x10}, {0, -3, 0x12}, {0, -1, 0x14}, {0, 1, 0x16}, {1, -3, 0x18}, {1, -1, 0x1A},
       {1, 1, 0x1C}, {2, -1, 0x1E}, {2, 1, 0x20}, {3, -2, 0x22}, {3, 0, 0x24}},
      {{-4, -1, 0x00}, {-3, -2, 0x02}, {-3, 0, 0x04}, {-2, -1, 0x26}, {-2, 1, 0x0A}, {-1, -3, 0x28}, {-1, -1, 0x2A},
       {-1, 1, 0x10}, {0, -1, 0x2C}, {0, 1, 0x16}, {1, -1, 0x30}, {1, 1, 0x1C}, {2, -1, 0x1E}, {2, 1, 0x20},
       {3, -2, 0x22}, {3, 0, 0x24}},
      {{-4, -1, 0x00}, {-3, -2, 0x02}, {-3, 0, 0x32}, {-2, -1, 0x34}, {-2, 1, 0x36}, {-1, -1, 0x38}, {-1, 1, 0x3A},
       {0, -1, 0x3C}, {0, 1, 0x3E}, {1, -1, 0x30}, {1, 1, 0x1C}, {2, -1, 0x1E}, {2, 1, 0x20}, {3, -2, 0x22},
       {3, 0, 0x24}},
      {{-4, -1, 0x00}, {-3, -2, 0x02}, {-3, 0, 0x04}, {-2, -1, 0x40}, {-2, 1, 0x42}, {-2, 3, 0x44}, {-1, -1, 0x46},
       {-1, 1, 0x48}, {-1, 3, 0x4A}, {0, -1, 0x4C}, {0, 1, 0x4E}, {1, -1, 0x30}, {1, 1, 0x1C}, {2, -1, 0x1E},
       {2, 1, 0x20}, {3, -2, 0x22}, {3, 0, 0x24}},
      {{-4, -1, 0x00}, {-3, -2, 0x02}, {-3, 0, 0x04}, {-2, -1, 0x50}, {-2, 1, 0x0A}, {-1, -3, 0x52}, {-1, -1, 0x54},
       {-1, 1, 0x10}, {0, -3, 0x56}, {0, -1, 0x2E}, {0, 1, 0x16}, {1, -1, 0x30}, {1, 1, 0x1C}, {2, -1, 0x1E},
       {2, 1, 0x20}, {3, -2, 0x22}, {3, 0, 0x24}},
  };
  // clang-format on
}

// One layout over four runs of tiles. In two of them the tail is lifted.
std::vector<BirdPose> osmiraFrames() {
  std::vector<BirdPose> poses;
  // The first run comes round again as a fifth pose.
  for (const int base : {0x00, 0x20, 0x40, 0x60, 0x00}) {
    // A reference into the growing vector. It holds until the next pose is added, and by then the
    // changes below are done.
    BirdPose& pose = poses.emplace_back(BirdPose{{-5, -2, 0x00},
                                                 {-5, 0, 0x02},
                                                 {-4, -2, 0x04},
                                                 {-4, 0, 0x06},
                                                 {-3, -1, 0x08},
                                                 {-2, -1, 0x0A},
                                                 {-1, -2, 0x0C},
                                                 {-1, 0, 0x0E},
                                                 {0, -2, 0x10},
                                                 {0, 0, 0x12},
                                                 {1, -2, 0x14},
                                                 {1, 0, 0x16},
                                                 {2, -2, 0x18},
                                                 {2, 0, 0x1A},
                                                 {3, -1, 0x1C},
                                                 {4, -1, 0x1E}});
    for (BirdObject& object : pose) {
      // In the runs from 0x40 and 0x60 the two rightmost objects go up by one tile. With base 0x40
      // the object {3, -1, 0x1C} becomes {3, -2, 0x5C}.
      if (base >= 0x40 && object.x >= 3) object.y--;
      object.tile += base;
    }
  }
  return poses;
}

Shades shadesOf(const Palette5& palette) {
  Shades shades;
  std::ranges::transform(palette, shades.begin(), [](Color5 one) {
    return Pixel{scale5(one.red), scale5(one.green), scale5(one.blue)};
  });
  return shades;
}

// Shade i of the picture becomes shade shown[i]: with {0, 2, 3, 3} a stored 1 turns into 2, and 2
// turns into 3. It needs the stored greys, since a picture already put through would be changed
// twice.
PixelData throughRegister(const PixelData& greys, const GreyRegister& shown) {
  return colorize(greys, Shades{GREYS[shown[0]], GREYS[shown[1]], GREYS[shown[2]], GREYS[shown[3]]});
}

// From 0-31 to 0-1, straight from the five-bit values and without the scaling to bytes.
Table unitColor5(Color5 color) {
  return Table::list({color.red / 31.0, color.green / 31.0, color.blue / 31.0});
}

// Works upwards from the bottom, in tiles: rows 12 and on are clouds, 7 to 11 sky, and 0 to 6
// logo. Within row 6, columns 5 to 14 belong to the edition's name.
TitleRegion titleRegionAt(int column, int row) {
  if (row >= 12) return CLOUDS;
  if (row >= 7) return SKY;
  return row == 6 && column >= 5 && column <= 14 ? EDITION_NAME : LOGO;
}

PixelData drawTitleScreen(const RomExtractorGen2& in) {
  constexpr int MAP_COLUMNS = 32, UPPER_TILES = 0x80;
  // The map's numbers below 0x80 belong to this set and the rest to the next one, where they count
  // from 0 again: 0x85 is tile 5 of the upper set.
  const TileSet lower(in.decompressLz3Symbol("TitleScreenGFX1"), Backdrop::opaque);
  const TileSet upper(in.decompressLz3Symbol("TitleScreenGFX2"), Backdrop::opaque);
  // Starts out white, so places the map doesn't reach before its end mark stay white.
  PixelData screen = ImageWriter::blank(8 * SCREEN_COLUMNS, 8 * SCREEN_ROWS, ImageWriter::WHITE);
  RomCursor cells{in.rom(), in.symbol("TitleScreenTilemap")};
  // The map has no length of its own and runs up to its end mark. Its rows are 32 cells, wider
  // than the screen, so cell 33 is column 1 of row 1, at pixel 8, 8.
  for (int cell = 0, tile; (tile = cells.byte()) != END_OF_LIST; cell++)
    (tile < UPPER_TILES ? lower : upper)
        .draw(screen, tile % UPPER_TILES, cell % MAP_COLUMNS * 8, cell / MAP_COLUMNS * 8);
  return screen;
}

void addTitleScreen(const RomExtractorGen2& in, const TitleLook& look, const PixelData& greys, const Table& title) {
  // Both versions are made from the same stored greys. The colours depend on where a tile stands,
  // the grey ones do not.
  const PixelData colored =
      colorize(greys, [&](int column, int row) { return shadesOf(look.regions[titleRegionAt(column, row)]); });
  const PixelData gray = throughRegister(greys, DMG_BGP);
  const ImageWriter::Area band{0, CLOUD_Y, greys.width(), 48};
  const TitleTwins screen = saveTwins(in, "title_screen", colored, gray);
  const TitleTwins clouds = saveTwins(in, "clouds", cutOut(colored, band), cutOut(gray, band));
  // The logo's picture is the top 56 lines, which are the seven rows that titleRegionAt gives to
  // the logo and the edition's name.
  add(title, {{"screen"_n, screen.colored},
              {"screenGray"_n, screen.gray},
              {"clouds"_n, clouds.colored},
              {"cloudsGray"_n, clouds.gray},
              {"cloudY"_n, CLOUD_Y},
              {"image"_n, in.save(cutOut(colored, {0, 0, greys.width(), 56}), "title/kirvane_logo.png")},
              {"sky"_n, unitColor5(look.regions[SKY][2])},
              {"below"_n, unitColor5(look.regions[SKY][look.shadeBelow])}});
}

void addBird(const RomExtractorGen2& in, const TitleLook& look, const std::vector<BirdPose>& poses, Table title) {
  const TileSet tiles(in.decompressLz3Symbol("TitleScreenGFX4"), Backdrop::transparent);
  // Counts from 1 because the number goes into the file names and matches the poses in the
  // motion's sequence.
  for (int number = 1; number <= count(poses); number++) {
    PixelData greys = ImageWriter::blank(look.birdWidth, BIRD_HEIGHT);
    for (const BirdObject& object : poses[number - 1])
      tiles.drawTall(greys, object.tile, look.birdWidth / 2 + 8 * object.x, BIRD_ORIGIN_Y + 8 * object.y);
    const PixelData colored = colorize(greys, shadesOf(look.bird));
    const TitleTwins pose =
        saveTwins(in, formatText("pyrrow_%d", number), colored, throughRegister(greys, look.birdGreys));
    title.ensure("pyrrowFrames"_n).append(pose.colored);
    title.ensure("pyrrowFramesGray"_n).append(pose.gray);
    if (number == 1) title.set("pyrrow"_n, in.save(colored, "title/pyrrow.png"));
  }
  // Centres the bird for either width: 48 for a bird of 64 pixels, 40 for one of 80.
  add(title, {{"pyrrowX"_n, (8 * SCREEN_COLUMNS - look.birdWidth) / 2}, {"pyrrowY"_n, 56}});
}

void addTrail(const RomExtractorGen2& in, const TitleLook& look, const Table& title) {
  // The name is empty because this sheet just describes the shape, and saveTwins names the files.
  // A width of 8 gives one column of 2 tiles, and 16 gives two columns of 2, so the trail is 16
  // pixels high in both looks.
  const Sheet sheet{"", look.trailWidth / 8, look.trailWidth / 4, BY_COLUMNS | SEE_THROUGH};
  const PixelData greys = drawSheet(readTiles(in, in.symbol("TitleScreenGFX3"), sheet), sheet);
  const TitleTwins trail =
      saveTwins(in, "trail", colorize(greys, shadesOf(look.trail)), throughRegister(greys, look.trailGreys));
  add(title, {{"trail"_n, trail.colored}, {"trailGray"_n, trail.gray}, {"trailSpawnEvery"_n, 4}, {"trailStepX"_n, 4}});
}

// A step of the sequence is a pose, and for how many frames it is shown.
void addOrvoMotion(const Table& title) {
  // One pass through this sequence takes 10 + 9 + 10 + 10 + 9 + 10 = 58 frames. Pose 3 comes
  // twice, and the fifth pose has to exist for the last step.
  add(title, {{"pyrrowSequence"_n, tableOf({{1, 10}, {2, 9}, {3, 10}, {4, 10}, {3, 9}, {5, 10}})},
              {"pyrrowBobAmplitude"_n, 2},
              {"pyrrowBobStep"_n, 1},
              {"trailMode"_n, "orvo"},
              {"trailSpawns"_n, tableOf({{80, 88}, {104, 88}, {104, 88}, {120, 88}, {120, 88}, {88, 88}})},
              {"trailStepY"_n, 1},
              {"trailBobAmplitude"_n, 2},
              {"trailPhaseStep"_n, 3},
              {"cloudScrollEvery"_n, 8},
              {"timeoutFrames"_n, 5056}});
}

void addNuvrinMotion(const Table& title) {
  // One pass takes 55 frames. Poses 3 and 4 are listed twice in a row, which holds them for 14
  // frames. The single spawn is still wrapped in an outer list, so trailSpawns has the same shape
  // as in the other motion.
  add(title, {{"pyrrowSequence"_n, tableOf({{2, 3}, {1, 7}, {2, 7}, {3, 7}, {3, 7}, {4, 7}, {4, 7}, {3, 7}, {2, 3}})},
              {"pyrrowBobAmplitude"_n, 8},
              {"pyrrowBobStep"_n, -1},
              {"trailMode"_n, "nuvrin"},
              {"trailSpawns"_n, Table::list({Table::list({72, 100})})},
              {"trailStepY"_n, 0},
              {"trailBobAmplitude"_n, 3},
              {"trailPhaseStep"_n, 7},
              {"trailPhase"_n, 0},
              {"cloudScrollEvery"_n, 1},
              {"timeoutFrames"_n, 4416}});
}

}  // namespace

void extractTitle(const RomExtractorGen2& in) {
  const bool nuvrin = in.edition() == "nuvrin";
  // An edition other than "nuvrin" gets the first look. The poses and the motion below hang on the
  // same flag, since a look's width and greys suit just its own bird.
  const TitleLook& look = nuvrin ? NUVRIN_LOOK : ORVO_LOOK;
  Table title = moduleFrom("ROM:TitleScreenTilemap + TitleScreenGFX1/2/3/4, CopyrightGFX");
  title.set("layout"_n, "orvo_title");
  // Drawn once in stored greys, then used for both the coloured and the grey screen.
  const PixelData greys = drawTitleScreen(in);
  in.tick(1, 5);
  addTitleScreen(in, look, greys, title);
  in.tick(2, 5);
  addBird(in, look, nuvrin ? osmiraFrames() : pyrrowFrames(), title);
  in.tick(3, 5);
  addTrail(in, look, title);
  in.tick(4, 5);
  // The three lines are 14, 16 and 17 tiles long and begin with the same eight. The last two also
  // share their ending, 0x71 and 0x72.
  extractCopyright(
      in,
      {30,
       {{0x60, 0x61, 0x62, 0x63, 0x7A, 0x7B, 0x7C, 0x7D, 0x65, 0x66, 0x67, 0x68, 0x69, 0x6A},
        {0x60, 0x61, 0x62, 0x63, 0x7A, 0x7B, 0x7C, 0x7D, 0x6B, 0x6C, 0x6D, 0x6E, 0x6F, 0x70, 0x71, 0x72},
        {0x60, 0x61, 0x62, 0x63, 0x7A, 0x7B, 0x7C, 0x7D, 0x73, 0x74, 0x75, 0x76, 0x77, 0x78, 0x79, 0x71, 0x72}},
       GREYS},
      title);
  in.tick(5, 5);
  // Comes before the write, because the sequence, the trail's spawns and the timeout belong to the
  // same table.
  nuvrin ? addNuvrinMotion(title) : addOrvoMotion(title);
  in.write("title", title);
}

}  // namespace kirvane::gen2::stages
