/*
 * Turns the tileset descriptions into the tables a map's background is drawn from: packed tile
 * sheets, blocks with their collisions, palette maps, animation lists and the roofs of the map
 * groups. The constructor gives each described tileset a cutter, loaded with its pieces and its
 * fixed blocks. Whoever cuts the maps then works on those same cutters, so write() has to come
 * after that work, because it takes the finished tileset out of each cutter and lays it into the
 * banks. The entries and the cutters run in parallel: the same index means the same tileset in
 * both.
 */
#include "gen2/tables/Tilesets.h"

#include <algorithm>

namespace kirvane::cartridge::gen2 {
namespace {

using kirvane::gen2::COLLISIONS;

// Tiles are numbered 0x00 to 0x5F in the first bank and 0x80 to 0xDF in the second, so the numbers
// 0x60 to 0x7F name no tile.
constexpr int BANK_TILES = 96, SECOND_BANK_START = 0x80, BLOCKS = 128;
// The nine tiles of a roof take the numbers 0x0A to 0x12.
constexpr int FIRST_ROOF_TILE = 0x0A, ROOF_SIDE = 3, GROUPS = 26, NO_ROOF = 0xFF;
// IN_SECOND_BANK is the bit above the three that hold a palette's number. TILE_MEMORY is where
// tile 0 lies in video memory, and 0xC9 is the processor's plain return.
constexpr int IN_SECOND_BANK = 8, TILE_MEMORY = 0x9000, RETURN_INSTRUCTION = 0xC9;

// An import knows them by their address. Those from the fountain on are the third edition's.
const std::vector<std::string> ANIMATION_STEPS{"DoneTileAnimation",        "WaitTileAnimation",
                                               "StandingTileFrame",        "StandingTileFrame8",
                                               "AnimateWaterTile",         "AnimateFlowerTile",
                                               "AnimateWaterPalette",      "FlickeringCaveEntrancePalette",
                                               "ScrollTileLeft",           "ScrollTileRight",
                                               "ReadTileToAnimBuffer",     "ScrollTileRightLeft",
                                               "ScrollTileDown",           "ScrollTileUp",
                                               "WriteTileFromAnimBuffer",  "AnimateWhirlpoolTile",
                                               "AnimateTowerPillarTile",   "AnimateLavaBubbleTile1",
                                               "AnimateLavaBubbleTile2",   "AnimateFountainTile",
                                               "ForestTreeLeftAnimation",  "ForestTreeRightAnimation",
                                               "ForestTreeLeftAnimation2", "ForestTreeRightAnimation2"};
// The tail of the list above, from AnimateFountainTile on. A new name for all editions must go in
// before it.
constexpr size_t THIRD_EDITIONS_STEPS = 5;

std::string roofPicture(const std::string& roof) {
  return "tilesets/roofs/" + lowerCase(roof);
}

// Tiles count row by row, so number 5 is the last tile of the middle row.
Picture roofTile(const Picture& roof, int at) {
  return roof.part(at % ROOF_SIDE * TILE_PIXELS, at / ROOF_SIDE * TILE_PIXELS, TILE_PIXELS, TILE_PIXELS);
}

// Buildings are drawn with the first roof, whose tiles each group replaces with its own.
CuttingRules cuttingRules(Build& build) {
  CuttingRules rules{BANK_TILES, BLOCKS};
  // The kinds keep the order of COLLISIONS, because writeGraphics uses a block's kind as an index
  // into that table.
  for (const auto& collision : COLLISIONS) rules.kinds.push_back(lowerCase(collision.name));
  const Picture roof = build.gallery.sheet(roofPicture(build.names["roofs"].names()[0]), ROOF_SIDE, ROOF_SIDE);
  // These numbers are reserved for the roof in each tileset, which is what lets layRoof and the
  // game swap it without touching a block.
  for (int at = 0; at < ROOF_SIDE * ROOF_SIDE; at++) rules.givenTiles[FIRST_ROOF_TILE + at] = roofTile(roof, at);
  return rules;
}

// Makes a line that stands in no file. It borrows the file and place of a real one, so a complaint
// about it leads to the line that caused it.
Line lineOf(const Line& blamed, const std::string& key, const std::string& word) {
  return {blamed.file, blamed.place, key + " " + word, {key, word}};
}

}  // namespace

// entries_ takes its pointers from source_, so source_ must be built first; the order of the
// members in the header sees to that.
Tilesets::Tilesets(Build& build)
    : build_(build), source_(build.read("tilesets.txt")), entries_(build.names["tilesets"].match(source_)) {
  const CuttingRules rules = cuttingRules(build);
  for (const Section* entry : entries_) {
    entry->allowOnly({"pieces", "borrow", "ground", "colors", "is", "block", "step", "map"});
    // The reference from emplace_back is used up at once, since the next cutter may move the
    // earlier ones in memory.
    fixBlocks(*entry, cutters_.emplace_back(*entry, piecesOf(*entry), rules));
  }
}

// Collects copies of the pieces a tileset draws with, in the order of its lines, then rewrites
// their lines for this tileset alone. Another tileset may read the same file and color it
// differently.
std::vector<Section> Tilesets::piecesOf(const Section& entry) const {
  std::vector<Section> pieces;
  for (const Line& line : entry.lines) {
    if (line.word(0) != "pieces" && line.word(0) != "borrow") continue;
    const std::vector<Section> file =
        build_.sources.read((line.word(0) == "pieces" ? "gen2/tilesets/" : "tilesets/") + line.word(1) + ".txt");
    // A line that names only a file takes the whole of it; otherwise just the pieces named after
    // it, in that order.
    if (line.size() == 2) pieces.insert(pieces.end(), file.begin(), file.end());
    for (const std::string& name : line.from(2)) {
      const auto found = std::ranges::find(file, name, &Section::name);
      if (found == file.end()) line.fail(line.word(1) + " has no piece " + name);
      pieces.push_back(*found);
    }
  }
  // "colors ROOF RED" makes a piece's ROOF into RED. A slot given twice keeps the later color.
  std::map<std::string, std::string> slots;
  for (const Line& line : entry.all("colors")) {
    for (size_t at = 1; at < line.size(); at += 2) slots[line.word(at)] = line.word(at + 1);
  }
  // The ground color and the "is" lines go in before the colors are exchanged, so the ground color
  // passes through the same exchange and check. They go to the front, ahead of the piece's own
  // lines.
  for (Section& piece : pieces) {
    piece.lines.insert(piece.lines.begin(), lineOf(entry.line("ground"), "color", entry.line("ground").word(1)));
    for (const Line& line : entry.all("is")) {
      if (line.word(1) == piece.name()) piece.lines.insert(piece.lines.begin(), lineOf(line, "is", line.word(2)));
    }
    for (Line& line : piece.lines) {
      if (line.word(0) != "color") continue;
      // One exchange per line, never a chain: "colors RED GREEN GREEN RED" swaps the two.
      if (slots.contains(line.word(1))) line.words[1] = slots.at(line.word(1));
      line.choice(1, TILE_COLORS);
    }
  }
  return pieces;
}

// Gives numbers to blocks that must have a known one, from lines of the form "block NUMBER ROW ROW
// [NAME]". Names go into one map shared by the tilesets, from which writeWorld hands them to the
// scripts.
void Tilesets::fixBlocks(const Section& entry, TileCutter& cutter) {
  for (const Line& line : entry.all("block")) {
    const Plan plan{line.word(2), line.word(3)};
    for (const std::string& row : plan) {
      if (row.size() != 2) line.fail("a block is two rows of two letters");
      for (char letter : row) cutter.piece(letter, line);
    }
    cutter.fixBlock(line.number(1, 0, BLOCKS - 1), plan);
    if (line.size() > 4) namedBlocks_[line.word(4)] = line.number(1);
  }
  const Tileset begun = cutter.tileset();
  // The test for no blocks stands first because the others read the first line and the first
  // block. Block 0 matters beyond its own place: writeGraphics repeats it for the numbers a
  // tileset leaves unused.
  if (begun.blocks.empty() || entry.line("block").number(1) != 0 || begun.kinds[0] != BlockKinds{})
    entry.heading.fail("nobody can enter block 0, so the first line \"block\" must make it a solid one");
}

void Tilesets::writeGraphics(const Tileset& tileset) {
  Bytes sheet = twoBitTiles(tileset.sheet);
  const size_t tiles = tileset.roles.size();
  if (tiles > (build_.third ? SECOND_BANK_START + BANK_TILES : BANK_TILES))
    throw Error(tileset.id + " has a tile beyond its banks");
  // Drops the 32 numbers between the banks, so that tile 0x80 follows directly on tile 0x5F in the
  // packed sheet.
  if (tiles > SECOND_BANK_START)
    sheet.erase(sheet.begin() + BANK_TILES * TILE_BYTES, sheet.begin() + SECOND_BANK_START * TILE_BYTES);
  const Bytes packed = compressLz3(sheet);
  build_.room(packed.size()).label(tileset.id + ".sheet").bytes(packed);

  Bytes blocks, collisions;
  // The tables have 128 blocks whatever the tileset uses. With 40 blocks cut, numbers 40 to 127
  // repeat block 0 and its collisions.
  for (size_t number = 0; number < BLOCKS; number++) {
    const size_t shown = number < tileset.blocks.size() ? number : 0;
    std::ranges::copy(tileset.blocks[shown], std::back_inserter(blocks));
    for (int kind : tileset.kinds[shown]) collisions.push_back(COLLISIONS[kind].number);
  }
  build_.room(blocks.size()).label(tileset.id + ".blocks").bytes(blocks);
  build_.room(collisions.size()).label(tileset.id + ".collisions").bytes(collisions);
}

// Two tiles share a byte, the odd one in the high half. If tile 2 is RED (1) and tile 3 is WATER
// (3), their byte is 0x31; a RED tile of the second bank gives 9. A tile without a color counts as
// GRAY.
void Tilesets::writePaletteMap(const Tileset& tileset) {
  const auto nibble = [&](size_t tile) {
    const bool colored = tile < tileset.colors.size() && !tileset.colors[tile].empty();
    const int slot = colored ? std::ranges::find(TILE_COLORS, tileset.colors[tile]) - TILE_COLORS.begin() : 0;
    return slot | (tile >= SECOND_BANK_START ? IN_SECOND_BANK : 0);
  };
  Bank& bank =
      build_.bank(build_.third ? banks::THIRD_PALETTE_MAPS : banks::PALETTE_MAPS).label(tileset.id + ".colors");
  // Unlike the sheet, this map keeps the places of 0x60 to 0x7F, since it is looked up by tile
  // number.
  for (int tile = 0; tile < (build_.third ? SECOND_BANK_START : 0) + BANK_TILES; tile += 2)
    bank.byte(nibble(tile + 1) << 4 | nibble(tile));
}

// "step NAME [TILE [PICTURE FRAMES]]", one for each frame of the screen.
void Tilesets::writeAnimation(const Section& entry) {
  // The strips go in first, each under a label of its own, and the list of steps behind them.
  Bank& bank = build_.bank(banks::TILE_ANIMATIONS);
  const std::vector<Line> steps = entry.all("step");
  // Tile 3 becomes 0x9030. A step that names no tile gets 0.
  const auto memoryOf = [](const Line& step) {
    return step.size() > 2 ? TILE_MEMORY + step.number(2, 0, 127) * int{TILE_BYTES} : 0;
  };
  const auto pairOf = [&](const Line& step) { return entry.name() + ".strip" + std::to_string(step.place); };
  for (const Line& step : steps) {
    if (step.size() <= 3) continue;
    // By the time here() is asked, the first word is written, so 2 more skips the pointer itself.
    // A pair at 0x4100 points to its frames at 0x4104.
    bank.label(pairOf(step)).word(memoryOf(step)).word(bank.here().address + 2);
    bank.bytes(twoBitTiles(build_.gallery.sheet(step.word(3), 1, step.number(4, 4, 5))));
  }
  bank.label(entry.name() + ".animation");
  for (const Line& step : steps) {
    // A step is two words, what it works on and its routine. With a picture the first is the
    // address of the pair above, otherwise the tile's own.
    step.size() > 3 ? bank.pointer(pairOf(step)) : bank.word(memoryOf(step));
    bank.pointer(ANIMATION_STEPS[step.choice(1, ANIMATION_STEPS)]);
  }
  bank.word(0).pointer(ANIMATION_STEPS.front());
}

void Tilesets::writeRoofs() {
  const IdList& roofs = build_.names["roofs"];
  Bank& bank = build_.bank(banks::WORLD).table("Roofs");
  for (const std::string& roof : roofs.names())
    bank.bytes(twoBitTiles(build_.gallery.sheet(roofPicture(roof), ROOF_SIDE, ROOF_SIDE)));
  // Groups count from 1, so a byte without a roof stands before the first group's.
  Bytes byGroup{NO_ROOF};
  for (const IdList& group : build_.names.groups())
    byGroup.push_back(roofs.has(group.heading().word(1)) ? roofs.number(group.heading(), 1) : NO_ROOF);
  // Groups the names do not reach get no roof, and the table has 27 bytes in any case.
  byGroup.resize(1 + GROUPS, NO_ROOF);
  bank.table("MapGroupRoofs").bytes(byGroup);
}

// A group without a roof of its own keeps the one from cuttingRules. On a sheet 16 tiles wide,
// tile 0x0A is at column 10 of the first row and 0x12 at column 2 of the second.
void Tilesets::layRoof(Tileset& tileset, const std::string& group) const {
  if (!build_.names["roofs"].has(group)) return;
  const Picture roof = build_.gallery.sheet(roofPicture(group), ROOF_SIDE, ROOF_SIDE);
  const int columns = tileset.sheet.width / TILE_PIXELS;
  for (int at = 0; at < ROOF_SIDE * ROOF_SIDE; at++) {
    paste(tileset.sheet, roofTile(roof, at), (FIRST_ROOF_TILE + at) % columns * TILE_PIXELS,
          (FIRST_ROOF_TILE + at) / columns * TILE_PIXELS);
  }
}

void Tilesets::write() {
  // Each step's name gets its own address, holding a routine that returns at once, for the lists
  // of writeAnimation to point at.
  for (size_t at = 0; at < ANIMATION_STEPS.size() - (build_.third ? 0 : THIRD_EDITIONS_STEPS); at++)
    build_.bank(banks::TILE_ANIMATIONS).table(ANIMATION_STEPS[at]).byte(RETURN_INSTRUCTION);
  for (size_t at = 0; at < cutters_.size(); at++) {
    const Tileset tileset = cutters_[at].tileset();
    writeGraphics(tileset);
    writePaletteMap(tileset);
    if (entries_[at]->find("step")) writeAnimation(*entries_[at]);
    for (const Line& map : entries_[at]->all("map")) build_.put(map.word(1), cutters_[at].tilesOf(map.word(2)[0], map));
  }
  Bank& bank = build_.bank(banks::WORLD).table("Tilesets");
  std::vector<const Section*> rows = entries_;
  // The copy of the first entry moves tileset 1 to row 1, so a number from the id list finds its
  // row directly. There must be at least one tileset.
  rows.insert(rows.begin(), rows.front());  // row 0 is no tileset's
  for (const Section* entry : rows) {
    for (const char* part : {".sheet", ".blocks", ".collisions"})
      bank.bankOf(entry->name() + part).farPointer(entry->name() + part);
    // The animation and the colors go without a bank byte, because each kind lies in one fixed
    // bank. The three parts above may land anywhere and carry theirs.
    entry->find("step") ? bank.farPointer(entry->name() + ".animation") : bank.word(0);
    bank.word(0).farPointer(entry->name() + ".colors");
  }
  writeRoofs();
}

}  // namespace kirvane::cartridge::gen2
