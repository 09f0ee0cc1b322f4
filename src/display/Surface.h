#pragma once
#include <functional>

#include "base/Value.h"
#include "host/graphics/Image.h"

namespace kirvane {

// A canvas that is kept from frame to frame while its size holds. The old one is given back before a new one is made:
// an easing tilt asks for another size in every frame.
class Surface {
 public:
  using Maker = std::function<Canvas(Size, Filter)>;
  static Canvas inPixels(Size size, Filter filter);  // one texel for each pixel asked for, on any display
  static Canvas inWindowUnits(Size size, Filter filter);

  Surface(Maker make, Filter filter) : make_(std::move(make)), filter_(filter) {}
  ~Surface() { release(); }
  Surface(const Surface&) = delete;

  const Canvas& fit(Size size);  // raises when the graphics card refuses
  void release();
  const Canvas& canvas() const { return canvas_; }
  const Value& handle();  // for mods, the same for as long as the canvas is; absent without one

 private:
  Maker make_;
  Filter filter_;
  Canvas canvas_;
  Point density_;
  Value handle_;
};

}  // namespace kirvane
