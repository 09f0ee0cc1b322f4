#pragma once
#include <algorithm>
#include <tuple>

#include "base/Value.h"

// Making tables of the heap from C++ values, and looking through them.

namespace kirvane {

template <class T>
Value orAbsent(const std::optional<T>& value) {
  return value ? Value(*value) : Value();
}

inline Value orAbsent(std::string_view text) {
  return text.empty() ? Value() : Value(text);
}

inline Table orEmpty(const Table& table) {
  return table.absent() ? Table::make() : table;
}

// Sets several fields of a record, and gives that record.
inline Table with(Table record, std::initializer_list<std::pair<Name, Value>> fields) {
  for (const auto& [name, value] : fields) record.set(name, value);
  return record;
}

// A new list with what a C++ range holds.
template <class Range>
Table listFrom(const Range& values) {
  Table list = Table::make();
  for (const auto& value : values) list.append(value);
  return list;
}

template <class Range, class Convert>
Table listFrom(const Range& values, Convert convert) {
  Table list = Table::make();
  for (const auto& value : values) list.append(convert(value));
  return list;
}

// Where a value stands in a list, counted from 1; 0 when it is not there.
inline int positionIn(const Table& list, const Value& value) {
  for (int i = 1, count = list.length(); i <= count; i++)
    if (list.get(i).is(value)) return i;
  return 0;
}

inline bool isListed(const Table& list, const Value& value) {
  return positionIn(list, value) != 0;
}

// False when it was not there.
inline bool removeFrom(Table list, const Value& value) {
  const int position = positionIn(list, value);
  if (position) list.remove(position);
  return position != 0;
}

// The records of a list as they are now, for a walk during which it may change.
template <class View = Table>
std::vector<View> recordsOf(const Table& list) {
  std::vector<View> records;
  for (int i = 1, count = list.length(); i <= count; i++)
    if (View record(list.get(i)); !record.absent()) records.push_back(std::move(record));
  return records;
}

// A table's entries in an order that is the same in every run: number keys rising, then text keys.
inline std::vector<std::pair<Value, Value>> sortedEntries(const Table& table) {
  auto entries = table.entries();
  std::ranges::sort(entries, {}, [](const auto& entry) {
    return std::tuple(entry.first.kind(), entry.first.number(), entry.first.text());
  });
  return entries;
}

}  // namespace kirvane
