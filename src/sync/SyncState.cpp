/*
 * Converts sync's credential and its remembered state between tables and plain structs, and judges
 * how a save stands to what was last exchanged. Reading is lenient: values of the wrong kind
 * become empty, zero or false instead of raising an error. Since reading takes only known fields
 * and writing gives only those, a state that goes through `sanitize` and `record` loses everything
 * else, a token included. The comparisons at the end work on digests where there are some and fall
 * back on times.
 */
#include "sync/SyncState.h"

#include "base/Numbers.h"
#include "base/Tables.h"
#include "sync/SyncSaves.h"
#include "sync/SyncStorage.h"

namespace kirvane {

namespace {

// The fields of `Exchanged` lie in a record each, by save: older versions of the game know the first two of them.
constexpr Name REVS{"revs"}, STAMPS{"stamps"}, PLAYED{"played"}, DIGESTS{"digests"}, SENT{"sent"}, RESUMED{"resumed"};

// Joins the six records by save key. A key found in any one of them makes an entry, so a save with
// a stamp but no rev comes out with `rev` empty. Keys that aren't text are passed over.
std::map<std::string, SyncState::Exchanged> exchangedIn(const Table& block) {
  std::map<std::string, SyncState::Exchanged> saves;
  const auto read = [&](const Name& field, const auto& take) {
    for (const auto& [key, value] : block.table(field).entries())
      if (key.kind() == Kind::text) take(saves[key.text()], value);
  };
  read(REVS, [](auto& save, const Value& rev) { save.rev = finiteNumber(rev); });
  read(STAMPS, [](auto& save, const Value& savedAt) { save.progress.savedAt = finiteNumber(savedAt); });
  read(PLAYED, [](auto& save, const Value& played) { save.progress.played = finiteNumber(played); });
  read(DIGESTS, [](auto& save, const Value& digest) { save.digest = digest.text(); });
  read(SENT, [](auto& save, const Value& digests) { save.sent = digests.text(); });
  read(RESUMED, [](auto& save, const Value& from) { save.resumedFrom = from.text(); });
  return saves;
}

// The table is passed by value but still refers to the caller's records, so what is set here shows
// in the caller's block.
void putExchanged(Table block, const std::map<std::string, SyncState::Exchanged>& saves) {
  // All six are made anew before the loop, which writes to each of them for every save.
  for (const Name& field : {REVS, STAMPS, PLAYED, DIGESTS, SENT, RESUMED}) block.set(field, Table::make());
  for (const auto& [name, save] : saves) {
    const Value key(name);
    block.table(REVS).set(key, orAbsent(save.rev));
    block.table(STAMPS).set(key, orAbsent(save.progress.savedAt));
    block.table(PLAYED).set(key, orAbsent(save.progress.played));
    block.table(DIGESTS).set(key, orAbsent(save.digest));
    block.table(SENT).set(key, orAbsent(save.sent));
    block.table(RESUMED).set(key, orAbsent(save.resumedFrom));
  }
}

}  // namespace

SyncAuth SyncAuth::sanitize(const Value& raw) {
  const Table record(raw);
  const Value token = record.get("deviceToken"_n);
  // A record may hold its token under either name. "deviceToken" wins unless it isn't truthy, and
  // `record` writes only that one.
  return {record.get("account"_n).text(), (token.truthy() ? token : record.get("token"_n)).text()};
}

Table SyncAuth::record() const {
  return Table::make({{"account"_n, orAbsent(account)}, {"deviceToken"_n, orAbsent(deviceToken)}});
}

// `enabled` needs a real true, and a time that isn't finite counts as 0, as if no pass had ended
// yet.
SyncState SyncState::sanitize(const Value& raw) {
  const Table block(raw);
  SyncState state{.enabled = block.get("enabled"_n).isTrue(),
                  .account = block.get("account"_n).text(),
                  .deviceId = block.get("deviceId"_n).text(),
                  .deviceLabel = block.get("deviceLabel"_n).text(),
                  .lastSyncAt = finiteNumber(block.get("lastSyncAt"_n)).value_or(0),
                  .saves = exchangedIn(block)};
  // A conflict without a key is dropped, as it couldn't be matched to a save.
  for (const Table& row : recordsOf(block.table("pendingConflicts"_n)))
    if (const std::string key = row.get("key"_n).text(); !key.empty())
      state.pendingConflicts.push_back(
          {key, row.get("version"_n).text(), row.get("playthroughId"_n).text(), row.get("overlap"_n).isTrue()});
  return state;
}

Table SyncState::record() const {
  Table conflicts = Table::make();
  for (const OpenConflict& conflict : pendingConflicts)
    conflicts.append(Table::make({{"key"_n, conflict.key},
                                  {"version"_n, orAbsent(conflict.version)},
                                  {"playthroughId"_n, orAbsent(conflict.playthroughId)},
                                  {"overlap"_n, conflict.overlap}}));
  Table block = Table::make({{"enabled"_n, enabled},
                             {"account"_n, orAbsent(account)},
                             {"deviceId"_n, orAbsent(deviceId)},
                             {"deviceLabel"_n, orAbsent(deviceLabel)},
                             {"lastSyncAt"_n, lastSyncAt},
                             {"pendingConflicts"_n, conflicts}});
  putExchanged(block, saves);
  return block;
}

// Loading the bundle is what moves the token. Only its failure matters here, so the state it read
// is discarded.
void SyncState::prepare() {
  const SyncStorage::Bundle bundle = SyncStorage::ofGame().loadBundle();
  if (bundle.authNotStored) throw Error(*bundle.authNotStored);
}

std::string SyncState::key(const std::string& version, const std::string& playthroughId) {
  return version.empty() || playthroughId.empty() ? "" : version + "/" + playthroughId;
}

// Splits at the first slash: "oxa/a/b" gives "oxa" and "a/b", while "oxa/" and "/a" give nothing.
// The reverse of `key` as long as the version has no slash.
std::optional<SyncState::KeyParts> SyncState::splitKey(const std::string& key) {
  const size_t slash = key.find('/');
  if (slash == key.npos || slash == 0 || slash + 1 == key.size()) return std::nullopt;
  return KeyParts{key.substr(0, slash), key.substr(slash + 1)};
}

// A copy. For an unknown key it is an empty one, whose missing `rev` marks a save that was never
// exchanged.
SyncState::Exchanged SyncState::exchanged(const std::string& key) const {
  const auto found = saves.find(key);
  return found == saves.end() ? Exchanged() : found->second;
}

bool SyncState::Exchanged::isOf(const SyncSaveEntry& save) const {
  // Without a digest the time of saving has to do. It must be there, or two saves without one
  // would pass as the same.
  return digest.empty() ? progress.savedAt && progress.savedAt == save.progress().savedAt : digest == save.digest();
}

bool SyncState::Exchanged::hasSent(const SyncSaveEntry& save) const {
  // `sent` holds the digests in a single text, so a search within it is enough.
  return sent.find(save.digest()) != sent.npos;
}

bool SyncState::Exchanged::isLeftOutOf(const SyncSaveEntry& ours) const {
  const std::string& from = ours.meta.resumedFrom;
  // Ours went on from a save that is neither the one last exchanged nor one the player has already
  // decided on. Without a `rev` there is nothing it could have left out.
  return rev && !from.empty() && from != digest && from != resumedFrom;
}

bool SyncProgress::isBehind(const SyncProgress& other) const {
  // With 3600 seconds played against 4000 a save is behind, even if it was saved later. In the
  // comparison by `savedAt` a missing time is less than any other, and equal ones are behind on
  // neither side.
  return played && other.played && *played != *other.played ? *played < *other.played : savedAt < other.savedAt;
}

}  // namespace kirvane
