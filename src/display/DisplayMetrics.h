#pragma once
#include "host/Geometry.h"

namespace kirvane {

// The classic screen, in game pixels.
constexpr Size CLASSIC_SCREEN{160, 144};

// Units go to pixels and back, and may come out this far off. Rounding must not make a whole pixel of that.
constexpr double HAIR = 1e-7;

// What the game has to draw on at this moment. A pixel is one of the framebuffer; a unit is what positions are given
// in, and on dense displays it is more than a pixel, by a fraction that differs between the axes.
struct DisplayMetrics {
  Size window;       // in units: the game viewport's rectangle, which mostly is the whole window
  Size pixels;       // of the view: all of that, or what a controller skin cuts out of it
  Point dpi{1, 1};   // pixels in a unit
  Point origin;      // of the view, in pixels
  bool cut = false;  // by a skin

  static DisplayMetrics measure();
  // Whole pixels for each game pixel of this surface, at least 1.
  int fitScale(Size surface) const;
  // By how many pixels a picture stands above the middle of a view of this height.
  int lift(int viewHeight, int pictureHeight) const;
  Rect inUnits(const Rect& rect) const {
    return {rect.x / dpi.x, rect.y / dpi.y, rect.width / dpi.x, rect.height / dpi.y};
  }
};

Point pixelsPerUnit(Size units, Size pixels);  // 1 on an axis without a length
// Where an edge falls inside a pixel, all of that belongs to it: a gap would show what lies behind.
Rect roundedOutward(const Rect& units, Point pixelsPerUnit = {1, 1});
int wholeTimes(Size picture, Size room);  // how many times as large it still fits, at least 1

}  // namespace kirvane
