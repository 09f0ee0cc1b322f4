/*
 * Stands between the assets and the game's files for as long as it lives, and swaps certain battle
 * pictures for a shaded disc of the same size. Whole reads of those paths are decoded, redrawn and
 * encoded again; other paths, ranged reads, lists and file details come straight from the game's
 * files.
 */
#include "support/PlainArt.h"

#include <algorithm>

#include "core/Assets.h"
#include "host/Files.h"
#include "host/graphics/PixelData.h"

namespace kirvane {
namespace {

bool isOfSomebody(const std::string& path) {
  constexpr const char* PICTURES[] = {"battle/front/", "battle/back/", "battle/trainers/", "battle/oxab.png",
                                      "battle/oldmanb.png"};
  // Compares beginnings, so a folder in the list covers everything below it.
  return std::ranges::any_of(
      PICTURES, [&](const char* start) { return path.starts_with(std::string("assets/generated/") + start); });
}

// In all four shades, so that its colours show too: a dark rim around a lighter left and a darker right half.
PixelData discLike(const PixelData& picture) {
  constexpr Pixel LIGHT{170, 170, 170}, DARK{85, 85, 85}, RIM{0, 0, 0};
  const int width = picture.width(), height = picture.height();
  // The top left pixel serves as the background, so the picture needs at least one pixel.
  PixelData disc(width, height, picture.at(0, 0));
  for (int y = 0; y < height; y++) {
    for (int x = 0; x < width; x++) {
      // Measured at pixel centres from -1 to 1: a width of 4 gives -0.75, -0.25, 0.25 and 0.75, so
      // the disc is symmetric and fills the picture.
      const double across = (2 * x + 1.0) / width - 1, down = (2 * y + 1.0) / height - 1;
      const double away = across * across + down * down;
      // `away` is the square of the distance, so the rim begins at about 0.89 of the radius.
      if (away < 1) disc.set(x, y, away > 0.8 ? RIM : across < 0 ? LIGHT : DARK);
    }
  }
  return disc;
}

}  // namespace

PlainArt::PlainArt() {
  // The assets get a pointer to this object, so it must stay in place until the destructor takes
  // it back. Use one at a time: the end of either would switch both off.
  Assets::readFrom(this);
}

PlainArt::~PlainArt() {
  Assets::readFrom(nullptr);
}

std::optional<FileInfo> PlainArt::info(const std::string& path) {
  return Files::game().info(path);
}

Result<std::string> PlainArt::read(const std::string& path) {
  auto bytes = Files::game().read(path);
  // A failed read is passed on before anything is decoded. What lies under the listed paths must
  // be a picture that can be decoded.
  if (!bytes || !isOfSomebody(path)) return bytes;
  return discLike(*PixelData::decode(*bytes)).encodePng();
}

Result<std::string> PlainArt::read(const std::string& path, size_t most, size_t from) {
  return Files::game().read(path, most, from);
}

std::vector<std::string> PlainArt::list(const std::string& path) {
  return Files::game().list(path);
}

}  // namespace kirvane
