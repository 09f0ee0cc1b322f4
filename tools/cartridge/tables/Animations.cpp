// The battle animations of data/animations.txt: shapes made of tiles, paths along which they move, and scripts.
#include "Build.h"
#include "PictureFormats.h"

namespace kirvane::cartridge {
namespace {

constexpr int FIRST_EFFECT = 0xD8, END_OF_SCRIPT = 0xFF, NO_SOUND = 0xFF;
constexpr int SHEET_WIDTH = 128, SHEET_HEIGHT = 40, SHEET_TILES = 80;
constexpr int LONGEST_PATH = 31, LONGEST_DELAY = 63;
constexpr auto SHEET = "AnimationSheet";
constexpr std::pair<const char*, const char*> TILE_SETS[] = {
    {tables::ANIMATION_TILES_0, "assets/generated/battle/anims/move_anim_0.png"},
    {tables::ANIMATION_TILES_1, "assets/generated/battle/anims/move_anim_1.png"},
    {tables::ANIMATION_TILES_2, "assets/generated/battle/anims/move_anim_0.png"}};
const std::vector<std::string> MIRRORINGS{"NORMAL", "HVFLIP", "HFLIP", "COORDFLIP", "REVERSE", "ENEMY"};
const std::vector<std::string> MODES{"show", "last", "with", "stay", "over"};
const std::vector<std::string> ATTRIBUTES{"pal1", "xflip", "yflip", "behind"};  // from bit 4 on

// The pictures "battle/anim/N" are the tiles that shapes name by their number N. An import takes the opening's big star
// from this sheet too: the two tiles of its left half.
Bytes sheetTiles(Build& build) {
  constexpr int STAR_TOP = 3, STAR_BOTTOM = 19;
  Bytes sheet(SHEET_TILES * TILE_BYTES);
  auto put = [&](int tile, const Picture& picture) {
    std::ranges::copy(twoBitTiles(picture), sheet.begin() + tile * TILE_BYTES);
  };
  for (int tile = 0; tile < SHEET_TILES; tile++) {
    if (auto* drawn = build.picture("battle/anim/" + std::to_string(tile), TILE_PIXELS, TILE_PIXELS)) put(tile, *drawn);
  }
  if (const Picture* star = build.picture("intro/big_star", 0, CELL_PIXELS)) {
    put(STAR_TOP, star->part(0, 0, TILE_PIXELS, TILE_PIXELS));
    put(STAR_BOTTOM, star->part(0, TILE_PIXELS, TILE_PIXELS, TILE_PIXELS));
  }
  return sheet;
}

class AnimationWriter {
 public:
  explicit AnimationWriter(Build& build)
      : build_(build),
        bank_(build.cartridge.bank(banks::ANIMATIONS)),
        entry_(build.cartridge.section("battleAnimations")),
        source_(build.sources.read("data/animations.txt")) {}

  void write() {
    for (const Section& section : source_) section.heading.choice(0, {"effects", "shape", "path", "script"});
    readEffects();
    each("shape", &AnimationWriter::writeShape);
    each("path", &AnimationWriter::writePath);
    each("script", &AnimationWriter::writeScripts);
    writeIndexes();
    writeSheet();
  }

 private:
  void each(std::string_view kind, void (AnimationWriter::*writeOne)(const Section&)) {
    for (const Section& section : source_) {
      if (section.name() == kind) (this->*writeOne)(section);
    }
  }

  void readEffects() {
    for (const Line& line : sectionNamed(source_, "effects").lines) {
      int code = line.number(1, FIRST_EFFECT, END_OF_SCRIPT - 1);
      build_.cartridge.section("battleAnimations.specialEffects").set(Value(std::to_string(code)), line.word(0));
    }
  }

  // Lines of x, y, tile and attributes.
  void writeShape(const Section& shape) {
    shapes_.push_back(shape.heading.word(1));
    bank_.label(shapes_.back() + ".shape").byte(shape.lines.size());
    for (const Line& tile : shape.lines) {
      int attributes = 0;
      for (size_t at = 3; at < tile.size(); at++) attributes |= 0x10 << tile.choice(at, ATTRIBUTES);
      bank_.row({tile.number(1), tile.number(0), tile.number(2, 0, SHEET_TILES - 1), attributes});
    }
  }

  // Lines of a mode, a shape, and the x and y of each place where it is shown in turn.
  void writePath(const Section& path) {
    Bytes steps;
    for (const Line& line : path.lines) {
      for (size_t at = 2; at < line.size(); at += 2) {
        steps.push_back(line.choice(1, shapes_));
        steps.push_back(numberIn(places_, {line.number(at + 1), line.number(at)}));
        steps.push_back(line.choice(0, MODES));
      }
    }
    int count = steps.size() / 3;
    if (count > LONGEST_PATH || places_.size() > 256) path.heading.fail("too many places");
    paths_.push_back(path.heading.word(1));
    bank_.label(paths_.back() + ".path").byte(path.heading.choice(2, MIRRORINGS) << 5 | count).bytes(steps);
  }

  // One for each name of the heading, since each move plays its own sound.
  void writeScripts(const Section& script) {
    const IdList& moves = build_.ids.moves;
    for (const std::string& name : script.heading.from(1)) {
      if (!moves.has(name)) scenes_.push_back(name);
      bank_.label(name + ".script");
      for (const Line& line : script.lines) {
        int sound = line.words.back() == "sound" ? moves.number(name, line) - 1 : NO_SOUND;
        if (line.word(0) == "play") {
          bank_.row({line.number(2, 1, LONGEST_DELAY), sound, line.choice(1, paths_)});
          continue;
        }
        const Line* effect = sectionNamed(source_, "effects").find(line.word(0));
        if (!effect) line.fail(line.word(0) + " is not among the effects");
        bank_.row({effect->number(1), sound});
      }
      bank_.byte(END_OF_SCRIPT);
    }
  }

  void writePointers(const std::vector<std::string>& names, const std::string& suffix) {
    for (const std::string& name : names) bank_.pointer(name + suffix);
  }

  void writeIndexes() {
    bank_.table(tables::BASE_COORDS);
    for (auto [y, x] : places_) bank_.row({y, x});
    bank_.table(tables::FRAME_BLOCK_POINTERS);
    writePointers(shapes_, ".shape");
    bank_.table(tables::SUBANIMATION_POINTERS);
    writePointers(paths_, ".path");
    bank_.table(tables::ANIMATION_POINTERS);
    writePointers(build_.ids.moves.names(), ".script");
    writePointers(scenes_, ".script");

    entry_.set("moveCount"_n, build_.ids.moves.size());
    entry_.set("baseCoordCount"_n, places_.size());
    entry_.set("frameBlockCount"_n, shapes_.size());
    entry_.set("subanimCount"_n, paths_.size());
    entry_.set("subanimTypes"_n, listOf(MIRRORINGS));
    entry_.set("miscAnimations"_n, listOf(scenes_));
    entry_.set("firstSpecialEffect"_n, FIRST_EFFECT);
  }

  // One sheet serves as all three tile sets.
  void writeSheet() {
    bank_.label(SHEET).bytes(sheetTiles(build_));
    bank_.table(tables::ANIMATION_TILE_SETS);
    for (auto [table, path] : TILE_SETS) {
      build_.cartridge.share(table, SHEET);
      bank_.byte(SHEET_TILES).pointer(table).byte(0xFF);
      build_.cartridge.section("battleAnimations.tilesheets")
          .append(Table::make({{"path"_n, path},
                               {"width"_n, SHEET_WIDTH},
                               {"height"_n, SHEET_HEIGHT},
                               {"source"_n, std::string("ROM:") + table}}));
    }
  }

  Build& build_;
  Bank& bank_;
  Table entry_;
  std::vector<Section> source_;
  std::vector<std::string> shapes_, paths_, scenes_;
  std::vector<std::pair<int, int>> places_;  // y, x
};

}  // namespace

void writeAnimations(Build& build) {
  AnimationWriter(build).write();
}

}  // namespace kirvane::cartridge
