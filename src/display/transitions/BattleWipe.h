#pragma once
#include <string>

#include "base/Value.h"
#include "display/FrameRects.h"

namespace kirvane {

// The black figure that covers the view before a battle. Its tiles are those of the letterbox, carried on to the edges.
struct BattleWipe {
  std::string style;
  double progress = 0;  // all is black at 1

  void draw(const Rect& view, const Placed& letterbox, const Table& data) const;
  void drawClassic(const Table& data) const;  // into a canvas of 160 by 144, on whole pixels
};

}  // namespace kirvane
