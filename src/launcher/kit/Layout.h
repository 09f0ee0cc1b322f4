#pragma once
#include "host/Geometry.h"

namespace kirvane::kit {

// The sizes of one frame, in window units.
struct Metrics {
  double s = 1;                         // every size of the design is multiplied by it
  double W = 0, H = 0;                  // the window
  double x = 0, top = 0, w = 0, h = 0;  // its safe area
  double contentX = 0, contentW = 0;
  double pad = 0, gap = 0, colGap = 0;
  double btnH = 0, tapMin = 0, chip = 0, railH = 0, logoH = 0;
  bool twoCol = false;

  double px(double designed) const { return std::floor(designed * s); }
  Rect frame() const { return {x, top, w, h}; }
};

class Layout {
 public:
  static Metrics metrics(double widestContent);  // for the window as it is now

  // Places things from the right edge leftwards: each call takes a width and gives its x.
  static auto rightCluster(double x, double w, double gap) {
    return [edge = x + w + gap, gap](double width) mutable { return edge -= width + gap; };
  }
};

}  // namespace kirvane::kit
