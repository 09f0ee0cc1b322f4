#pragma once
#include "base/Result.h"
#include "save/Options.h"
#include "save/SaveState.h"
#include "save/SlotSummary.h"
#include "sync/SyncState.h"

namespace kirvane {

// What the service keeps beside a save, and what the player compares in a conflict.
struct SyncMeta {
  static SyncMeta ofSave(const Table& save, const std::string& playthroughId);
  Table record() const;

  bool overlaps(const SyncMeta& other) const;  // both were being played at some moment

  std::optional<double> savedAt, sessionStart, playTime, format;
  std::string playthroughId, engine;
  SlotSummary summary;
  std::string resumedFrom;  // see SaveMeta.h
};

// One save, of this device or as the service has it.
struct SyncSaveEntry {
  // What the service has sent for this playthrough. Another's save is refused.
  static Result<SyncSaveEntry> received(const std::string& version, const std::string& playthroughId,
                                        const std::string& blob);
  std::string key() const;
  std::string digest() const;
  bool holdsSameAs(const SyncSaveEntry& other) const;
  SyncProgress progress() const { return {meta.savedAt, meta.summary.secondsPlayed}; }

  std::string version, slot, playthroughId;
  std::string blob;  // the text of its file
  SyncMeta meta;
  bool fromBackup = false;  // its file is damaged, and this is the copy beside it
};

// The editions' slots as sync sees them. Those of carts are not among them.
class SyncSaveStore {
 public:
  explicit SyncSaveStore(SaveState& state) : state_(state) {}

  // One entry for each playthrough, its latest. Like `find` and `put`, it raises Error while a save can't be read:
  // nothing may take its place.
  std::vector<SyncSaveEntry> list() const;
  std::optional<SyncSaveEntry> find(const std::string& version, const std::string& playthroughId) const;
  // Where a playthrough lies, also one that `list` and `find` don't give, as its files can't be read any more.
  std::vector<std::string> slotsOf(const std::string& version, const std::string& playthroughId) const;

  // In place of this playthrough's save, or else in a new slot. Unless a game runs, an edition that has nothing to go
  // on with, as it had no slot or lost what was in it, continues from there.
  Result<std::string> put(const SyncSaveEntry& save, bool isPlaying) const;
  Result<SyncSaveEntry> keepApart(SyncSaveEntry ours) const;  // where it is, as a playthrough of its own from now on

 private:
  std::vector<SyncSaveEntry> listOf(const std::string& version) const;
  Result<std::string> write(const SyncSaveEntry& save, const std::string& held) const;  // to a new slot without one
  SaveState& state_;
};

}  // namespace kirvane
