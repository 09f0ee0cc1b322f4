#pragma once
#include "save/SaveState.h"
#include "save/SlotSummary.h"

namespace kirvane {

// What the service keeps beside a save, and what the player compares in a conflict.
struct SyncMeta {
  static SyncMeta ofSave(const Table& save, const std::string& playthroughId);
  static SyncMeta ofRow(const Table& row);  // the service has it under `meta`, under `remoteMeta`, or in the row itself
  Table record() const;

  bool overlaps(const SyncMeta& other) const;  // both were being played at some moment

  std::optional<double> savedAt, sessionStart, playTime, format;
  std::string playthroughId, engine;
  SlotSummary summary;
};

// One save of this device.
struct SyncSaveEntry {
  std::string key() const;

  std::string version, slot, playthroughId;
  std::string blob;  // the text of its file
  SyncMeta meta;
};

// The editions' slots as sync sees them. Those of carts are not among them.
class SyncSaveStore {
 public:
  explicit SyncSaveStore(SaveState& state) : state_(state) {}

  // One entry for each playthrough, its latest. A save that has no playthrough id yet is given one here.
  std::vector<SyncSaveEntry> list() const;
  std::optional<SyncSaveEntry> find(const std::string& version, const std::string& playthroughId) const;

  enum class Mode {
    replace,  // into the slot that holds this playthrough, or else into a new one
    asNew     // into a new slot, as a playthrough of its own
  };
  // Stores a downloaded save, and gives its slot.
  Result<std::string> write(const std::string& version, const std::string& playthroughId, const std::string& blob,
                            Mode mode) const;
  // An edition that has had no slot so far continues from this one.
  void selectIfFirst(const std::string& version, const std::string& slot) const;

 private:
  std::vector<SyncSaveEntry> listOf(const std::string& version) const;
  Result<void> bind(const std::string& version, const std::string& slot, const std::string& playthroughId) const;
  SaveState& state_;
};

}  // namespace kirvane
