/*
 * Reads the saves in the slots as entries that can travel, and puts entries from elsewhere back
 * into slots. listOf() carries most of it: it settles each save's playthrough id, signs the save
 * and keeps one entry per id, and list(), find() and put() build on that. The id in a save and the
 * binding of its slot should agree, so listing also binds slots and adopts files, although it is
 * const. A file that can't be read makes it throw, while writing reports failure through its
 * result.
 */
#include "sync/SyncSaves.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "host/Sha1.h"
#include "mods/services/Storage.h"
#include "save/Playthrough.h"
#include "save/SaveMeta.h"
#include "save/Slots.h"
#include "sync/SyncState.h"

namespace kirvane {

namespace {

constexpr Name PLAYTHROUGH_ID{"playthroughId"};

// Both lie in the save itself, or a device that fetches it would not know whose it is.
void sign(Save save, const std::string& version, const std::string& playthroughId) {
  // A version already in the save stays, but the id is overwritten whatever it was; keepApart()
  // needs that to give a save a new one.
  if (save.version().empty()) save.set("version"_n, version);
  save.ensure("meta"_n).set(PLAYTHROUGH_ID, playthroughId);
}

}  // namespace

SyncMeta SyncMeta::ofSave(const Table& save, const std::string& playthroughId) {
  const Table stamp = Save(save).stamp();
  return {.savedAt = finiteNumber(stamp.get("savedAt"_n)),
          .sessionStart = finiteNumber(stamp.get("sessionStart"_n)),
          .playTime = finiteNumber(save.get("playTime"_n)),
          .format = finiteNumber(stamp.get("format"_n)),
          .playthroughId = playthroughId,
          .engine = stamp.get("engine"_n).text(),
          .summary = SlotSummary::of(save),
          .resumedFrom = stamp.get(SaveMeta::RESUMED_FROM).text()};
}

Table SyncMeta::record() const {
  return Table::make({{"savedAt"_n, orAbsent(savedAt)},
                      {"sessionStart"_n, orAbsent(sessionStart)},
                      {"playTime"_n, orAbsent(playTime)},
                      {"format"_n, orAbsent(format)},
                      {PLAYTHROUGH_ID, orAbsent(playthroughId)},
                      {"engine"_n, orAbsent(engine)},
                      {"summary"_n, Table::make({{"name"_n, orAbsent(summary.name.value_or(""))},
                                                 {"badges"_n, summary.badges},
                                                 {"timeText"_n, summary.timeText},
                                                 {"dexCount"_n, summary.dexCount}})}});
}

// Two sessions that touch count as overlapping: 10 to 20 and 20 to 30 do, 10 to 20 and 21 to 30
// don't. If one of the four times is absent, the answer is false.
bool SyncMeta::overlaps(const SyncMeta& other) const {
  return sessionStart && savedAt && other.sessionStart && other.savedAt && *sessionStart <= *other.savedAt &&
         *other.sessionStart <= *savedAt;
}

Result<SyncSaveEntry> SyncSaveEntry::received(const std::string& version, const std::string& playthroughId,
                                              const std::string& blob) {
  if (blob.empty()) return Failure{"the server sent no save data"};
  const Save save(SaveSerializer::decode(blob).valueOr({}));
  if (!Slots::isProgress(save)) return Failure{"the downloaded save is unreadable"};
  const std::string itsVersion = save.version(), itsId = save.stamp().get(PLAYTHROUGH_ID).text();
  // A save that names no version or id is taken for the one asked for and signed below; only one
  // that contradicts the request is refused.
  if ((!itsVersion.empty() && itsVersion != version) || (!itsId.empty() && itsId != playthroughId))
    return Failure{"the server sent another save"};
  sign(save, version, playthroughId);
  return SyncSaveEntry{version, "", playthroughId, SaveSerializer::encode(save), SyncMeta::ofSave(save, playthroughId)};
}

std::string SyncSaveEntry::key() const {
  return SyncState::key(version, playthroughId);
}

// Taken over the exact text, so the same save spelled otherwise has another digest.
std::string SyncSaveEntry::digest() const {
  return sha1(blob);
}

// The files of other writers may spell the same save otherwise.
bool SyncSaveEntry::holdsSameAs(const SyncSaveEntry& other) const {
  const auto spelled = [](const std::string& text) {
    return SaveSerializer::encode(SaveSerializer::decode(text).valueOr({}));
  };
  return blob == other.blob || spelled(blob) == spelled(other.blob);
}

std::vector<SyncSaveEntry> SyncSaveStore::listOf(const std::string& version) const {
  const SaveScope scope = SaveScope::edition(version);
  if (!scope.known()) return {};
  const Slots slots(scope, state_);
  // The first save of a newcomer would wait for the next run to become a slot. If it cannot, that is in the log.
  if (!slots.active()) static_cast<void>(slots.adoptFiles());

  std::vector<SyncSaveEntry> entries;
  const Options options = OptionsFile(state_).load();
  const SlotRegistry registry(scope.registry(options));
  for (const std::string& slot : registry.ids()) {
    const auto content = GuardedFile(state_.files(), scope.slotFile(slot), Slots::isProgress).read();
    // Skipping an unread file would make its save look gone, and put() would then make a second
    // slot for the same playthrough.
    if (content.unread) throw Error(*content.unread);
    const Save save(content.table);
    if (save.absent()) continue;
    const std::string own = save.stamp().get(PLAYTHROUGH_ID).text(), bound = scope.playthroughIn(slot, options);
    // This has to be asked before sign() fills in what is missing. A signed save travels as the
    // file's own text, so its digest doesn't depend on our encoder.
    const bool isSigned = !own.empty() && !save.version().empty();
    // The id in the save comes first, then the slot's binding, then a new one. With A in the save
    // and B bound, the slot is to be bound to A, and if that fails the save is still listed, since
    // it carries its id.
    const std::string id = !own.empty() ? own : !bound.empty() ? bound : Playthrough::newId();
    if (id != bound && !slots.bind(slot, id) && own.empty()) continue;  // each pass would give it another
    sign(save, version, id);
    SyncSaveEntry entry{.version = version,
                        .slot = slot,
                        .playthroughId = id,
                        .blob = isSigned ? content.text : SaveSerializer::encode(save),
                        .meta = SyncMeta::ofSave(save, id),
                        .fromBackup = content.recovered == "bak"};
    // Two slots may hold the same playthrough. The later one replaces the earlier only if that one
    // is behind, so on equal progress the first slot stays.
    const auto twin = std::ranges::find(entries, id, &SyncSaveEntry::playthroughId);
    if (twin == entries.end())
      entries.push_back(std::move(entry));
    else if (twin->progress().isBehind(entry.progress()))
      *twin = std::move(entry);
  }
  return entries;
}

std::vector<SyncSaveEntry> SyncSaveStore::list() const {
  std::vector<SyncSaveEntry> entries;
  for (const EditionRecord& edition : GameVersion::all()) std::ranges::move(listOf(edition.id), back_inserter(entries));
  return entries;
}

std::optional<SyncSaveEntry> SyncSaveStore::find(const std::string& version, const std::string& playthroughId) const {
  for (SyncSaveEntry& entry : listOf(version))
    if (entry.playthroughId == playthroughId) return std::move(entry);
  return std::nullopt;
}

// Goes by the bindings alone and opens no save, so it also names slots whose files are damaged,
// which listOf() passes over.
std::vector<std::string> SyncSaveStore::slotsOf(const std::string& version, const std::string& playthroughId) const {
  const SaveScope scope = SaveScope::edition(version);
  if (!scope.known()) return {};
  const Options options = OptionsFile(state_).load();
  std::vector<std::string> bound = SlotRegistry(scope.registry(options)).ids();
  std::erase_if(bound, [&](const std::string& slot) { return scope.playthroughIn(slot, options) != playthroughId; });
  return bound;
}

Result<std::string> SyncSaveStore::write(const SyncSaveEntry& save, const std::string& held) const {
  Slots slots(SaveScope::edition(save.version), state_);
  const auto slot = held.empty() ? slots.create() : held;
  if (!slot) return Failure{"could not make a save slot"};
  const Table table = SaveSerializer::decode(save.blob).valueOr({});
  const auto written = held.empty() ? slots.fill(*slot, table) : slots.write(*slot, table);
  return written ? slot : written.failure();
}

Result<std::string> SyncSaveStore::put(const SyncSaveEntry& save, bool isPlaying) const {
  if (const auto held = find(save.version, save.playthroughId)) return write(save, held->slot);
  // The find() above has to come first: it binds slots to the id in their save, so one that
  // keepApart() has just given a new id isn't taken for a damaged slot here.
  const std::vector<std::string> damaged = slotsOf(save.version, save.playthroughId);
  const SaveScope scope = SaveScope::edition(save.version);
  Slots slots(scope, state_);
  if (!isPlaying && !slots.active()) state_.slotInUse.erase(scope.key());  // another window may have made the first
  const auto slot = write(save, "");
  if (!slot) return slot;
  // What is left of its files stays for whoever can mend them.
  for (const std::string& old : damaged) static_cast<void>(slots.bind(old, ""));
  const auto active = slots.active();
  // If slot 2 is the only damaged one, an active 2 gives way to the new slot, while an active 1
  // stays.
  if (!isPlaying && (!active || std::ranges::count(damaged, *active)))
    static_cast<void>(slots.select(*slot));  // otherwise the player finds it
  return slot;
}

Result<SyncSaveEntry> SyncSaveStore::keepApart(SyncSaveEntry ours) const {
  const Save save(SaveSerializer::decode(ours.blob).valueOr({}));
  const std::string before = std::exchange(ours.playthroughId, Playthrough::newId());
  sign(save, ours.version, ours.playthroughId);
  ours.blob = SaveSerializer::encode(save);
  // Copied before the slot is written, so a failure here leaves the save under its former id; and
  // not moved, since the other device's save goes on under that id.
  if (auto copied = Storage::copyAll(state_.files(), Storage::folderOf(ours.version, before),
                                     Storage::folderOf(ours.version, ours.playthroughId));
      !copied)
    return copied.failure();
  if (const auto written = write(ours, ours.slot); !written) return written.failure();
  return ours;
}

}  // namespace kirvane
