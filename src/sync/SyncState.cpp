#include "sync/SyncState.h"

#include "base/FiniteNumber.h"
#include "base/Lists.h"
#include "base/OrAbsent.h"
#include "sync/SyncStorage.h"

namespace kirvane {

namespace {

using NumbersByKey = std::map<std::string, double>;

NumbersByKey numbersIn(const Table& record) {
  NumbersByKey numbers;
  for (const auto& [key, value] : record.entries())
    if (const auto number = finiteNumber(value); number && key.kind() == Kind::text) numbers[key.text()] = *number;
  return numbers;
}

Table numbersRecord(const NumbersByKey& numbers) {
  Table record = Table::make();
  for (const auto& [key, number] : numbers) record.set(Value(key), number);
  return record;
}

std::optional<double> numberUnder(const NumbersByKey& numbers, const std::string& key) {
  const auto found = numbers.find(key);
  return found == numbers.end() ? std::nullopt : std::optional(found->second);
}

void putNumber(NumbersByKey& numbers, const std::string& key, std::optional<double> number) {
  numbers.erase(key);
  if (number) numbers[key] = *number;
}

}  // namespace

SyncAuth SyncAuth::sanitize(const Value& raw) {
  const Table record(raw);
  const Value token = record.get("deviceToken"_n);
  return {record.get("account"_n).text(), (token.truthy() ? token : record.get("token"_n)).text()};
}

Table SyncAuth::record() const {
  return Table::make({{"account"_n, orAbsent(account)}, {"deviceToken"_n, orAbsent(deviceToken)}});
}

SyncState SyncState::sanitize(const Value& raw) {
  const Table block(raw);
  SyncState state{.enabled = block.get("enabled"_n).isTrue(),
                  .account = block.get("account"_n).text(),
                  .deviceId = block.get("deviceId"_n).text(),
                  .deviceLabel = block.get("deviceLabel"_n).text(),
                  .lastSyncAt = finiteNumber(block.get("lastSyncAt"_n)).value_or(0),
                  .revs = numbersIn(block.table("revs"_n)),
                  .stamps = numbersIn(block.table("stamps"_n))};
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
  return Table::make({{"enabled"_n, enabled},
                      {"account"_n, orAbsent(account)},
                      {"deviceId"_n, orAbsent(deviceId)},
                      {"deviceLabel"_n, orAbsent(deviceLabel)},
                      {"lastSyncAt"_n, lastSyncAt},
                      {"revs"_n, numbersRecord(revs)},
                      {"stamps"_n, numbersRecord(stamps)},
                      {"pendingConflicts"_n, conflicts}});
}

void SyncState::prepare() {
  const SyncStorage::Bundle bundle = SyncStorage::ofGame().loadBundle();
  if (bundle.authNotStored) throw Error(*bundle.authNotStored);
}

std::string SyncState::key(const std::string& version, const std::string& playthroughId) {
  return version.empty() || playthroughId.empty() ? "" : version + "/" + playthroughId;
}

std::optional<SyncState::KeyParts> SyncState::splitKey(const std::string& key) {
  const size_t slash = key.find('/');
  if (slash == key.npos || slash == 0 || slash + 1 == key.size()) return std::nullopt;
  return KeyParts{key.substr(0, slash), key.substr(slash + 1)};
}

std::optional<double> SyncState::rev(const std::string& key) const {
  return numberUnder(revs, key);
}

std::optional<double> SyncState::stamp(const std::string& key) const {
  return numberUnder(stamps, key);
}

void SyncState::setRev(const std::string& key, std::optional<double> rev, std::optional<double> savedAt) {
  putNumber(revs, key, rev);
  putNumber(stamps, key, savedAt);
}

}  // namespace kirvane
