#pragma once
#include "render/ImageHandle.h"

namespace kirvane {

// A picture that mods hold and that can be drawn into.
class CanvasHandle : public ImageHandle {
 public:
  explicit CanvasHandle(Canvas canvas);
  static Value make(const Canvas& canvas);   // a new one; absent for none
  static Canvas canvasOf(const Value& any);  // none for what is no handle; it may have been released

 private:
  Canvas canvas_;
};

}  // namespace kirvane
