// A pass: what goes up, what comes down, and what the player has to decide.
#include <algorithm>

#include "base/FiniteNumber.h"
#include "base/Lists.h"
#include "sync/SyncEngine.h"

namespace kirvane {

namespace {

constexpr int COLLISION = 409;

std::optional<double> revOf(const Table& row) {
  return finiteNumber(row.get("rev"_n));
}

std::vector<SyncDevice> devicesIn(const Table& list, const std::string& ownId) {
  std::vector<SyncDevice> devices;
  for (const Table& row : recordsOf(list)) {
    const std::string id = row.get("id"_n).text(), label = row.get("label"_n).text();
    if (!id.empty())
      devices.push_back({id, label.empty() ? "device" : label, finiteNumber(row.get("createdAt"_n)),
                         row.get("current"_n).isTrue() || id == ownId});
  }
  return devices;
}

bool sameSave(const std::optional<SyncSaveEntry>& one, const std::optional<SyncSaveEntry>& other) {
  return one && other ? one->blob == other->blob : !one && !other;
}

}  // namespace

Result<void> SyncEngine::syncNow() {
  if (!linked()) return NOT_LINKED;
  if (pending_) return BUSY;
  autoAt_ = clock_ + AUTO_INTERVAL;
  dropWork();
  conflicts_.clear();
  state_.pendingConflicts.clear();
  begin("Checking for changes...");
  return request(client_.fetchState(), [this](const Table& remote) { planFrom(remote); });
}

void SyncEngine::planFrom(const Table& remote) {
  devices_ = devicesIn(remote.table("devices"_n), state_.deviceId);
  std::map<std::string, Table> rows;
  for (const auto& [key, row] : remote.table("saves"_n).entries()) rows[key.text()] = Table(row);

  for (const SyncSaveEntry& entry : saves_.list()) {
    const std::string key = entry.key();
    const Table row = rows[key];
    rows.erase(key);
    const bool localChanged = !state_.stamp(key) || entry.meta.savedAt != state_.stamp(key);
    const bool remoteChanged = !row.absent() && revOf(row) != state_.rev(key);
    if (localChanged && remoteChanged)
      addConflict(entry, row);
    else if (localChanged || row.absent())
      queueUpload(entry, false);
    else if (remoteChanged && key != protectedKey_)
      queueDownload({key, revOf(row), entry});
  }
  // Among them is what was deleted here: the service knows no deleting.
  for (const auto& [key, row] : rows)
    if (key != protectedKey_ && SyncState::splitKey(key)) queueDownload({key, revOf(row)});
  finishWhenDone();
}

void SyncEngine::addConflict(const SyncSaveEntry& entry, const Table& row) {
  const std::string key = entry.key();
  const SyncMeta remoteMeta = SyncMeta::ofRow(row);
  const bool overlap = entry.meta.overlaps(remoteMeta);
  conflicts_.push_back({key, entry, remoteMeta, revOf(row), overlap});
  if (!std::ranges::count(state_.pendingConflicts, key, &SyncState::OpenConflict::key))
    state_.pendingConflicts.push_back({key, entry.version, entry.playthroughId, overlap});
}

void SyncEngine::queueUpload(const SyncSaveEntry& entry, bool force) {
  const auto taken = [this, key = entry.key(), savedAt = entry.meta.savedAt](const Table& answer) {
    state_.setRev(key, revOf(answer), savedAt);
    persist();
    finishWhenDone();
  };
  const auto refused = [this, entry](const SyncReply& reply) {
    if (reply.code != COLLISION) return passOver(reply);
    addConflict(entry, reply.data);
    finishWhenDone();
    return true;
  };
  queue_.push_back([=, this] {
    show(Phase::uploading, "Uploading saves...");
    const auto started = client_.putSave(entry, state_.rev(entry.key()), force);
    if (!started) return passOver(started.message());
    pending_ = {*started, taken, refused};
  });
}

void SyncEngine::queueDownload(const Download& download) {
  const auto arrived = [this, download](const Table& answer) {
    store(download, answer);
    finishWhenDone();
  };
  queue_.push_back([this, arrived, save = *SyncState::splitKey(download.key)] {
    show(Phase::downloading, "Downloading saves...");
    static_cast<void>(request(client_.getSave(save.version, save.playthroughId), arrived,
                              [this](const SyncReply& reply) { return passOver(reply); }));
  });
}

void SyncEngine::store(const Download& download, const Table& answer) {
  const auto [version, playthroughId] = *SyncState::splitKey(download.key);
  const std::string blob = answer.get("blob"_n).text();
  if (blob.empty()) return passOver("the server sent no save data");
  // While it was on its way the player may have begun to play this save, or saved it. The next pass looks again.
  const auto held = saves_.find(version, playthroughId);
  const bool keepsLocal = download.chosen == Choice::both;
  if (!keepsLocal && (download.key == protectedKey_ || !sameSave(held, download.local))) {
    if (download.chosen && held) addConflict(*held, answer);  // a choice that could not be carried out is still open
    return;
  }

  using Mode = SyncSaveStore::Mode;
  const auto slot = saves_.write(version, playthroughId, blob, keepsLocal ? Mode::asNew : Mode::replace);
  if (!slot) return passOver(slot.message());
  if (protectedKey_.empty()) saves_.selectIfFirst(version, *slot);  // a game that runs would save over it
  const auto rev = revOf(answer) ? revOf(answer) : download.knownRev;
  if (keepsLocal)
    insistOn(*download.local, rev);
  else
    state_.setRev(download.key, rev, SyncMeta::ofRow(answer).savedAt);
  persist();
}

// From here on the service's copy counts as seen, so even a later pass uploads over it.
void SyncEngine::insistOn(const SyncSaveEntry& entry, std::optional<double> remoteRev) {
  state_.setRev(entry.key(), remoteRev, std::nullopt);
  queueUpload(entry, true);
}

Result<void> SyncEngine::resolveConflict(std::string key, Choice choice) {
  const auto found = std::ranges::find(conflicts_, key, &SyncConflict::key);
  if (found == conflicts_.end()) return Failure{"no such conflict"};
  const SyncConflict conflict = std::move(*found);
  conflicts_.erase(found);
  std::erase_if(state_.pendingConflicts, [&](const auto& open) { return open.key == key; });
  if (choice == Choice::local)
    insistOn(conflict.entry, conflict.remoteRev);
  else
    queueDownload({key, conflict.remoteRev, conflict.entry, choice});
  show(Phase::uploading, "Applying your choice...");
  return {};
}

// One save that cannot be exchanged must not keep all behind it waiting for ever. A service out of reach ends the pass.
bool SyncEngine::passOver(const SyncReply& reply) {
  if (reply.code == 0 && !reply.tooLarge) return false;
  passOver(reply.err);
  finishWhenDone();
  return true;
}

void SyncEngine::passOver(const std::string& why) {
  if (!passedOver_) passedOver_ = why;
}

void SyncEngine::finishWhenDone() {
  if (exchanging()) return;
  if (!conflicts_.empty()) {
    persist();
    return show(Phase::conflict, std::ranges::any_of(conflicts_, &SyncConflict::overlap)
                                     ? "These saves were played at the same time."
                                     : "This save also changed on another device.");
  }
  if (passedOver_) return fail(*passedOver_);
  error_.reset();
  state_.lastSyncAt = now_();
  show(Phase::idle, defaultStatus());
  persist();
}

}  // namespace kirvane
