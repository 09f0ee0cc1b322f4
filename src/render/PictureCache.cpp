/*
 * Keeps pictures by key in three states: no entry is untried, a picture is reused, and nullopt
 * marks a failure that tryGet doesn't repeat until the key is forgotten or the cache cleared.
 */
#include "render/PictureCache.h"

#include "base/Logger.h"
#include "core/Assets.h"

namespace kirvane {

PictureCache::PictureCache() {
  const auto empty = [this] { clear(); };
  Assets::registerCache({.invalidate = empty, .release = empty});
}

Image PictureCache::get(const std::string& key, const Make& make) {
  const auto known = pictures_.find(key);
  // A noted failure or an empty picture counts as unknown here, so get tries again even where
  // tryGet has given up.
  if (known != pictures_.end() && known->second && *known->second) return *known->second;
  const Image made = make();
  pictures_[key] = made;
  return made;
}

Image PictureCache::tryGet(const std::string& key, const Make& make) {
  if (const auto known = pictures_.find(key); known != pictures_.end() && !known->second) return {};
  try {
    return get(key, make);
  } catch (const std::exception& error) {
    Logger::debug("%s", error.what());
    pictures_[key] = std::nullopt;
    return {};
  }
}

Image PictureCache::file(const std::string& path) {
  return get(path, [&] { return Assets::image(path); });
}

Image PictureCache::optionalFile(const std::string& path) {
  return tryGet(path, [&] { return Assets::image(path); });
}

}  // namespace kirvane
