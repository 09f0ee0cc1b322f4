#pragma once
#include "display/FrameRects.h"
#include "display/Surface.h"
#include "display/ZoneBlit.h"
#include "host/graphics/Mesh.h"
#include "render/LazyShader.h"

namespace kirvane {

// Draws the world canvas as the tilted ground. It is coloured first, while it is flat: zones are rectangles.
class TiltedGround {
 public:
  explicit TiltedGround(Surface::Maker make);
  void reserve(Size size) { coloured_.fit(size); }
  void release() { coloured_.release(); }
  // Into the current target, where the flat world would lie. False when the graphics card cannot.
  bool draw(const Canvas& world, const std::optional<PaletteZones>& zones, const Placed& flat, const Rect& box);

 private:
  void colour(const Canvas& world, const std::optional<PaletteZones>& zones);
  Surface coloured_;
  LazyShader shader_;
  Mesh mesh_;
};

}  // namespace kirvane
