#pragma once
#include "world/gen2/picture/Ground.h"

namespace kirvane::gen2 {

// What lies around the maps, by the option `voidFill`: one block over and over on their grid, or black. Where the
// player crosses to a map with another border, "fade" lets the old one dissolve.
class BorderFill {
 public:
  static constexpr int DISSOLVE_FRAMES = 30;
  void draw(Ground* ground, std::string_view voidFill, Point camera, Size view, int64_t frame);
  void mapChanged(bool overSeam, int64_t frame);

 private:
  Image shown_, dissolving_;
  int64_t dissolvingSince_ = 0;
};

}  // namespace kirvane::gen2
