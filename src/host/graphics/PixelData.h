#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Result.h"

namespace kirvane {

struct Pixel {
  uint8_t red = 0, green = 0, blue = 0, alpha = 255;
  bool operator==(const Pixel&) const = default;
};

// A picture in memory, which any thread can make, read and change without a window. Its colours are plain: not
// multiplied by alpha, in no other colour space.
class PixelData {
 public:
  static constexpr int LARGEST_SIDE = 16384;
  PixelData() = default;
  PixelData(int width, int height, Pixel fill = {0, 0, 0, 0});  // raises outside 1 to LARGEST_SIDE
  int width() const { return width_; }
  int height() const { return height_; }
  // Outside the picture, `at` is transparent and `set` does nothing.
  Pixel at(int x, int y) const { return inside(x, y) ? pixels_[y * width_ + x] : Pixel{0, 0, 0, 0}; }
  void set(int x, int y, Pixel pixel) {
    if (inside(x, y)) pixels_[y * width_ + x] = pixel;
  }
  // Copies a part of another picture over this one, alpha included.
  void paste(const PixelData& source, int x, int y, int sourceX, int sourceY, int width, int height);
  std::span<const Pixel> pixels() const { return pixels_; }
  std::span<Pixel> pixels() { return pixels_; }
  bool operator==(const PixelData&) const = default;

  // The same picture always gives the same bytes.
  std::string encodePng() const;
  static Result<PixelData> decode(std::string_view bytes);  // of a PNG or a JPEG

 private:
  bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
  int width_ = 0, height_ = 0;
  std::vector<Pixel> pixels_;
};

}  // namespace kirvane
