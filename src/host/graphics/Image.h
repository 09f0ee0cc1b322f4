#pragma once
#include <memory>

#include "host/Geometry.h"
#include "host/graphics/PixelData.h"

namespace kirvane {

struct Texture;

enum class Filter { nearest, linear };
// What lies beyond a picture's edge: its outermost pixels, nothing, or the picture again.
enum class Wrap { clamp, transparent, repeat, mirroredRepeat };

// A picture in the memory of the graphics card. Copies of a handle stand for the same picture. Whoever releases it
// releases it for all of them: every later use raises Error, so a handle that a mod has kept does no harm.
class Image {
 public:
  Image() = default;  // none
  explicit Image(const PixelData& pixels, Filter filter = Filter::nearest);

  // There, and neither released nor lost with its window. Everything else here raises when it is not.
  explicit operator bool() const;
  int width() const;  // in the units it is drawn in: pixels, except for the canvases of Canvas::inWindowUnits
  int height() const;
  Size size() const { return {width(), height()}; }
  Filter filter() const;
  void setFilter(Filter filter);
  void setWrap(Wrap across, Wrap down);
  void setWrap(Wrap both) { setWrap(both, both); }
  // Writes over a part of the picture, whose top left corner is (x, y) in pixels. Raises when it doesn't fit.
  void paste(const PixelData& pixels, int x, int y);
  // Gives the memory back at once instead of with the last handle. Releasing twice is fine.
  void release();
  bool operator==(const Image&) const = default;

 protected:
  friend class Graphics;
  friend class Shader;
  explicit Image(std::shared_ptr<Texture> texture) : texture_(std::move(texture)) {}
  Texture& texture() const;
  std::shared_ptr<Texture> texture_;
};

// A picture that can be drawn into (Graphics::setTarget). It starts transparent. Colours drawn over transparency come
// out multiplied by their alpha: Blend::premultiplied draws such a canvas as it looks.
class Canvas : public Image {
 public:
  Canvas() = default;
  // Exactly this many pixels, whatever the display. Raises when the graphics card refuses the size.
  Canvas(int width, int height, Filter filter = Filter::nearest);
  // Sized in window units, with as many pixels as the window has there.
  static Canvas inWindowUnits(int width, int height, Filter filter = Filter::nearest);
  Size pixelSize() const;
  // What has been drawn so far. It waits for the graphics card, so not in every frame.
  PixelData read() const;

 private:
  Canvas(Size size, Size pixels, Filter filter);
};

}  // namespace kirvane
