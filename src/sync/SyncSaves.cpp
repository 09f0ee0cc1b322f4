#include "sync/SyncSaves.h"

#include <algorithm>

#include "base/FiniteNumber.h"
#include "base/OrAbsent.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "save/Playthrough.h"
#include "save/Slots.h"
#include "sync/SyncState.h"

namespace kirvane {

namespace {

constexpr Name PLAYTHROUGH_ID{"playthroughId"};

SyncMeta stampedIn(const Table& stamp) {
  return {.savedAt = finiteNumber(stamp.get("savedAt"_n)),
          .sessionStart = finiteNumber(stamp.get("sessionStart"_n)),
          .playTime = finiteNumber(stamp.get("playTime"_n)),
          .format = finiteNumber(stamp.get("format"_n)),
          .playthroughId = stamp.get(PLAYTHROUGH_ID).text(),
          .engine = stamp.get("engine"_n).text()};
}

}  // namespace

SyncMeta SyncMeta::ofSave(const Table& save, const std::string& playthroughId) {
  SyncMeta meta = stampedIn(Save(save).stamp());
  meta.playTime = finiteNumber(save.get("playTime"_n));
  meta.playthroughId = playthroughId;
  meta.summary = SlotSummary::of(save);
  return meta;
}

SyncMeta SyncMeta::ofRow(const Table& row) {
  Table stamp = row;
  for (const Name& place : {"remoteMeta"_n, "meta"_n})
    if (!row.table(place).absent()) stamp = row.table(place);
  SyncMeta meta = stampedIn(stamp);
  const Table summary = stamp.table("summary"_n);
  if (const Value name = summary.get("name"_n); name.kind() == Kind::text) meta.summary.name = name.text();
  meta.summary.badges = summary.get("badges"_n).integer();
  meta.summary.timeText = summary.get("timeText"_n).text();
  meta.summary.dexCount = summary.get("dexCount"_n).integer();
  return meta;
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

bool SyncMeta::overlaps(const SyncMeta& other) const {
  return sessionStart && savedAt && other.sessionStart && other.savedAt && *sessionStart <= *other.savedAt &&
         *other.sessionStart <= *savedAt;
}

std::string SyncSaveEntry::key() const {
  return SyncState::key(version, playthroughId);
}

Result<void> SyncSaveStore::bind(const std::string& version, const std::string& slot,
                                 const std::string& playthroughId) const {
  const OptionsFile file(state_);
  const Options options = file.load();
  const SaveScope scope = SaveScope::edition(version);
  if (scope.binding(options, slot) == playthroughId) return {};
  scope.bind(options, slot, playthroughId);
  const auto written = file.save(options);
  if (!written) return written.failure();
  return {};
}

std::vector<SyncSaveEntry> SyncSaveStore::listOf(const std::string& version) const {
  const SaveScope scope = SaveScope::edition(version);
  if (!scope.known()) return {};
  const Slots slots(scope, state_);
  // The first save of a newcomer would wait for the next run to become a slot. If it cannot, that is in the log.
  if (!slots.active()) static_cast<void>(slots.adoptFiles());
  const Options options = OptionsFile(state_).load();

  std::vector<SyncSaveEntry> entries;
  for (const std::string& slot : SlotRegistry(scope.registry(options)).ids()) {
    const auto blob = slots.source(slot);
    if (!blob) continue;
    const Save save(SaveSerializer::decode(*blob).valueOr({}));
    std::string id = save.stamp().get(PLAYTHROUGH_ID).text();
    if (id.empty()) id = scope.binding(options, slot);
    if (id.empty() && !bind(version, slot, id = Playthrough::newId())) continue;
    SyncSaveEntry entry{version, slot, id, *blob, SyncMeta::ofSave(save, id)};
    const auto twin = std::ranges::find(entries, id, &SyncSaveEntry::playthroughId);
    if (twin == entries.end())
      entries.push_back(std::move(entry));
    else if (twin->meta.savedAt < entry.meta.savedAt)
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

Result<std::string> SyncSaveStore::write(const std::string& version, const std::string& playthroughId,
                                         const std::string& blob, Mode mode) const {
  Save save(SaveSerializer::decode(blob).valueOr({}));
  if (save.absent()) return Failure{"the downloaded save is unreadable"};
  if (save.version().empty()) save.set("version"_n, version);
  // In the save itself, or the slot would not be known as this playthrough's at the next pass.
  const std::string id = mode == Mode::asNew ? Playthrough::newId() : playthroughId;
  save.ensure("meta"_n).set(PLAYTHROUGH_ID, id);

  Slots slots(SaveScope::edition(version), state_);
  const auto held = mode == Mode::replace ? find(version, id) : std::nullopt;
  const auto slot = held ? held->slot : slots.create();
  if (!slot) return Failure{"could not make a save slot"};
  if (const auto written = slots.write(*slot, save); !written) {
    if (!held) static_cast<void>(slots.remove(*slot));  // or each pass would leave one more empty slot
    return written.failure();
  }
  static_cast<void>(bind(version, *slot, id));  // only a hint, now that the save tells it
  return slot;
}

void SyncSaveStore::selectIfFirst(const std::string& version, const std::string& slot) const {
  Slots slots(SaveScope::edition(version), state_);
  if (!slots.active()) static_cast<void>(slots.select(slot));  // otherwise the next run finds it
}

}  // namespace kirvane
