#include "import/OldCaches.h"

#include "base/Logger.h"
#include "host/Files.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"

namespace kirvane {

namespace {

const std::string OXA = "oxa/";

// The marker goes first: whatever fails after it, the rest no longer counts as a cache.
Result<void> clear(const EditionRecord& edition, DiskFiles home) {
  const CacheFs cache(edition.cachePrefix, home);
  for (const char* path : {MARKER_PATH, GENERATED_DATA, GENERATED_ASSETS})
    if (auto removed = cache.removeTree(path); !removed)
      return Failure{"could not remove stale cache: " + removed.message()};
  return {};
}

// Renaming fails where something is there already, or across disks.
Result<void> move(DiskFiles& home, const std::string& path) {
  const auto there = home.info(path);
  if (!there) return {};
  if (auto made = home.createFolder(parentOf(OXA + path)); !made) return made;
  if (home.rename(path, OXA + path)) return {};
  if (there->type == FileInfo::Type::folder) {
    for (const std::string& name : home.list(path))
      if (auto moved = move(home, path + "/" + name); !moved) return moved;
  } else {
    const auto bytes = home.read(path);
    if (auto copied = bytes ? home.write(OXA + path, *bytes) : bytes.failure(); !copied) return copied;
  }
  return home.remove(path);
}

}  // namespace

void purgeSaveDirCache() {
  for (const EditionRecord& edition : GameVersion::all())
    if (auto cleared = clear(edition, DiskFiles(Files::game().saveFolder())); !cleared) Logger::warn(cleared.message());
}

void migrateLegacyOxaCache(DiskFiles home) {
  if (!CacheFs("", home).exists(MARKER_PATH) || home.info(OXA + MARKER_PATH) || home.info(OXA + GENERATED_DATA)) return;
  for (const char* path : {GENERATED_DATA, GENERATED_ASSETS, MARKER_PATH})
    if (auto moved = move(home, path); !moved) return Logger::warn("could not move the old cache: %s", moved.message());
  for (const char* tree : GENERATED_TREES) static_cast<void>(home.remove(parentOf(tree)));  // stays unless it is empty
}

void migrateLegacyOxaCache() {
  if (!Files::game().isOpen()) return;
  migrateLegacyOxaCache(DiskFiles(Files::game().saveFolder()));
  // Where the package itself is the portable folder, what lies at its top is the game's own data.
  if (const auto portable = CacheFs::root(); portable && *portable != Files::game().packageSource())
    migrateLegacyOxaCache(DiskFiles(*portable));
}

}  // namespace kirvane
