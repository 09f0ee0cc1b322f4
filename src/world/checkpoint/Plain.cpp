/*
 * Proves values to be plain data by writing them as saved-state text and reading them back, and
 * finds where two such values differ. The round trip reports failure as a result, and two wrappers
 * turn that into either a Refused with a code or an ordinary Error.
 */
#include "world/checkpoint/Plain.h"

#include <algorithm>

#include "base/Object.h"
#include "base/text/SaveSerializer.h"

namespace kirvane::checkpoints {

// A face is a table, and would be written as one. What could be written has no cycles.
static bool holdsAnObject(const Value& value) {
  if (!isTable(value)) return false;
  return Object::of(value) ||
         std::ranges::any_of(Table(value).entries(), [](const auto& entry) { return holdsAnObject(entry.second); });
}

Result<Table> dataCopy(const Value& value) {
  try {
    // Encoding has to come first: the search for objects follows nested tables without a guard,
    // and would never end on a cycle.
    const std::string text = SaveSerializer::encode(value);
    if (holdsAnObject(value)) return Failure{"cannot serialize an engine object"};
    return SaveSerializer::decode(text);
  } catch (const Error& error) {
    return Failure{error.what()};
  }
}

Table copyOrRefuse(const Value& value, const char* code, const std::string& beforeTheReason) {
  const Result<Table> copy = dataCopy(value);
  if (!copy) throw Refused({code, beforeTheReason + copy.message()});
  return *copy;
}

Table copyOrRaise(const Value& value, const std::string& beforeTheReason) {
  const Result<Table> copy = dataCopy(value);
  if (!copy) throw Error(beforeTheReason + copy.message());
  return *copy;
}

std::optional<std::string> firstDifference(const Value& first, const Value& second, const std::string& path) {
  if (first.kind() != second.kind()) return path + " (type)";
  if (!isTable(first)) return first.is(second) ? std::nullopt : std::optional(path);
  for (const auto& [key, value] : Table(first).entries()) {
    const Value other = Table(second).get(key);
    if (other.absent()) return path + "." + key.shown() + " (missing)";
    if (auto found = firstDifference(value, other, path + "." + key.shown())) return found;
  }
  // The first pass can't see keys that only the second table has.
  for (const auto& [key, value] : Table(second).entries())
    if (Table(first).get(key).absent()) return path + "." + key.shown() + " (unexpected)";
  return std::nullopt;
}

std::optional<int> denseArraySize(const Value& list, int most) {
  const auto entries = Table(list).entries();
  const int size = static_cast<int>(entries.size());
  // Keys are distinct, so if all of them lie between 1 and the count there can be no gap. Keys 1,
  // 2 and 4 make a size of 3, and 4 falls outside. An empty table gives 0.
  const bool dense = std::ranges::all_of(entries, [&](const auto& entry) { return isWhole(entry.first, 1, size); });
  return isTable(list) && dense && size <= most ? std::optional(size) : std::nullopt;
}

}  // namespace kirvane::checkpoints
