#include "import/CacheSwap.h"

#include "host/Files.h"
#include "import/CacheLayout.h"
#include "save/CacheFs.h"

namespace kirvane {

namespace {

const std::string DRAFT = "import", OLD = "import/old/";

}  // namespace

EditionRecord CacheSwap::draftOf(EditionRecord edition) {
  edition.cachePrefix += DRAFT + "/";
  return edition;
}

Result<void> CacheSwap::clearDraft(const EditionRecord& edition) {
  DiskFiles disk = CacheSwap::disk();
  // The marker goes first: what is left after a failure is no whole draft any more.
  for (const std::string& path : {DRAFT + "/" + MARKER_PATH, DRAFT})
    if (auto removed = CacheFs(edition.cachePrefix, disk).removeTree(path); !removed)
      return Failure{"could not remove an unfinished import: " + removed.message()};
  return {};
}

Result<void> CacheSwap::settle(const EditionRecord& edition) {
  DiskFiles disk = CacheSwap::disk();
  const CacheFs cache(edition.cachePrefix, disk);
  const std::string draft = edition.cachePrefix + DRAFT + "/";
  if (!disk.info(draft + MARKER_PATH)) return {};
  const auto move = [&](const std::string& from, const std::string& to) -> Result<void> {
    if (!disk.info(from)) return {};
    if (auto made = disk.createFolder(parentOf(to)); !made) return made;
    return disk.rename(from, to);
  };
  for (const char* path : {MARKER_PATH, WITHDRAWN_MARKER})
    if (auto removed = cache.remove(path); !removed) return removed;
  for (const char* tree : GENERATED_TREES) {
    if (!disk.info(draft + tree)) continue;  // it is in its place already
    if (auto moved = move(edition.cachePrefix + tree, edition.cachePrefix + OLD + tree); !moved) return moved;
    if (auto moved = move(draft + tree, edition.cachePrefix + tree); !moved) return moved;
    if (auto flushed = disk.flushNames(parentOf(edition.cachePrefix + tree)); !flushed) return flushed;
  }
  if (auto moved = move(draft + MARKER_PATH, edition.cachePrefix + MARKER_PATH); !moved) return moved;
  static_cast<void>(clearDraft(edition));  // what stays is cleared away by the next import
  return disk.flushNames(parentOf(edition.cachePrefix + MARKER_PATH));
}

DiskFiles CacheSwap::disk() {
  return DiskFiles(CacheFs::root().value_or(Files::game().saveFolder()));
}

}  // namespace kirvane
