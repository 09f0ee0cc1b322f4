/*
 * Brings import caches left by previous runs into the layout that the current code expects.
 * tidyCaches runs the steps in a fixed order: it first moves an old top-level cache, then clears
 * copies from the save folder if there is a portable root, and last visits each edition to sweep,
 * settle and compare. A failure is logged and the walk goes on, so one bad edition does not keep
 * the others from being tidied.
 */
#include "import/OldCaches.h"

#include "base/Logger.h"
#include "host/Files.h"
#include "host/ScratchFiles.h"
#include "import/CacheLayout.h"
#include "import/CacheSwap.h"
#include "import/RomManifest.h"
#include "save/CacheFs.h"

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

}  // namespace

void tidyCaches() {
  migrateLegacyOxaCache();
  const auto portable = CacheFs::root();
  if (portable) purgeSaveDirCache();
  for (const EditionRecord& edition : GameVersion::all()) {
    if (portable) sweepScratchFiles(*portable + "/" + edition.cachePrefix, Sweep::folder);
    if (auto settled = CacheSwap::settle(edition); !settled)
      Logger::warn("the import of %s is unfinished: %s", edition.displayName, settled.message());
    // Read after the settling, which may have finished an import. A cache without a readable hash
    // passes silently, and one with a different hash is only reported, not removed.
    const auto madeBy = CacheFs(edition.cachePrefix).read(MANIFEST_HASH);
    if (madeBy && *madeBy != RomManifest::hashOf(edition))
      Logger::info("%s was imported by another manifest; import it again for what has changed", edition.displayName);
  }
}

void purgeSaveDirCache() {
  for (const EditionRecord& edition : GameVersion::all())
    if (auto cleared = clear(edition, DiskFiles(Files::game().saveFolder())); !cleared) Logger::warn(cleared.message());
}

void migrateLegacyOxaCache(DiskFiles home) {
  // Needs a marker at the top and neither marker nor data under "oxa/", so a cache that is already
  // there is not overwritten.
  if (!CacheFs("", home).exists(MARKER_PATH) || home.info(OXA + MARKER_PATH) || home.info(OXA + GENERATED_DATA)) return;
  // The marker moves last, so the new place does not count as a cache before both trees have
  // arrived.
  for (const char* path : {GENERATED_DATA, GENERATED_ASSETS, MARKER_PATH})
    if (auto moved = moveTree(home, path, OXA + path); !moved)
      return Logger::warn("could not move the old cache: %s", moved.message());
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
