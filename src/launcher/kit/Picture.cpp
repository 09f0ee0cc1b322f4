/*
 * Decodes pictures and draws them from copies scaled down to the pixels they cover. `draw` turns
 * its box into a size in pixels, and `sized` finds that copy in `made_` or has `scaledDown` make
 * it from `pixels_`. The copies depend on the source, so a change to its colours must clear them.
 */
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
      // Pixels at the border count by the part that is covered: from 1.5 to 4, pixel 1 counts half
      // and pixels 2 and 3 fully.
      const double weight = pixel.alpha * down * (std::min(x + 1.0, area.right()) - std::max<double>(x, area.x));
      red += pixel.red * weight, green += pixel.green * weight, blue += pixel.blue * weight, cover += weight;
    }
  }
  if (cover <= 0) return {0, 0, 0, 0};
  const auto byte = [](double value) { return static_cast<uint8_t>(std::min(255.0, value + 0.5)); };
  // An opaque red pixel beside a clear one gives full red at alpha 128, since colours are divided
  // by the cover but alpha by the area.
  return {byte(red / cover), byte(green / cover), byte(blue / cover), byte(cover / (area.width * area.height))};
}

PixelData scaledDown(const PixelData& source, Size size) {
  const double across = 1.0 * source.width() / size.width, down = 1.0 * source.height() / size.height;
  PixelData scaled(size.width, size.height);
  for (int y = 0; y < size.height; y++)
    for (int x = 0; x < size.width; x++) scaled.set(x, y, meanUnder(source, {x * across, y * down, across, down}));
  return scaled;
}

// As the head of a PNG or JPEG file tells it; none for any other.
Size announcedSize(std::string_view bytes) {
  // Reading past the end gives 0, so a header that is cut short needs no checks of its own.
  const auto byte = [&](size_t at) { return at < bytes.size() ? static_cast<unsigned char>(bytes[at]) : 0; };
  const auto word = [&](size_t at) { return byte(at) << 8 | byte(at + 1); };
  // Sides take four bytes each; anything in the upper two means 65536 or more, which counts as no
  // size.
  if (bytes.starts_with("\x89PNG")) return word(16) || word(20) ? Size{} : Size{word(18), word(22)};
  if (word(0) != 0xFFD8) return {};
  // Steps from segment to segment. The length leaves out the marker's two bytes, so even a length
  // of 0 moves on. Height stands before width.
  for (size_t at = 2; byte(at) == 0xFF; at += 2 + word(at + 2))
    if (byte(at + 1) >= 0xC0 && byte(at + 1) <= 0xC2) return {word(at + 7), word(at + 5)};
  return {};
}

}  // namespace

Picture Picture::decodeForeign(std::string_view bytes) {
  constexpr int LARGEST_SIDE = 4096, KEPT_SIDE = 768;
  // Known before decoding, so that a huge picture is turned away without unpacking it.
  const Size size = announcedSize(bytes);
  const int side = std::max(size.width, size.height);
  auto pixels = side > 0 && side <= LARGEST_SIDE ? PixelData::decode(bytes) : Failure{};
  if (!pixels) return {};
  if (side <= KEPT_SIDE) return Picture(std::move(*pixels));
  // 2000 by 1000 becomes 768 by 384; a very thin picture keeps at least one pixel.
  return Picture(
      scaledDown(*pixels, {std::max(1, size.width * KEPT_SIDE / side), std::max(1, size.height * KEPT_SIDE / side)}));
}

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
  // The copy that was made first goes, even if it was used last.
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
  // A box larger than the picture stretches the copy here, as `sized` never enlarges.
  Graphics::draw(image, {Theme::snap(at.x), Theme::snap(at.y), at.width / image.width(), at.height / image.height()});
  Graphics::setColor(WHITE);
}

}  // namespace kirvane::kit
