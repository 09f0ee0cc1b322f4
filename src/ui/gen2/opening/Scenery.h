#pragma once
#include <functional>

#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// The background of a movie's act: a map of 32 tiles across, which goes round at its edges.
class Scenery {
 public:
  static Scenery ofBlocks(const Table& act);  // a grid of blocks of 2 by 2 tiles, all in the first palette
  static Scenery ofLayers(const Table& act);  // a tile map and a map of attributes

  struct View {
    Point corner{};                       // of the screen on the map, in pixels
    std::function<int(int row)> shift{};  // further to the right, for a row of the map's tiles
    int palettesShown = 8;                // the cells of later ones are left to the sky
    int skyShade = 0;                     // of the first palette
  };
  void draw(const std::vector<ShadePalette>& palettes, const View& view) const;
  void drawFront(const std::vector<ShadePalette>& palettes, const View& view) const;  // the cells that cover objects

 private:
  struct Cell {
    uint8_t tile = 0, attributes = 0;
  };
  explicit Scenery(const Table& act) : sheet_(act.get("tiles"_n)) {}
  void drawCells(const std::vector<ShadePalette>& palettes, const View& view, bool front) const;

  TileSheet sheet_;
  std::vector<Cell> cells_;
};

}  // namespace kirvane::gen2
