/*
 * Implements the handles to pictures and canvases on the graphics card. Copies share one Texture,
 * and access goes through texture(), which raises if it is missing or no longer usable. Whatever
 * changes a texture first flushes the draws that still wait to use it, so that they show the
 * picture as it was when they were called.
 */
#include "host/graphics/Image.h"

#include "base/Value.h"
#include "host/Window.h"
#include "host/gl/DrawContext.h"
#include "host/gl/Texture.h"

namespace kirvane {

Image::Image(const PixelData& pixels, Filter filter) {
  const Size size{pixels.width(), pixels.height()};
  texture_ = std::make_shared<Texture>(size, size, pixels.pixels().data(), filter);
}

Image::operator bool() const {
  return texture_ && texture_->usable();
}

Texture& Image::texture() const {
  if (!*this) throw Error(texture_ ? "the picture has been released" : "there is no picture");
  return *texture_;
}

int Image::width() const {
  return texture().size.width;
}

int Image::height() const {
  return texture().size.height;
}

Filter Image::filter() const {
  return texture().filter;
}

void Image::setFilter(Filter filter) {
  // Besides comparing, this checks the handle, so texture_ can be used directly below. An
  // unchanged filter costs no flush.
  if (texture().filter == filter) return;
  DrawContext::current().flushIfUsing(*texture_);
  texture_->setFilter(filter);
}

void Image::setWrap(Wrap across, Wrap down) {
  DrawContext::current().flushIfUsing(texture());
  texture_->setWrap(across, down);
}

void Image::paste(const PixelData& pixels, int x, int y) {
  const Size room = texture().pixels;
  // Subtracting from the room, once x and y are known not to be negative, can't overflow as x +
  // width could. In a picture 512 wide, 20 pixels at x = 500 raise, since only 12 fit.
  if (x < 0 || y < 0 || pixels.width() > room.width - x || pixels.height() > room.height - y)
    throw Error("the pixels do not fit into the picture");
  DrawContext::current().flushIfUsing(*texture_);
  glBindTexture(GL_TEXTURE_2D, texture_->name);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, pixels.width(), pixels.height(), GL_RGBA, GL_UNSIGNED_BYTE,
                  pixels.pixels().data());
}

void Image::release() {
  // Returning early makes a second release harmless, also after the window has gone.
  if (!*this) return;
  DrawContext::current().flushIfUsing(*texture_);
  texture_->release();
}

Canvas::Canvas(Size size, Size pixels, Filter filter)
    : Image(std::make_shared<Texture>(size, pixels, nullptr, filter)) {}

Canvas::Canvas(int width, int height, Filter filter) : Canvas({width, height}, {width, height}, filter) {}

Canvas Canvas::inWindowUnits(int width, int height, Filter filter) {
  const Size units = Window::size(), pixels = Window::pixelSize();
  // A window of 800 units and 1600 pixels turns 100 units into 200 pixels. The clamp keeps
  // negative and huge results within what an int can hold before the cast.
  const auto inPixels = [](double length, int allUnits, int allPixels) {
    return static_cast<int>(std::clamp(std::round(length * allPixels / allUnits), 0.0, 1e9));
  };
  return {Size{width, height},
          Size{inPixels(width, units.width, pixels.width), inPixels(height, units.height, pixels.height)}, filter};
}

Size Canvas::pixelSize() const {
  return texture().pixels;
}

PixelData Canvas::read() const {
  // Called only to raise for a canvas that is missing or released.
  texture();
  return DrawContext::current().read(texture_);
}

}  // namespace kirvane
