/*
 * Replaces an edition's generated trees in two stages. A CacheSwap holds the lock on the edition's
 * folder and a draft beside the trees in use; offer() moves a complete draft to the ".new" names
 * and writes the offered marker last. settle() later renames these trees into place and turns the
 * offered marker into the one that counts. Its renames can be taken up again after a break,
 * because the names on disk tell how far it came.
 */
#include "import/CacheSwap.h"

#include "host/Files.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "import/RomManifest.h"

namespace kirvane {

namespace {

const std::string NEW = ".new", OLD = ".old";  // after the name of a tree

// The portable folder, or the save folder.
DiskFiles cacheDisk() {
  return DiskFiles(CacheFs::root().value_or(Files::game().saveFolder()));
}

std::string folderOf(const EditionRecord& edition) {
  DiskFiles disk = cacheDisk();
  static_cast<void>(disk.createFolder(edition.cachePrefix));  // the first write tells why it can't be made
  return disk.folder() + "/" + edition.cachePrefix;
}

Result<void> swapIn(DiskFiles& disk, const std::string& tree) {
  // No ".new" beside an existing tree means that an earlier, interrupted run has moved it in
  // already, which counts as done.
  if (!disk.info(tree + NEW)) return disk.info(tree) ? Result<void>() : Failure{"no folder: " + tree};
  if (disk.info(tree)) {
    // Only what an earlier swap could not clear away is there now.
    if (auto removed = CacheFs("", disk).removeTree(tree + OLD); !removed) return removed;
    // If the run ends after this rename, the next one finds no tree and goes straight on to move
    // ".new" in.
    if (auto aside = disk.rename(tree, tree + OLD); !aside) return aside;
  }
  if (auto moved = disk.rename(tree + NEW, tree); !moved) return moved;
  return disk.flushNames(parentOf(tree));
}

void putBack(DiskFiles& disk, const std::string& tree) {
  if (!disk.info(tree + OLD)) return;
  // A tree without a ".new" beside it is the new one. It gets its old name back, so that a later
  // settle() can try it again.
  if (disk.info(tree) && !disk.info(tree + NEW)) static_cast<void>(disk.rename(tree, tree + NEW));
  static_cast<void>(disk.rename(tree + OLD, tree));
}

}  // namespace

CacheSwap::CacheSwap(const EditionRecord& edition, const std::function<bool()>& mayWait)
    : edition_(edition), draft_(edition), othersWait_(folderOf(edition), mayWait) {
  // The draft is the same edition under a scratch folder of its own, so checks and writes meant
  // for the edition work on it unchanged.
  draft_.cachePrefix += DiskFiles::scratchName() + "/";
}

CacheSwap::~CacheSwap() {
  DiskFiles disk = cacheDisk();
  static_cast<void>(CacheFs("", disk).removeTree(parentOf(draft_.cachePrefix)));
}

Result<void> CacheSwap::offer(const std::string& marker) const {
  DiskFiles disk = cacheDisk();
  const CacheFs cache(edition_.cachePrefix, disk);
  // Checked before anything is touched, so an incomplete draft leaves an earlier offer as it was.
  if (const auto missing = CacheContract::firstMissingFile(draft_, disk))
    return Failure{"cache is incomplete; missing " + *missing};
  // The old offer ends before its trees are replaced; otherwise a break halfway would leave a
  // marker beside a mixture of both.
  if (auto removed = cache.remove(OFFERED_MARKER); !removed) return removed;
  for (const std::string tree : GENERATED_TREES) {
    const std::string beside = edition_.cachePrefix + tree + NEW;
    if (auto removed = cache.removeTree(tree + NEW); !removed) return removed;
    if (auto moved = moveTree(disk, draft_.cachePrefix + tree, beside); !moved) return moved;
    // The tree and its new name are flushed before the marker is written, so that the marker does
    // not reach the disk ahead of them.
    if (auto flushed = disk.flush(beside); !flushed) return flushed;
    if (auto flushed = disk.flushNames(parentOf(beside)); !flushed) return flushed;
  }
  static_cast<void>(cache.write(MANIFEST_HASH, RomManifest::hashOf(edition_)));  // for the log alone
  return cache.write(OFFERED_MARKER, marker);
}

Result<void> CacheSwap::settle(const EditionRecord& edition) {
  DiskFiles disk = cacheDisk();
  const CacheFs cache(edition.cachePrefix, disk);
  if (!cache.exists(OFFERED_MARKER)) return {};
  const FolderLock othersWait(folderOf(edition));
  // Asked again under the lock, because another process may have settled the offer while this one
  // waited.
  if (!cache.exists(OFFERED_MARKER)) return {};
  for (const char* tree : GENERATED_TREES)
    if (auto swapped = swapIn(disk, edition.cachePrefix + tree); !swapped) {
      // Both trees go back, also one that was swapped without trouble, so that old and new data
      // are not mixed. The offered marker stays for another try.
      for (const char* back : GENERATED_TREES) putBack(disk, edition.cachePrefix + back);
      return swapped;
    }
  // With this rename the new trees count. If it fails, the next run finds both trees in place and
  // only repeats this step.
  if (auto counts = disk.rename(edition.cachePrefix + OFFERED_MARKER, edition.cachePrefix + MARKER_PATH); !counts)
    return counts;
  // What stays of these does no harm.
  static_cast<void>(cache.remove(WITHDRAWN_MARKER));
  for (const std::string tree : GENERATED_TREES) static_cast<void>(cache.removeTree(tree + OLD));
  return disk.flushNames(parentOf(edition.cachePrefix + MARKER_PATH));
}

// A missing source is a success. Where the plain rename fails, a folder is moved entry by entry
// and a file is copied; the source is removed only after that has worked.
Result<void> moveTree(DiskFiles& disk, const std::string& from, const std::string& to) {
  const auto there = disk.info(from);
  if (!there) return {};
  if (auto made = disk.createFolder(parentOf(to)); !made) return made;
  if (disk.rename(from, to)) return {};
  if (there->type == FileInfo::Type::folder) {
    for (const std::string& name : disk.list(from))
      if (auto moved = moveTree(disk, from + "/" + name, to + "/" + name); !moved) return moved;
  } else {
    const auto bytes = disk.read(from);
    if (auto copied = bytes ? disk.write(to, *bytes) : bytes.failure(); !copied) return copied;
  }
  return disk.remove(from);
}

}  // namespace kirvane
