#pragma once
#include <epoxy/gl.h>

#include "host/graphics/Image.h"

namespace kirvane {

// What the handles of a picture or canvas share. Its first row is the top one.
struct Texture {
  // Without pixels it is a canvas, and transparent. Raises when the graphics card refuses.
  Texture(Size units, Size inPixels, const Pixel* content, Filter firstFilter);
  ~Texture() { release(); }
  Texture(const Texture&) = delete;

  bool usable() const;
  void release();
  void setFilter(Filter wanted);
  void setWrap(Wrap across, Wrap down);

  Size size, pixels;
  Filter filter;
  GLuint name = 0, framebuffer = 0;

 private:
  unsigned context_;
};

}  // namespace kirvane
