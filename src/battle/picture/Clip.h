#pragma once
#include "host/Graphics.h"

namespace kirvane {

// For as long as it lives, drawing keeps inside this rectangle, and inside whatever it was kept to before.
class Clip {
 public:
  explicit Clip(const Rect& rect) : before_(Graphics::scissor()) {
    Graphics::setScissor(before_ ? intersection(*before_, rect) : rect);
  }
  ~Clip() { Graphics::setScissor(before_); }
  Clip(const Clip&) = delete;

 private:
  std::optional<Rect> before_;
};

}  // namespace kirvane
