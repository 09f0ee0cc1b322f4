// A pass: what goes up, what comes down, and what the player has to decide.
#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "host/FolderLock.h"
#include "save/PersistenceRoot.h"
#include "sync/SyncEngine.h"

namespace kirvane {

namespace {

constexpr int COLLISION = 409;

std::optional<double> revOf(const Table& row) {
  return finiteNumber(row.get("rev"_n));
}

// The service has a save's metadata under `meta`, under `remoteMeta`, or in the row itself.
std::optional<double> savedAtOf(const Table& row) {
  for (const Name& place : {"meta"_n, "remoteMeta"_n})
    if (const Table meta = row.table(place); !meta.absent()) return finiteNumber(meta.get("savedAt"_n));
  return finiteNumber(row.get("savedAt"_n));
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

}  // namespace

Result<void> SyncEngine::syncNow() {
  if (!linked()) return NOT_LINKED;
  if (pending_) return BUSY;
  autoAt_ = clock_ + AUTO_INTERVAL;
  dropWork();
  conflicts_.clear();
  storage_.takeExchangedElsewhere(state_);
  begin("Checking for changes...");
  return request(client_.fetchState(), [this](const Table& remote) { planFrom(remote); });
}

void SyncEngine::planFrom(const Table& remote) {
  devices_ = devicesIn(remote.table("devices"_n), state_.deviceId);
  std::map<std::string, Table> rows;
  for (const auto& [key, row] : remote.table("saves"_n).entries()) rows[key.text()] = Table(row);

  const std::vector<SyncSaveEntry> saves = saves_.list();
  std::map<std::string, const SyncSaveEntry*> here;
  for (const SyncSaveEntry& ours : saves) here[ours.key()] = &ours;
  for (const SyncSaveEntry& ours : saves)
    if (const auto row = rows.find(ours.key()); row != rows.end())
      planSave(ours.key(), &ours, row->second);
    else
      queueUpload(ours.key(), {});
  for (const auto& [key, row] : rows)
    if (SyncState::splitKey(key) && !here.contains(key)) planSave(key, nullptr, row);
  finishWhenDone();
}

// Only what this device alone has played on goes up at once. All else is decided when the service's copy is here.
void SyncEngine::planSave(const std::string& key, const SyncSaveEntry* ours, const Table& row) {
  const SyncState::Exchanged last = state_.exchanged(key);
  const auto [version, playthroughId] = *SyncState::splitKey(key);
  const auto rev = revOf(row), savedAt = savedAtOf(row);
  const bool changedThere = !last.rev || rev != last.rev || (savedAt && savedAt != last.progress.savedAt);
  // The service knows no deleting: what the player has deleted here stays away until it is played on elsewhere.
  const bool changedHere = ours ? !last.isOf(*ours) : !saves_.slotsOf(version, playthroughId).empty();
  if (!changedHere && (!changedThere || key == protectedKey_)) return;
  const bool isProgress =
      ours && !ours->fromBackup && !last.isLeftOutOf(*ours) && !ours->progress().isBehind(last.progress);
  if (isProgress && !changedThere) return queueUpload(key, rev);
  queueComparison(key, rev);
}

void SyncEngine::queueUpload(const std::string& key, std::optional<double> baseRev, bool isCompared) {
  const auto refused = [=, this](const SyncReply& reply) {
    if (reply.code != COLLISION || isCompared) return passOver(reply);
    queueComparison(key);
    return true;
  };
  queue_.push_back([=, this, save = *SyncState::splitKey(key)] {
    auto ours = saves_.find(save.version, save.playthroughId);
    if (!ours) return;  // it was deleted meanwhile
    show(Phase::uploading, "Uploading saves...");
    const auto started = client_.putSave(*ours, baseRev);
    if (!started) return passOver(started.message());
    if (SyncState::Exchanged& last = state_.saves[key]; !last.hasSent(*ours)) last.sent += ours->digest() + " ";
    persist();
    const auto taken = [this, sent = *ours](const Table& answer) {
      noteExchanged(sent, revOf(answer));
      finishWhenDone();
    };
    pending_ = {*started, taken, refused};
  });
}

void SyncEngine::queueComparison(const std::string& key, std::optional<double> leastRev) {
  const auto save = *SyncState::splitKey(key);
  const auto arrived = [=, this](const Table& answer) {
    auto theirs = SyncSaveEntry::received(save.version, save.playthroughId, answer.get("blob"_n).text());
    if (!theirs)
      passOver(theirs.message());
    else if (revOf(answer) < leastRev)
      passOver("the server sent an old copy");
    else
      compare(*theirs, revOf(answer));
    finishWhenDone();
  };
  queue_.push_back([=, this] {
    show(Phase::downloading, "Downloading saves...");
    static_cast<void>(request(client_.getSave(save.version, save.playthroughId), arrived,
                              [this](const SyncReply& reply) { return passOver(reply); }));
  });
}

// Says which of two saves gives way: one that was exchanged before may go, unless the other has been played for less.
// It looks at this device's save as it is now, for the player may have saved while the other was on its way. A backup
// never goes up unasked: it may be what the player has given up for the save that was damaged.
void SyncEngine::compare(const SyncSaveEntry& theirs, std::optional<double> rev) {
  const FolderLock otherWindowsWait(persistenceFolder());  // or one might save between the look and the write
  storage_.takeExchangedElsewhere(state_);  // a pass may be slow, and the game beside it has sent its save meanwhile
  auto ours = saves_.find(theirs.version, theirs.playthroughId);
  if (ours && ours->holdsSameAs(theirs)) return noteExchanged(*ours, rev);
  const SyncState::Exchanged last = state_.exchanged(theirs.key());
  const bool branchedOff = ours && last.isLeftOutOf(*ours);
  const bool knowsTheirs = last.isOf(theirs) || last.hasSent(theirs);
  const bool knowsOurs = !ours || last.isOf(*ours) || (ours->fromBackup && ours->progress().isBehind(last.progress));
  // What another device has put over ours is mostly the player's choice, which may have been played for less.
  const bool theirsIsBehind =
      ours && theirs.progress().isBehind(ours->progress()) && theirs.progress().savedAt <= ours->progress().savedAt;
  const bool isNext = rev > last.rev;  // otherwise the service itself has gone back
  if (!ours || (knowsOurs && !theirsIsBehind && (knowsTheirs || isNext))) {
    if (theirs.key() == protectedKey_) return;  // a save that is being played waits
    if (const auto slot = saves_.put(theirs, !protectedKey_.empty()); !slot) return passOver(slot.message());
    noteExchanged(theirs, rev);
  } else if (knowsTheirs && !branchedOff && !ours->fromBackup && !ours->progress().isBehind(theirs.progress())) {
    noteExchanged(theirs, rev);
    queueUpload(theirs.key(), rev, true);
  } else {
    conflicts_.push_back({*ours, theirs, rev});
  }
}

void SyncEngine::noteExchanged(const SyncSaveEntry& save, std::optional<double> rev) {
  state_.saves[save.key()] = {rev, save.progress(), save.digest(), "", save.meta.resumedFrom};
  persist();
}

Result<void> SyncEngine::resolveConflict(const std::string& key, Choice choice) try {
  const auto found = std::ranges::find(conflicts_, key, &SyncConflict::key);
  if (found == conflicts_.end()) return Failure{"no such conflict"};
  const SyncConflict shown = *found;
  const FolderLock otherWindowsWait(persistenceFolder());  // or one might save between the look and the write
  const auto ours = saves_.find(shown.ours.version, shown.ours.playthroughId);
  if (!ours || ours->blob != shown.ours.blob) {
    conflicts_.erase(found);
    queueComparison(key);
    return {};
  }
  if (choice != Choice::local && key == protectedKey_) return Failure{"this save is being played"};
  std::string apart;
  // The other devices know theirs by this id, and go on with it. With ours in its place, they would have to ask again.
  if (choice == Choice::both) {
    const auto own = saves_.keepApart(*ours);
    if (!own) return own.failure();
    apart = own->key();
  }
  // A backup that stood in for a damaged file is the save itself from now on.
  if (choice != Choice::local || ours->fromBackup) {
    const auto kept = saves_.put(choice == Choice::local ? *ours : shown.theirs, !protectedKey_.empty());
    if (!kept) return kept.failure();
  }
  conflicts_.erase(found);
  // From here on the service's copy counts as seen, so whatever happens now, a later pass uploads over it.
  SyncSaveEntry seen = shown.theirs;
  if (choice == Choice::local) seen.meta.resumedFrom = ours->meta.resumedFrom;
  noteExchanged(seen, shown.rev);
  choice == Choice::local ? queueUpload(key, shown.rev) : queueComparison(key);  // it may have been played on since
  if (!apart.empty()) queueUpload(apart, {});
  show(Phase::uploading, "Applying your choice...");
  return {};
} catch (const Error& unread) {
  return Failure{unread.what()};
}

const char* SyncConflict::reason(bool overlaps) {
  return overlaps ? Strings::source("These saves were played at the same time.")
                  : Strings::source("This save also changed on another device.");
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
    return show(Phase::conflict, SyncConflict::reason(std::ranges::any_of(conflicts_, &SyncConflict::overlaps)));
  }
  if (passedOver_) return fail(*passedOver_);
  error_.reset();
  state_.lastSyncAt = now_();
  show(Phase::idle, defaultStatus());
  persist();
}

}  // namespace kirvane
