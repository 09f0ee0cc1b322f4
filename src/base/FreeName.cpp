/*
 * Saves bytes under a path that is free or already holds them, creating the folder when needed.
 */
#include "base/FreeName.h"

namespace kirvane {

Result<std::string> writeBeside(FileStore& files, const std::string& path, std::string_view bytes) {
  const size_t dot = path.rfind('.');
  // Without a slash, npos + 1 wraps to 0. A dot that begins the name starts no ending: ".config"
  // becomes ".config-2".
  const bool ends = dot != path.npos && dot > path.rfind('/') + 1;
  const std::string stem = path.substr(0, ends ? dot : path.npos), ending = ends ? path.substr(dot) : "";
  const auto named = [&](int number) { return number == 1 ? path : stem + "-" + std::to_string(number) + ending; };
  const auto holdsSame = [&](const std::string& name) {
    const auto info = files.info(name);
    // Comparing sizes first saves reading files that can't match.
    return info && info->size == std::ssize(bytes) && files.read(name).valueOr("") == bytes;
  };
  const std::string chosen =
      freeName(named, [&](const std::string& name) { return files.info(name).has_value() && !holdsSame(name); });
  if (holdsSame(chosen)) return chosen;
  Result<void> written = files.createFolder(parentOf(chosen));
  if (written) written = files.write(chosen, bytes);
  return written ? Result<std::string>(chosen) : written.failure();
}

}  // namespace kirvane
