#pragma once
#include "base/Value.h"
#include "host/graphics/Image.h"
#include "ui/widgets/TileBox.h"

namespace kirvane::gen2 {

// A sheet of the cache whose tiles go by the numbers that the cartridge gives them. It is loaded once in a session, and
// one that is missing draws nothing. Its greys get their colours from a Chrome::Colors. Places are tiles.
class TileSheet {
 public:
  enum Flip { upright = 0, mirrored = 1, upsideDown = 2, turnedRound = 3 };

  explicit TileSheet(const Value& path, int firstTile = 0);
  explicit operator bool() const { return static_cast<bool>(image_); }
  const Image& image() const { return image_; }

  void draw(int tile, double tx, double ty, Flip flip = upright) const;
  void drawWhole(double tx, double ty) const;
  void fill(int tile, const TileBox& area) const;
  void drawRun(int firstTile, const TileBox& area) const;       // tiles that follow one another, row by row
  void drawMap(const Table& tiles, const TileBox& area) const;  // those of a list, row by row

 private:
  Image image_;
  int firstTile_;
};

}  // namespace kirvane::gen2
