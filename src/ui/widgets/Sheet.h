#pragma once
#include <string>

#include "host/graphics/Image.h"

namespace kirvane {

// A picture of the cache that a page is decorated with, whole or cut into cells that are counted row by row from 0.
// It is loaded once in a session. One that is missing draws nothing.
class Sheet {
 public:
  explicit Sheet(const std::string& path, Size cell = {8, 8});
  explicit operator bool() const { return static_cast<bool>(image_); }
  const Image& image() const { return image_; }

  // These leave white as the colour.
  void draw(Point at) const;
  void drawCell(int number, Point at) const;

  // The cells that a box is framed with.
  struct Frame {
    int topLeft, top, topRight, left, right, bottomLeft, bottom, bottomRight;
  };
  void drawFrame(const Frame& frame, const Rect& around) const;  // along the inside of its edge

 private:
  Image image_;
  Size cell_;
};

}  // namespace kirvane
