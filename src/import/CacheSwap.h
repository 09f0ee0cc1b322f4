#pragma once
#include "core/GameVersion.h"
#include "host/DiskFiles.h"

namespace kirvane {

// Puts a new import in the place of an edition's old one. It fills a folder beside the old cache, "oxa/import/", so
// that the old one can be played until the new one is whole. That the draft has a marker says so, and all that follows
// is renames and removals, which `settle` takes up again whenever they were cut short.
class CacheSwap {
 public:
  // The edition with the draft for its cache: whatever reads and writes one works on it as well.
  static EditionRecord draftOf(EditionRecord edition);
  static Result<void> clearDraft(const EditionRecord& edition);
  static Result<void> settle(const EditionRecord& edition);

  // The disk on which caches lie: the portable folder, or the save folder.
  static DiskFiles disk();
};

}  // namespace kirvane
