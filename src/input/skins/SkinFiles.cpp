/*
 * Finds, reads and decodes the files that a skin names. A path is first resolved against the
 * skin's root or the shipped assets, and one that fits neither yields nothing. Reading is bounded
 * by size, and `resolveImage` shares each decoded picture among its users by its whole path, so
 * whoever changes a file has to call `forgetPictures`.
 */
#include "input/skins/SkinFiles.h"

#include <algorithm>
#include <map>

#include "base/text/Ascii.h"
#include "host/Files.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

namespace {

constexpr int64_t LARGEST_SKIN_FILE = 64 * 1024 * 1024;

// Holds no picture alive: one is freed with its last user, and its entry here is swept out later.
std::map<std::string, std::weak_ptr<const SkinImage>> sharedPictures;

std::optional<std::string> ownPath(const std::string& root, const std::string& path) {
  const auto name = SkinFiles::inside(path);
  return name ? std::optional(root + "/" + *name) : std::nullopt;
}

// Besides the skin's own files, a path with a leading slash may name a shipped one:
// "/assets/a.png" becomes "assets/a.png". It counts just when the file is found in the package
// itself, and not in another place that is searched.
std::optional<std::string> wholePath(const std::string& root, const std::string& path) {
  if (SkinFiles::inside(path)) return ownPath(root, path);
  const auto shipped =
      path.starts_with('/') || path.starts_with('\\') ? SkinFiles::inside(path.substr(1)) : std::nullopt;
  if (!shipped || !shipped->starts_with("assets/")) return std::nullopt;
  return Files::game().whereIs(*shipped) == Files::game().packageSource() ? shipped : std::nullopt;
}

bool namesPicture(const std::string& name) {
  const std::string lower = lowerCase(name);
  return lower.ends_with(".png") || lower.ends_with(".jpg") || lower.ends_with(".jpeg");
}

}  // namespace

// Backslashes are turned first, so that ".\img\a.png" also loses its "./" and becomes "img/a.png".
std::optional<std::string> SkinFiles::inside(std::string path) {
  std::ranges::replace(path, '\\', '/');
  if (path.starts_with("./")) path.erase(0, 2);
  return !path.empty() && staysInside(path) ? std::optional(path) : std::nullopt;
}

std::optional<std::string> SkinFiles::readFile(const std::string& path) {
  // The size is asked before reading, so that a huge file isn't brought into memory.
  const auto info = Files::game().info(path);
  if (!info || info->size > LARGEST_SKIN_FILE) return std::nullopt;
  auto bytes = Files::game().read(path);
  return bytes ? std::optional(std::move(*bytes)) : std::nullopt;
}

// Takes the skin's own files and no shipped ones, unlike `sizeOf` and `pixels`.
std::optional<std::string> SkinFiles::readOwn(const std::string& root, const std::string& path) {
  const auto whole = ownPath(root, path);
  return whole ? readFile(*whole) : std::nullopt;
}

// Gives 0 for a file that is absent, out of bounds or too large to be read.
int64_t SkinFiles::sizeOf(const std::string& root, const std::string& path) {
  const auto whole = wholePath(root, path);
  const auto info = whole ? Files::game().info(*whole) : std::nullopt;
  return info && info->size <= LARGEST_SKIN_FILE ? info->size : 0;
}

std::optional<PixelData> SkinFiles::pixels(const std::string& root, const std::string& path) {
  const auto whole = wholePath(root, path);
  const auto bytes = whole ? readFile(*whole) : std::nullopt;
  auto decoded = PixelData::decode(bytes.value_or(""));
  return decoded ? std::optional(std::move(*decoded)) : std::nullopt;
}

SkinPicture SkinFiles::pictureOf(const PixelData& pixels) {
  // Null while graphics aren't ready, or when a side is longer than they can take.
  if (!Graphics::ready() || std::max(pixels.width(), pixels.height()) > Graphics::largestSide()) return nullptr;
  const bool opaque = std::ranges::all_of(pixels.pixels(), [](const Pixel& pixel) { return pixel.alpha == 255; });
  return std::make_shared<const SkinImage>(Image(pixels, Filter::linear), opaque);
}

SkinPicture SkinFiles::resolveImage(const std::string& root, const std::string& path) {
  const auto whole = wholePath(root, path);
  if (!whole) return nullptr;
  if (SkinPicture shared = sharedPictures[*whole].lock(); shared && *shared) return shared;
  // This also removes the empty entry that the lookup above has just made. A picture that fails to
  // decode therefore leaves no entry and is tried again next time.
  std::erase_if(sharedPictures, [](const auto& entry) { return entry.second.expired(); });
  const auto decoded = pixels(root, path);
  const SkinPicture picture = decoded ? pictureOf(*decoded) : nullptr;
  if (picture) sharedPictures[*whole] = picture;
  return picture;
}

void SkinFiles::forgetPictures(const std::string& root) {
  // The slash keeps "skins/pad" from matching "skins/pad_2". Those who hold a picture keep it; the
  // next `resolveImage` reads the file anew.
  std::erase_if(sharedPictures, [&](const auto& entry) { return entry.first.starts_with(root + "/"); });
}

// Looks in the root and one folder below it, which covers the "img" folder that imported pictures
// go to.
std::vector<std::string> SkinFiles::listImages(const std::string& root) {
  std::vector<std::string> paths;
  for (const std::string& name : Files::game().list(root)) {
    if (namesPicture(name)) paths.push_back(name);
    for (const std::string& inner : Files::game().list(root + "/" + name))
      if (namesPicture(inner)) paths.push_back(name + "/" + inner);
  }
  std::ranges::sort(paths);
  return paths;
}

}  // namespace kirvane
