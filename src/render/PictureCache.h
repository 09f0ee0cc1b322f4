#pragma once
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>

#include "host/graphics/Image.h"

namespace kirvane {

// Pictures that are made once from replaceable files, by a key. It empties itself when the files may have changed and
// when the session ends, so it must be a static: it registers for good.
class PictureCache {
 public:
  PictureCache();
  PictureCache(const PictureCache&) = delete;

  using Make = std::function<Image()>;
  Image get(const std::string& key, const Make& make);  // raises what `make` raises
  // For what a frame can do without: none when it cannot be made, and that is remembered.
  Image tryGet(const std::string& key, const Make& make);
  // A file as it is, without asking every mod's folders again.
  Image file(const std::string& path);
  Image optionalFile(const std::string& path);

  void forget(const std::string& key) { pictures_.erase(key); }
  void clear() { pictures_.clear(); }

 private:
  std::unordered_map<std::string, std::optional<Image>> pictures_;  // none where making it failed
};

}  // namespace kirvane
