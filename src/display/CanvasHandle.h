#pragma once
#include "base/Object.h"
#include "host/Image.h"

namespace kirvane {

// A canvas as mods hold it, with the methods getWidth, getHeight and getDimensions. It may outlive its canvas, and
// then every use raises.
class CanvasHandle : public Object {
 public:
  explicit CanvasHandle(Canvas canvas);
  static Value make(const Canvas& canvas);   // a new one; absent for none
  static Canvas canvasOf(const Value& any);  // none for what is no handle; it may have been released

 private:
  Canvas canvas_;
};

}  // namespace kirvane
