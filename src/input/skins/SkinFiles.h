#pragma once
#include "host/graphics/PixelData.h"
#include "input/skins/Skin.h"

namespace kirvane {

// The files that a skin names. Skins come from strangers and are passed on, so a path reaches the skin's own folder, or
// with a leading "/" the package's "assets/", and nothing else.
class SkinFiles {
 public:
  // The plain spelling of a path that stays in the skin's folder.
  static std::optional<std::string> inside(std::string path);
  static std::optional<std::string> readFile(const std::string& path);  // of the game's files; none when too large
  // A file that a skin names in its own folder; none when a link there leads elsewhere.
  static std::optional<std::string> readOwn(const std::string& root, const std::string& path);
  static int64_t sizeOf(const std::string& root, const std::string& path);  // 0 for one that it can't reach
  static std::optional<PixelData> pixels(const std::string& root, const std::string& path);

  // Skins share a picture, and it goes with the last of them. None when it doesn't decode, or without a window.
  static SkinPicture resolveImage(const std::string& root, const std::string& path);
  static SkinPicture pictureOf(const PixelData& pixels);
  static void forgetPictures(const std::string& root);  // its files have changed
  // The pictures in a skin's folder and in the folders there, sorted.
  static std::vector<std::string> listImages(const std::string& root);
};

}  // namespace kirvane
