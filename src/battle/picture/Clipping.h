#pragma once
#include "host/graphics/Graphics.h"

namespace kirvane {

// For as long as it lives, drawing keeps inside this rectangle, and inside whatever it was kept to before.
class Clipping {
 public:
  explicit Clipping(const Rect& rect) : before_(Graphics::scissor()) {
    Graphics::setScissor(before_ ? intersection(*before_, rect) : rect);
  }
  ~Clipping() { Graphics::setScissor(before_); }
  Clipping(const Clipping&) = delete;

 private:
  std::optional<Rect> before_;
};

}  // namespace kirvane
