/*
 * Cuts the pieces of a tileset into numbered tiles, and the plans of maps into numbered blocks of
 * those tiles. The constructor settles the tiles: given and fixed numbers first, then the rest by
 * picture and role, then colours, which may still change a piece's numbers. Blocks build on the
 * finished numbers and are added as blockAt meets new ones. tileset() copies the state of that
 * moment, so it has to be called after the maps are read if their blocks are to be in it.
 */
#include "TileCutter.h"

#include <algorithm>

namespace kirvane::cartridge {
namespace {

constexpr int SHEET_COLUMNS = 16;
constexpr int TELLING_QUARTER = 2;  // the lower left tile tells what a cell is

// Fills gaps before it goes on at the end: with 0, 1 and 3 taken, it gives 2.
template <class Thing>
int firstFree(const std::map<int, Thing>& taken) {
  int number = 0;
  while (taken.contains(number)) number++;
  return number;
}

Picture tileOf(const Piece& piece, int x, int y) {
  return piece.picture.part(x * TILE_PIXELS, y * TILE_PIXELS, TILE_PIXELS, TILE_PIXELS);
}

// Of one of a piece's tiles, which are counted cell by cell, in its picture.
std::pair<int, int> placeOf(const Piece& piece, int at) {
  // In a piece two cells wide, tile 6 is quarter 2 of cell 1, which lies at x = 2, y = 1 in tiles.
  int cell = at / 4, quarter = at % 4;
  return {cell % piece.columns() * 2 + quarter % 2, cell / piece.columns() * 2 + quarter / 2};
}

Plan blockPlan(char letter) {
  return Plan(2, std::string(2, letter));
}

}  // namespace

TileCutter::TileCutter(const Section& entry, const std::vector<Section>& pieces, const CuttingRules& rules)
    : heading_(entry.heading),
      tileCount_(rules.tileCount),
      blockCount_(rules.blockCount),
      outdoors_(entry.find("outdoors")) {
  for (const auto& [number, picture] : rules.givenTiles) tiles_[number] = {picture, Role::solid};
  if (const Line* animation = entry.find("animation")) animation_ = animation->choice(1, TILE_ANIMATIONS);
  // All fixed tiles are placed before any piece is cut, or a tile without a number of its own
  // could take one of theirs.
  for (const Section& section : pieces) {
    Piece piece(section, rules.kinds);
    if (!pieces_.emplace(piece.letter, piece).second) section.heading.fail("another piece has this letter");
    placeFixedTiles(piece);
  }
  // Tiles with a meaning come first, so that the others can share them whatever they mean.
  for (const auto& [letter, piece] : pieces_) cutTiles(piece, true);
  for (const auto& [letter, piece] : pieces_) cutTiles(piece, false);
  // Goes by the order of the source, not of the letters: the first piece to use a tile settles its
  // colour, and later ones that want another get a copy.
  for (const Section& section : pieces) colorTiles(pieces_.at(section.heading.word(1)[0]));
  // Comes after the colours, because a block holds tile numbers and these may have changed until
  // now.
  for (const auto& [letter, piece] : pieces_) {
    if (piece.fixedBlock) fixBlock(*piece.fixedBlock, blockPlan(letter));
  }
  checkRoles();
}

// The tile takes the role of the cell it lies in: tile x = 3, y = 1 of a piece two cells wide
// belongs to cell 1.
void TileCutter::placeFixedTiles(const Piece& piece) {
  for (const auto& [x, y, number] : piece.fixedTiles) {
    Tile tile{tileOf(piece, x, y), piece.roles[y / 2 * piece.columns() + x / 2]};
    if (!tiles_.emplace(number, tile).second) piece.heading.fail("another tile has this number");
  }
}

void TileCutter::cutTiles(const Piece& piece, bool tellingOnes) {
  std::vector<uint8_t>& numbers = pieceTiles_[piece.letter];
  numbers.resize(piece.roles.size() * 4);
  for (size_t at = 0; at < numbers.size(); at++) {
    int cell = at / 4, quarter = at % 4;
    // Each call fills only its own share of the numbers, so both calls are needed before the piece
    // can be used.
    if ((quarter == TELLING_QUARTER) != tellingOnes) continue;
    auto [x, y] = placeOf(piece, at);
    numbers[at] = numberOf(tileOf(piece, x, y), tellingOnes ? std::optional(piece.roles[cell]) : std::nullopt);
  }
}

void TileCutter::colorTiles(const Piece& piece) {
  std::vector<uint8_t>& numbers = pieceTiles_[piece.letter];
  for (size_t at = 0; at < numbers.size(); at++) {
    auto [x, y] = placeOf(piece, at);
    numbers[at] = inColor(numbers[at], piece.colors[y * piece.columns() * 2 + x], piece);
  }
}

// A tile that is wanted in a second colour is copied.
uint8_t TileCutter::inColor(uint8_t number, const std::string& color, const Piece& piece) {
  // This reference stays good when a copy is added below, as a map does not move its entries.
  Tile& drawn = tiles_.at(number);
  if (!drawn.color) drawn.color = color;
  if (drawn.color == color) return number;
  for (const auto& [other, tile] : tiles_) {
    // The role must match too, or a cell could change its meaning with its colour.
    if (tile.picture == drawn.picture && tile.role == drawn.role && tile.color == color) return other;
  }
  int spare = firstFree(tiles_);
  if (spare >= tileCount_)
    piece.heading.fail("no number is left for a tile in " + color + " that another piece has in " + *drawn.color);
  tiles_[spare] = {drawn.picture, drawn.role, color};
  return spare;
}

// With a role, only a tile of the same picture and role will do. Without one, the first tile with
// the picture is taken, whatever its role, and a new tile is solid.
uint8_t TileCutter::numberOf(const Picture& picture, std::optional<Role> role) {
  for (const auto& [number, tile] : tiles_) {
    if (tile.picture == picture && role.value_or(tile.role) == tile.role) return number;
  }
  int number = firstFree(tiles_);
  if (number >= tileCount_) heading_.fail("the pieces need more than " + std::to_string(tileCount_) + " tiles");
  tiles_[number] = {picture, role.value_or(Role::solid)};
  return number;
}

void TileCutter::checkRoles() const {
  Tileset made = tileset();
  if (made.tilesOf(Role::grass).size() > 1) heading_.fail("a tileset has one grass tile at most");
  if (made.tilesOf(Role::counter).size() > 3) heading_.fail("a tileset has three counter tiles at most");
  if (made.roles.front() == Role::door) heading_.fail("tile 0 ends the list of doors, so it cannot be one");
}

// `user` is the line to blame when the letter is unknown.
const Piece& TileCutter::piece(char letter, const Line& user) const {
  auto found = pieces_.find(letter);
  if (found == pieces_.end()) user.fail(std::string("the tileset has no piece ") + letter);
  return found->second;
}

// Asks the lower left tile: cell 3, 5 gives tile 6, 11, whose quarter is 1 * 2 + 0 = 2, the
// telling one.
Role TileCutter::roleAt(const Plan& plan, int x, int y) const {
  return tiles_.at(tileAt(plan, x * 2, y * 2 + 1)).role;
}

std::vector<uint8_t> TileCutter::tilesOf(char letter, const Line& user) const {
  const Piece& whole = piece(letter, user);
  const std::vector<uint8_t>& byCells = pieceTiles_.at(letter);
  std::vector<uint8_t> tiles(byCells.size());
  for (size_t at = 0; at < tiles.size(); at++) {
    const auto [x, y] = placeOf(whole, at);
    // pieceTiles_ runs cell by cell, four tiles to each; here they are put row by row across the
    // whole piece.
    tiles[y * 2 * whole.columns() + x] = byCells[at];
  }
  return tiles;
}

// Each tile finds its own cell of the picture, since the four quarters of a joining piece may come
// from different frames. The letter must be known.
uint8_t TileCutter::tileAt(const Plan& plan, int tileX, int tileY) const {
  char letter = plan[tileY / 2][tileX / 2];
  int cell = pieces_.at(letter).cellShownAt(plan, tileX, tileY);
  return pieceTiles_.at(letter)[cell * 4 + tileY % 2 * 2 + tileX % 2];
}

TileCutter::CutBlock TileCutter::cutBlock(const Plan& plan, int x, int y) const {
  Block block;
  for (size_t at = 0; at < block.size(); at++) block[at] = tileAt(plan, x * 4 + at % 4, y * 4 + at / 4);
  BlockKinds kinds;
  for (size_t at = 0; at < kinds.size(); at++) {
    const int cellX = x * 2 + at % 2, cellY = y * 2 + at / 2;
    const Piece& shown = pieces_.at(plan[cellY][cellX]);
    // A cell has one kind, so its upper left tile is asked for all four.
    kinds[at] = shown.kinds[shown.cellShownAt(plan, cellX * 2, cellY * 2)];
  }
  return {block, kinds};
}

void TileCutter::fixBlock(uint8_t number, const Plan& plan) {
  blocks_[number] = cutBlock(plan, 0, 0);
}

// The line gives the number as word 1 and the two rows from word 2. The letters are checked here
// because cutBlock looks them up without a line to report.
void TileCutter::pinBlock(const Line& line) {
  const Plan plan = line.from(2);
  if (plan.size() != 2 || plan[0].size() != 2 || plan[1].size() != 2) line.fail("a block is two rows of two letters");
  for (char letter : plan[0] + plan[1]) piece(letter, line);
  if (blocks_.contains(line.number(1))) line.fail("another block has this number");
  fixBlock(line.number(1), plan);
  pinned_.insert(line.number(1));
}

// A block with something to fell also needs the block that is left, so each such cell is cleared
// in a copy of the plan and cut again. With two trees this makes up to four blocks: both standing,
// either one, and none. What felling leaves must in the end be a piece that is not felled itself,
// or this would not stop.
uint8_t TileCutter::blockAt(const Plan& plan, int x, int y) {
  const uint8_t number = numberOf(cutBlock(plan, x, y));
  for (int cell = 0; cell < 4; cell++) {
    const int column = x * 2 + cell % 2, row = y * 2 + cell / 2;
    const Piece& standing = pieces_.at(plan[row][column]);
    if (!standing.felled) continue;
    Plan cleared = plan;
    cleared[row][column] = piece(*standing.felled, standing.heading).letter;
    trees_.insert({number, cell % 2, cell / 2, blockAt(cleared, x, y)});
  }
  return number;
}

// Blocks are the same only if both tiles and kinds agree, so two that look alike can have
// different numbers.
uint8_t TileCutter::numberOf(const CutBlock& block) {
  for (const auto& [number, known] : blocks_) {
    if (known == block) return number;
  }
  int number = firstFree(blocks_);
  if (number >= blockCount_) heading_.fail("the maps need more than " + std::to_string(blockCount_) + " blocks");
  blocks_[number] = block;
  return number;
}

// The plan holds this letter alone and goes on beyond its edge, so a piece that joins itself shows
// its inside.
uint8_t TileCutter::blockOf(char letter) {
  return blockAt(blockPlan(letter), 0, 0);
}

Tileset TileCutter::tileset() const {
  if (tiles_.empty()) heading_.fail("a tileset needs pieces");
  Tileset made{heading_.word(0), animation_};
  made.trees = trees_;
  made.pinned = pinned_;
  made.outdoors = outdoors_;
  // Reaches up to the highest number in use; numbers left out below it are solid and keep shade 0
  // in the sheet.
  made.roles.resize(tiles_.rbegin()->first + 1, Role::solid);
  made.colors.resize(made.roles.size());
  made.sheet.width = SHEET_COLUMNS * TILE_PIXELS;
  made.sheet.height = (tiles_.rbegin()->first / SHEET_COLUMNS + 1) * TILE_PIXELS;
  made.sheet.shades.resize(made.sheet.width * made.sheet.height);
  for (const auto& [number, tile] : tiles_) {
    made.roles[number] = tile.role;
    made.colors[number] = tile.color.value_or("");
    // Tile 18 is in row 1, column 2: (1 * 128 + 2) * 8 = 1040, which is pixel row 8, column 16.
    int corner = (number / SHEET_COLUMNS * made.sheet.width + number % SHEET_COLUMNS) * TILE_PIXELS;
    for (int y = 0; y < TILE_PIXELS; y++) {
      std::copy_n(&tile.picture.shades[y * TILE_PIXELS], TILE_PIXELS,
                  &made.sheet.shades[corner + y * made.sheet.width]);
    }
  }
  for (const auto& [number, block] : blocks_) {
    // The numbers come in rising order, so this only ever grows the list, and a skipped number
    // keeps an empty entry that holds the place of those behind it.
    made.blocks.resize(number + 1);
    made.kinds.resize(number + 1);
    std::tie(made.blocks[number], made.kinds[number]) = block;
  }
  return made;
}

}  // namespace kirvane::cartridge
