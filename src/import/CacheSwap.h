#pragma once
#include "core/GameVersion.h"
#include "host/DiskFiles.h"
#include "host/FolderLock.h"

namespace kirvane {

// A new import on its way into the place of an edition's old one, which can be played until then. It fills a scratch
// folder of its own. Once it is whole it is laid beside the old one, and a marker says so: all that follows is renames
// inside a folder, which need neither room nor a second disk. `settle` takes them up again wherever they were cut
// short; when one is refused, the old cache stays as it was. Of several windows only one does this at a time.
class CacheSwap {
 public:
  // `mayWait` is asked again and again while another window imports the same edition.
  CacheSwap(const EditionRecord& edition, const std::function<bool()>& mayWait);
  ~CacheSwap();  // clears away what was not offered
  CacheSwap(const CacheSwap&) = delete;

  // The edition with the draft for its cache: whatever reads and writes one works on it as well.
  const EditionRecord& draft() const { return draft_; }
  // Waits for the disk, so that the marker never vouches for files that a power cut takes away.
  Result<void> offer(const std::string& marker) const;
  static Result<void> settle(const EditionRecord& edition);

 private:
  const EditionRecord& edition_;
  EditionRecord draft_;
  FolderLock othersWait_;
};

// A rename; across disks, and where something is there already, file by file.
Result<void> moveTree(DiskFiles& disk, const std::string& from, const std::string& to);

}  // namespace kirvane
