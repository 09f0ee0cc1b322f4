// The battle animations of data/animations.txt: shapes made of pictures, paths along which they move, and scripts.
#include "Build.h"
#include "PictureFormats.h"
#include "art/SpriteSheet.h"

namespace kirvane::cartridge {
namespace {

// A script mixes two kinds of rows, and their first byte tells them apart. That of a "play" row is
// at most 2 << 6 | 63 = 0xBF, so it stays below the first effect, and effects stop short of 0xFF,
// which ends the script.
constexpr int FIRST_EFFECT = 0xD8, END_OF_SCRIPT = 0xFF, NO_SOUND = 0xFF;
constexpr int SHEET_WIDTH = 128, SHEET_HEIGHT = 40, SHEET_TILES = 80;
// Both limits come from packed bytes: a path's count has the five bits below its mirroring, a
// delay the six bits below its tile set.
constexpr int LONGEST_PATH = 31, LONGEST_DELAY = 63;
constexpr int ANIMATION_SHEETS = 2, MOST_OF_A_TABLE = 256;
constexpr int MARGIN_X = 8, MARGIN_Y = 16;  // of the console's places, round the screen

struct TileSet {
  const char* table;
  int sheet, tiles;
};
// The third is the beginning of the first: the fewer tiles a set has, the sooner an animation begins.
constexpr TileSet TILE_SETS[] = {{tables::ANIMATION_TILES_0, 0, SHEET_TILES},
                                 {tables::ANIMATION_TILES_1, 1, SHEET_TILES},
                                 {tables::ANIMATION_TILES_2, 0, 23}};
// The position of a name is the value that is written, so the order is part of the format. The
// highest still fits a byte beside a full count: 5 << 5 | 31 = 191.
const std::vector<std::string> MIRRORINGS{"NORMAL", "HVFLIP", "HFLIP", "COORDFLIP", "REVERSE", "ENEMY"};
const std::vector<std::string> MODES{"show", "last", "with", "stay", "over"};
// frameBlock() shifts 0x10 by the position of a name, so "xflip" gives 0x20 and "yflip" 0x40.
// X_FLIP and Y_FLIP must change along with this order.
const std::vector<std::string> ATTRIBUTES{"pal1", "xflip", "yflip", "behind"};  // from bit 4 on
constexpr int X_FLIP = 0x20, Y_FLIP = 0x40;

// Collects shapes, places and paths in stocks while it writes the paths. What is written refers to
// an entry by its position in its stock, so entries are appended and never moved.
class AnimationWriter {
 public:
  explicit AnimationWriter(Build& build)
      : build_(build),
        bank_(build.cartridge.bank(banks::ANIMATIONS)),
        entry_(build.cartridge.section("battleAnimations")),
        source_(build.sources.read("data/animations.txt")) {}

  // The order matters. Paths need the filled sheets to find their tiles, scripts need the numbers
  // and tile sets of the paths, and the indexes need the finished stocks.
  void write() {
    // each() passes over a section of an unfamiliar kind without a word, so all headings are held
    // to the five kinds first.
    for (const Section& section : source_) section.heading.choice(0, {"effects", "sheet", "shape", "path", "script"});
    readEffects();
    each("sheet", &AnimationWriter::fillSheet);
    each("path", &AnimationWriter::writePath);
    each("script", &AnimationWriter::writeScripts);
    writeIndexes();
    writeSheets();
  }

 private:
  void each(std::string_view kind, void (AnimationWriter::*writeOne)(const Section&)) {
    for (const Section& section : source_) {
      if (section.name() == kind) (this->*writeOne)(section);
    }
  }

  void readEffects() {
    for (const Line& line : sectionNamed(source_, "effects").lines) {
      // The range is 0xD8 to 0xFE: an effect with the code 0xFF would be the end of its script.
      int code = line.number(1, FIRST_EFFECT, END_OF_SCRIPT - 1);
      build_.cartridge.section("battleAnimations.specialEffects").set(Value(std::to_string(code)), line.word(0));
    }
  }

  const Picture& pictureNamed(const std::string& name, const Line& line) {
    const Picture* picture = build_.picture("battle/anim/" + name);
    if (!picture || picture->width % TILE_PIXELS || picture->height % TILE_PIXELS)
      line.fail(name + " is no picture of whole tiles");
    return *picture;
  }

  // Lines of the pictures that it holds. Those that the engine knows by number come first: "tile NUMBER PICTURE".
  void fillSheet(const Section& section) {
    Sheet& sheet = sheets_[section.heading.number(1, 0, ANIMATION_SHEETS - 1)];
    // An import takes the left half of the opening's big star from here.
    constexpr int STAR_TOP = 3, STAR_BOTTOM = 19;
    // Only sheet 0 takes the star. The picture's width is left open, since a size of 0 is not
    // checked, but its height must be that of a cell. Tile 19 lies right below tile 3, as the
    // sheet is 16 tiles wide.
    if (const Picture* star = &sheet == sheets_ ? build_.picture("intro/big_star", 0, CELL_PIXELS) : nullptr) {
      sheet.tiles.fix(STAR_TOP, star->part(0, 0, TILE_PIXELS, TILE_PIXELS));
      sheet.tiles.fix(STAR_BOTTOM, star->part(0, TILE_PIXELS, TILE_PIXELS, TILE_PIXELS));
    }
    for (const Line& line : section.lines) {
      const bool fixed = line.word(0) == "tile";
      // Only the top left tile of the picture gets the fixed number. The whole picture is then
      // added like any other, its name being word 2 instead of word 0.
      if (fixed)
        sheet.tiles.fix(line.number(1, 0, SHEET_TILES - 1),
                        pictureNamed(line.word(2), line).part(0, 0, TILE_PIXELS, TILE_PIXELS));
      for (const std::string& name : line.from(fixed ? 2 : 0)) {
        const auto pieces = sheet.tiles.add(pictureNamed(name, line));
        if (!pieces) line.fail("the sheet has no room for " + name);
        sheet.pictures[name] = *pieces;
      }
    }
  }

  // The frame block of a picture, or of a shape: lines of a picture, the x and y of its middle, and attributes. None
  // when the tile set lacks any of it.
  std::optional<Bytes> frameBlock(const std::string& name, const TileSet& set) const {
    // A name without a shape section counts as a picture shown at 0, 0 without attributes, so
    // paths can name plain pictures directly.
    const auto shape = std::ranges::find(source_, std::vector<std::string>{"shape", name},
                                         [](const Section& section) { return section.heading.words; });
    // The first byte counts the entries that follow. Each has four bytes: y, x, tile and
    // attributes.
    Bytes block{0};
    for (const Line& line : shape == source_.end() ? std::vector{Line{.words = {name, "0", "0"}}} : shape->lines) {
      const auto picture = sheets_[set.sheet].pictures.find(line.word(0));
      if (picture == sheets_[set.sheet].pictures.end()) return std::nullopt;
      int attributes = 0;
      for (size_t at = 3; at < line.size(); at++) attributes |= 0x10 << line.choice(at, ATTRIBUTES);
      for (const SpriteSheet::Piece& piece : picture->second) {
        // The sheet may hold a tile that the set does not load: tile 23 is on sheet 0, but the
        // third set ends at 22.
        if (piece.tile >= set.tiles) return std::nullopt;
        // A flip mirrors the place of a piece about the middle as well as its pixels. A tile at x
        // = 0 covers 0 to 7, and mirrored it must cover -8 to -1, so it starts at -0 - 8 = -8.
        const int x = attributes & X_FLIP ? -piece.x - TILE_PIXELS : piece.x;
        const int y = attributes & Y_FLIP ? -piece.y - TILE_PIXELS : piece.y;
        // The flips are combined by exclusive or, because a piece that is already stored flipped
        // comes out unflipped when the shape is flipped too. Negative offsets wrap in the byte: -8
        // becomes 0xF8.
        for (const int value : {line.number(2, -128, 127) + y, line.number(1, -128, 127) + x, piece.tile,
                                attributes ^ (piece.xFlip ? X_FLIP : 0) ^ (piece.yFlip ? Y_FLIP : 0)})
          block.push_back(static_cast<uint8_t>(value));
        block[0]++;
      }
    }
    return block;
  }

  // One set must serve all lines, for a script row names a single set for the whole path. The
  // small set is tried first, and since it is the beginning of set 0, whatever fits it would also
  // fit there.
  int smallestSetFor(const Section& path) const {
    for (const int set : {2, 0, 1})
      if (std::ranges::all_of(path.lines, [&](const Line& line) { return !!frameBlock(line.word(1), TILE_SETS[set]); }))
        return set;
    path.heading.fail("no sheet has all that it shows");
  }

  // Lines of a mode, a picture or a shape, and the x and y of each place where it is shown in turn.
  void writePath(const Section& path) {
    const int set = smallestSetFor(path);
    Bytes steps;
    for (const Line& line : path.lines) {
      for (size_t at = 2; at < line.size(); at += 2) {
        // The block cannot be missing here, as smallestSetFor() has already built it for this set.
        // Equal blocks share one number, whichever path or name they come from.
        steps.push_back(numberIn(blocks_, *frameBlock(line.word(1), TILE_SETS[set])));
        // The source gives x before y, the table y before x. A place written as 10 20 becomes the
        // pair 20 + 16 = 36 and 10 + 8 = 18.
        steps.push_back(
            numberIn(places_, {line.number(at + 1, 0, 143) + MARGIN_Y, line.number(at, 0, 159) + MARGIN_X}));
        steps.push_back(line.choice(0, MODES));
      }
    }
    // A step is three bytes: block, place and mode. Thirty-two steps would spill into the bits of
    // the mirroring.
    int count = steps.size() / 3;
    if (count > LONGEST_PATH || places_.size() > MOST_OF_A_TABLE) path.heading.fail("too many places");
    // This path is not in the stock yet, hence the one more. Blocks, places and paths are all
    // referred to by one byte, so 256 of each is the limit.
    if (std::max(blocks_.size(), paths_.size() + 1) > MOST_OF_A_TABLE) path.heading.fail("too many shapes or paths");
    paths_.push_back(path.heading.word(1));
    setsOfPaths_.push_back(set);
    // Mirroring and count share the first byte: HFLIP is 2, so with three steps it is 2 << 5 | 3 =
    // 0x43.
    bank_.label(paths_.back() + ".path").byte(path.heading.choice(2, MIRRORINGS) << 5 | count).bytes(steps);
  }

  // "sound" at a line's end is that of the script's own move, "sound=MOVE" another's.
  int soundOf(const Line& line, const std::string& script) const {
    const std::string& last = line.words.back();
    if (!last.starts_with("sound")) return NO_SOUND;
    // The sound byte is the move's number less one. In a script for several moves, plain "sound"
    // gives a different byte under each name.
    return build_.ids.moves.number(last == "sound" ? script : last.substr(last.find('=') + 1), line) - 1;
  }

  // One for each name of the heading, since each move plays its own sound.
  void writeScripts(const Section& script) {
    const IdList& moves = build_.ids.moves;
    for (const std::string& name : script.heading.from(1)) {
      // A name that is no move is a scene of its own. Its pointer follows those of the moves, in
      // the order in which the scenes appear in the source.
      if (!moves.has(name)) scenes_.push_back(name);
      bank_.label(name + ".script");
      for (const Line& line : script.lines) {
        const int sound = soundOf(line, name);
        if (line.word(0) == "play") {
          const int path = line.choice(1, paths_);
          // The set goes above the delay: set 2 with a delay of 6 is 0x86. The sound comes second
          // here and in effect rows, but only a "play" row has a third byte.
          bank_.row({setsOfPaths_[path] << 6 | line.number(2, 1, LONGEST_DELAY), sound, path});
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
    std::vector<std::string> blockNames;
    for (const Bytes& block : blocks_) {
      // The label of a block is its position, so the pointers below stand in the order of the
      // numbers that the paths hold.
      blockNames.push_back(std::to_string(blockNames.size()));
      bank_.label(blockNames.back() + ".block").bytes(block);
    }
    bank_.table(tables::FRAME_BLOCK_POINTERS);
    writePointers(blockNames, ".block");
    bank_.table(tables::SUBANIMATION_POINTERS);
    writePointers(paths_, ".path");
    bank_.table(tables::ANIMATION_POINTERS);
    // Moves come in the order of their ids, so that a move's number finds its script. Scenes
    // follow them, and moveCount tells where they start.
    writePointers(build_.ids.moves.names(), ".script");
    writePointers(scenes_, ".script");

    entry_.set("moveCount"_n, build_.ids.moves.size());
    entry_.set("baseCoordCount"_n, places_.size());
    entry_.set("frameBlockCount"_n, blocks_.size());
    entry_.set("subanimCount"_n, paths_.size());
    entry_.set("subanimTypes"_n, listOf(MIRRORINGS));
    entry_.set("miscAnimations"_n, listOf(scenes_));
    entry_.set("firstSpecialEffect"_n, FIRST_EFFECT);
  }

  void writeSheets() {
    const auto labelOfSheet = [](int sheet) { return "AnimationSheet" + std::to_string(sheet); };
    for (int sheet = 0; sheet < ANIMATION_SHEETS; sheet++)
      bank_.label(labelOfSheet(sheet)).bytes(twoBitTiles(sheets_[sheet].tiles.column()));
    bank_.table(tables::ANIMATION_TILE_SETS);
    for (const auto& [table, sheet, tiles] : TILE_SETS) {
      // The tiles of a sheet are written once. The first and third sets both point to sheet 0 and
      // differ only in how many tiles they take.
      build_.cartridge.share(table, labelOfSheet(sheet));
      bank_.byte(tiles).pointer(table).byte(0xFF);
      build_.cartridge.section("battleAnimations.tilesheets")
          .append(Table::make({{"path"_n, "assets/generated/battle/anims/move_anim_" + std::to_string(sheet) + ".png"},
                               {"width"_n, SHEET_WIDTH},
                               {"height"_n, SHEET_HEIGHT},
                               {"source"_n, std::string("ROM:") + table}}));
    }
  }

  struct Sheet {
    SpriteSheet tiles{SHEET_TILES};
    std::map<std::string, std::vector<SpriteSheet::Piece>> pictures;
  };

  Build& build_;
  Bank& bank_;
  Table entry_;
  std::vector<Section> source_;
  Sheet sheets_[ANIMATION_SHEETS];
  std::vector<Bytes> blocks_;
  std::vector<std::string> paths_, scenes_;
  // Runs parallel to paths_: both grow together at the end of writePath(), and writeScripts() uses
  // one index for both.
  std::vector<int> setsOfPaths_;
  std::vector<std::pair<int, int>> places_;  // y, x
};

}  // namespace

void writeAnimations(Build& build) {
  AnimationWriter(build).write();
}

}  // namespace kirvane::cartridge
