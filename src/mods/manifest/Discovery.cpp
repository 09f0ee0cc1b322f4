/*
 * Goes through the folders under a root and sorts them by whether their manifest can be read and
 * whether its id is new.
 */
#include "mods/manifest/Discovery.h"

#include <algorithm>

#include "mods/manifest/Manifest.h"

namespace kirvane {

Result<ModManifest> Discovery::manifestIn(FileStore& files, const std::string& folder) {
  const Result<std::string> text = files.read(folder + "/" + Manifest::FILE_NAME);
  return text ? Manifest::decode(*text, folder) : text.failure();
}

Discovery Discovery::of(FileStore& files, const std::string& root) {
  Discovery found;
  for (const std::string& name : files.list(root)) {
    const std::string folder = root + "/" + name;
    // Loose files are passed over without a word; only folders can end up in `ignored`.
    if (const auto info = files.info(folder); !info || info->type != FileInfo::Type::folder) continue;
    Result<ModManifest> manifest = manifestIn(files, folder);
    // The first folder with an id keeps it, so the order of `list` decides which of two copies
    // counts.
    if (!manifest)
      found.ignored.push_back({folder, manifest.message()});
    else if (std::ranges::count(found.mods, manifest->id, &ModManifest::id))
      found.duplicates.push_back(std::move(*manifest));
    else
      found.mods.push_back(std::move(*manifest));
  }
  return found;
}

}  // namespace kirvane
