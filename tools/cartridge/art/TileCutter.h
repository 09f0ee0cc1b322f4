// Makes a tileset: cuts its pieces into tiles and the plans of its maps into blocks, keeping each that looks alike
// once.
#pragma once
#include "Piece.h"

namespace kirvane::cartridge {

// What a generation's tilesets allow. Unless said otherwise, the first one's.
struct CuttingRules {
  int tileCount = 255;  // the number above ends the cartridge's lists of tiles
  int blockCount = 256;
  std::vector<std::string> kinds;  // what a cell can be, where that is told by its block and not by a tile
  std::map<int, Picture> givenTiles;
};

class TileCutter {
 public:
  // `entry` is the tileset's section of tilesets.txt.
  TileCutter(const Section& entry, const std::vector<Section>& pieces, const CuttingRules& rules = {});

  // An unknown letter is blamed on the line that uses it.
  const Piece& piece(char letter, const Line& user) const;
  std::vector<uint8_t> tilesOf(char letter, const Line& user) const;  // row by row
  Role roleAt(const Plan& plan, int x, int y) const;
  // The number of the block at that place of the plan, counted in blocks.
  uint8_t blockAt(const Plan& plan, int x, int y);
  uint8_t blockOf(char letter);
  // Gives a number to the block of a plan of four cells. Before any map is cut.
  void fixBlock(uint8_t number, const Plan& plan);
  // The same for a line "block NUMBER ab cd", which gives the letters of its two rows.
  void pinBlock(const Line& line);
  Tileset tileset() const;

 private:
  struct Tile {
    Picture picture;
    Role role;
    std::optional<std::string> color;  // none until the first piece that shows it has named one
  };

  using CutBlock = std::pair<Block, BlockKinds>;

  void placeFixedTiles(const Piece& piece);
  void cutTiles(const Piece& piece, bool tellingOnes);
  void colorTiles(const Piece& piece);
  uint8_t inColor(uint8_t number, const std::string& color, const Piece& piece);
  uint8_t numberOf(const Picture& picture, std::optional<Role> role);
  uint8_t tileAt(const Plan& plan, int tileX, int tileY) const;
  CutBlock cutBlock(const Plan& plan, int x, int y) const;
  uint8_t numberOf(const CutBlock& block);
  void checkRoles() const;

  Line heading_;
  int tileCount_, blockCount_;
  int animation_ = 0;
  bool outdoors_;
  std::set<int> pinned_;
  std::map<char, Piece> pieces_;
  std::map<char, std::vector<uint8_t>> pieceTiles_;  // for each cell of a piece its four tiles, row by row
  std::map<int, Tile> tiles_;
  std::map<int, CutBlock> blocks_;
  std::set<Tree> trees_;
};

}  // namespace kirvane::cartridge
