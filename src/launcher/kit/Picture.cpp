#include "launcher/kit/Picture.h"

#include "host/Files.h"

namespace kirvane::kit {

namespace {

// The mean of what lies under a rectangle. Colours count by their alpha, or edges would turn dark.
Pixel meanUnder(const PixelData& source, const Rect& area) {
  double red = 0, green = 0, blue = 0, cover = 0;
  for (int y = static_cast<int>(area.y); y < area.bottom(); y++) {
    const double down = std::min(y + 1.0, area.bottom()) - std::max<double>(y, area.y);
    for (int x = static_cast<int>(area.x); x < area.right(); x++) {
      const Pixel pixel = source.at(x, y);
      const double weight = pixel.alpha * down * (std::min(x + 1.0, area.right()) - std::max<double>(x, area.x));
      red += pixel.red * weight, green += pixel.green * weight, blue += pixel.blue * weight, cover += weight;
    }
  }
  if (cover <= 0) return {0, 0, 0, 0};
  const auto byte = [](double value) { return static_cast<uint8_t>(std::min(255.0, value + 0.5)); };
  return {byte(red / cover), byte(green / cover), byte(blue / cover), byte(cover / (area.width * area.height))};
}

PixelData scaledDown(const PixelData& source, Size size) {
  const double across = 1.0 * source.width() / size.width, down = 1.0 * source.height() / size.height;
  PixelData scaled(size.width, size.height);
  for (int y = 0; y < size.height; y++)
    for (int x = 0; x < size.width; x++) scaled.set(x, y, meanUnder(source, {x * across, y * down, across, down}));
  return scaled;
}

}  // namespace

Picture Picture::load(const std::string& path) {
  return Picture(PixelData::decode(Files::game().read(path).valueOr("")).valueOr({}));
}

Picture& Picture::invert() {
  for (Pixel& pixel : pixels_.pixels())
    for (uint8_t* component : {&pixel.red, &pixel.green, &pixel.blue}) *component = 255 - *component;
  made_.clear();
  return *this;
}

Image Picture::sized(Size pixels) {
  constexpr size_t MOST_SIZES = 4;
  if (!*this) return {};
  pixels = {std::clamp(pixels.width, 1, pixels_.width()), std::clamp(pixels.height, 1, pixels_.height())};
  for (const Image& image : made_)
    if (image && image.size() == pixels) return image;
  if (made_.size() == MOST_SIZES) made_.erase(made_.begin());
  return made_.emplace_back(scaledDown(pixels_, pixels), Filter::linear);
}

void Picture::draw(const Rect& box, const Color& tint) {
  if (!*this || !Theme::shows(box)) return;
  const double height = std::min(box.height, box.width / aspect());
  const Rect at = centredIn(box, Theme::snap(height * aspect()), Theme::snap(height));
  const auto pixels = [](double units) { return static_cast<int>(std::lround(units * Theme::density())); };
  const Image image = sized({pixels(at.width), pixels(at.height)});
  Graphics::setColor(tint);
  Graphics::draw(image, {Theme::snap(at.x), Theme::snap(at.y), at.width / image.width(), at.height / image.height()});
  Graphics::setColor(WHITE);
}

}  // namespace kirvane::kit
