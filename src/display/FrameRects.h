#pragma once
#include "base/Value.h"
#include "display/DisplayMetrics.h"

namespace kirvane {

// A picture at its place in the window.
struct Placed {
  Size source;          // in its own pixels
  double scale = 1;     // pixels of the framebuffer for each of them
  Rect pixels;          // on whole ones
  Rect rect;            // the same in units
  Point unitsPerPixel;  // of the picture
  Placement placement() const { return {rect.x, rect.y, unitsPerPixel.x, unitsPerPixel.y}; }
};

// Where things go in the window in this frame.
struct FrameRects : DisplayMetrics {
  static constexpr double SMALLEST_SCALE = 0.25, LARGEST_SCALE = 256;  // that mods may ask for

  Rect view;         // in units
  int lifted = 0;    // pixels
  Placed letterbox;  // the interface at the fit scale
  Placed ui;         // where it is really drawn: smaller over a zoomed-out world, larger when it fills the view

  FrameRects() = default;
  FrameRects(const DisplayMetrics& metrics, Size surface, int fit, int uiScale, bool uiFill);
  Placed centred(Size source, double scale) const;  // in the view, and lifted
  Rect clipToView(const Rect& rect) const { return intersection(rect, view); }

  // As mods get it: all of it, the window and the letterbox in short names, and the same in long ones.
  Table record() const;
  Table fitRecord() const;
  Table gameRecord() const;
  Table withView(const Table& record) const;
  // Takes the view and the places of letterbox and interface from such a record, each when it makes sense.
  void adopt(const Table& record);
};

// What a composed frame tells those who draw over it.
struct FrameGeometry {
  FrameRects rects;
  bool composedByMod = false;
  Table record() const;  // the argument of "render.hud"
};

}  // namespace kirvane
