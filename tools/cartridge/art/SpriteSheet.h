// A sheet of tiles for the console's sprites. Pictures are cut into it, and a tile that it has already, mirrored or
// not, is not kept again.
#pragma once
#include <optional>

#include "Picture.h"

namespace kirvane::cartridge {

class SpriteSheet {
 public:
  // One tile of a picture, and where its top left corner lies from the picture's middle.
  struct Piece {
    int x = 0, y = 0, tile = 0;
    bool xFlip = false, yFlip = false;
  };

  explicit SpriteSheet(int tiles) : tiles_(tiles) {}
  void fix(int number, const Picture& tile) { tiles_.at(number) = tile; }  // before anything is added
  // Into the first free tiles. Blank ones are left out. None when there is no room.
  std::optional<std::vector<Piece>> add(const Picture& picture);
  Picture column() const;  // all tiles, one below the other

 private:
  std::optional<Piece> find(const Picture& tile) const;
  std::vector<std::optional<Picture>> tiles_;
};

}  // namespace kirvane::cartridge
