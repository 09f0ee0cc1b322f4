#pragma once
#include "base/Value.h"

namespace kirvane {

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

}  // namespace kirvane
