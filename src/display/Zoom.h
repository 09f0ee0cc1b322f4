#pragma once
#include <optional>
#include <string>

#include "base/Value.h"
#include "host/Geometry.h"

namespace kirvane {

// How many screen pixels one pixel of the world takes. It is kept as whole steps from the window's fit scale, so a
// resized window keeps its zoom, and it changes nothing but the picture.
class Zoom {
 public:
  static inline int offset = 0;  // below 0 zoomed out; it may lie outside the range, which applies when it is used
  static inline bool allowSurvey = true;

  struct Range {
    int low = 0, high = 0;
    bool operator==(const Range&) const = default;
  };
  static Range offsetRange(int fitScale);
  static double scale(int fitScale);  // a whole number, a half or a quarter
  static int clampOffset(int wanted, int fitScale);

  // These change the offset and give it.
  static int step(int delta, int fitScale);
  static int cycle(int fitScale);  // one step closer, and from the closest to the widest
  // One step of an options row, which wraps and is stored. Without a fit scale the window's stands in.
  static int nudgeOptions(Table options, int direction = 1, std::optional<int> fitScale = std::nullopt);
  static void reset() { offset = 0; }
  static void applyOptions(const Table& options);

  static int windowFitScale();
  static std::string offsetLabel(const Value& stored);  // "FIT", "OUT2", "IN3"
  static Size viewSize(int fitScale, Size box);         // the world pixels under a box of game pixels
  static Size fillViewSize(double scale, Size window);  // the world pixels that fill a window

  // Whether the player may change the view now: only while walking freely. Both are faces.
  static bool gateOK(const Table& top, const Table& overworld);
};

}  // namespace kirvane
