// A thing that maps are put together from, such as a tree, a house or a stretch of path, and the letter that stands for
// it in their plans.
#pragma once
#include <optional>

#include "Picture.h"
#include "Tileset.h"

namespace kirvane::cartridge {

// The letters of a map, one for each cell.
using Plan = std::vector<std::string>;

struct Piece {
  // Where kinds are given, its cells are of those and have no roles. The first is what a cell is if nothing is said.
  explicit Piece(const Section& section, const std::vector<std::string>& kindNames = {});

  // A tile that the engine knows by its number. Counted in tiles of the picture.
  struct FixedTile {
    int x, y;
    uint8_t number;
  };

  Line heading;
  char letter;
  Picture picture;
  std::vector<Role> roles;  // of the picture's cells, row by row
  std::vector<int> kinds;   // likewise, as positions among their names
  // Of its tiles, row by row: names of data/colors.txt, and empty for the tileset's first.
  std::vector<std::string> colors;
  // With these letters the piece grows together. Its picture then is frames, one below the other.
  std::string joins;
  std::vector<FixedTile> fixedTiles;
  std::optional<uint8_t> fixedBlock;  // the number of the block that is all this piece
  std::string carries;                // of an arrow its direction, of a plate that ends a ride "nowhere"
  std::optional<char> felled;         // of a tree: the letter of what CUT leaves

  int columns() const { return picture.width / CELL_PIXELS; }
  int rows() const { return picture.height / CELL_PIXELS; }
  // Which cell of the picture shows at a tile of the plan, where this piece's letter stands. Each tile chooses for
  // itself.
  int cellShownAt(const Plan& plan, int tileX, int tileY) const;
  // Whether some of the picture that shows at this cell of the plan has no room to the right or below.
  bool isCutOffAt(const Plan& plan, int x, int y) const;
};

}  // namespace kirvane::cartridge
