// Pictures modelled from rounded lumps. Each gets a black outline and is lit from the upper left, as the drawn ones
// are.
#pragma once
#include <vector>

#include "Picture.h"

namespace kirvane::cartridge {

struct Spot {
  double x = 0, y = 0;
  double radius = 0;
};

// All that lies within one of the outlines or discs.
struct Lump {
  std::vector<std::vector<Spot>> outlines;
  std::vector<Spot> discs;
};

// Many spots along a smooth curve through these few, at most half a pixel apart.
std::vector<Spot> curveThrough(const std::vector<Spot>& spots, bool closed);

class Clay {
 public:
  struct Patch {
    Lump lump;
    int shade = 0;
  };

  explicit Clay(int side) : picture_{side, side, std::vector<uint8_t>(side * side)} {}

  // Lays a lump over what is there. Its patches have no outline, and end where it ends.
  void model(const Lump& lump, int shade, const std::vector<Patch>& patches);
  void stroke(const std::vector<Spot>& path, int shade);
  void put(int x, int y, int shade);
  const Picture& picture() const { return picture_; }

 private:
  Picture picture_;
};

}  // namespace kirvane::cartridge
