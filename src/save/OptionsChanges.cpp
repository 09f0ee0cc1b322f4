#include "save/OptionsChanges.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/SaveSerializer.h"

namespace kirvane {

namespace {

// Where the list has a record of this one's name, or 0.
int placeOfNamesake(const Table& list, const Table& row) {
  const Value name = row.get("name"_n);
  int place = name.absent() ? 0 : list.length();
  while (place > 0 && !Table(list.get(place)).get("name"_n).is(name)) place--;
  return place;
}

// Without what one side has taken out, and with what either has added. What both have changed stays one, and of two new
// records of one name the first stands.
Table mergedList(const Table& before, const Table& after, const Table& current) {
  const auto isIn = [](const Table& list, const Value& row) {
    return std::ranges::any_of(recordsOf<Value>(list),
                               [&](const Value& one) { return SaveSerializer::equalData(one, row); });
  };
  // Numbers in a row mean something by their place: a colour, a corner.
  const bool isPlaced =
      std::ranges::any_of(recordsOf<Value>(after), [](const Value& one) { return one.kind() == Kind::number; });
  if (before.absent() || isPlaced) return after;
  Table merged = Table::make();
  for (const Value& row : recordsOf<Value>(current))
    if (isIn(after, row) || !isIn(before, row)) merged.append(row);
  for (const Value& row : recordsOf<Value>(after))
    if (!isIn(before, row) && !isIn(current, row)) {
      const int theirs = placeOfNamesake(merged, Table(row));
      if (theirs == 0 || isIn(after, merged.get(theirs)))
        merged.append(row);
      else if (placeOfNamesake(before, Table(row)) > 0)
        merged.set(theirs, row);
    }
  return merged;
}

// By live options, weakly, a copy of them as they were last read or written.
Table lastKnown() {
  static thread_local const Table copies = [] {
    Table made = Table::make();
    made.meta(Table::make({{"__mode"_n, "k"}}));
    return made;
  }();
  return copies;
}

}  // namespace

void OptionsChanges::carry(const Table& before, const Table& after, Table current) {
  for (const auto& [key, value] : before.entries())
    if (after.get(key).absent()) current.set(key, {});
  for (const auto& [key, value] : after.entries()) {
    const Value old = before.get(key), theirs = current.get(key);
    if (SaveSerializer::equalData(old, value)) continue;
    const bool changedByBoth =
        value.kind() == Kind::table && theirs.kind() == Kind::table && !SaveSerializer::equalData(old, theirs);
    if (!changedByBoth)
      current.set(key, value);
    else if (Merge::isArray(Table(old)) || Merge::isArray(Table(value)))
      current.set(key, mergedList(Table(old), Table(value), Table(theirs)));
    else
      carry(Table(old), Table(value), Table(theirs));
  }
}

void OptionsChanges::settle(const Table& options) {
  lastKnown().set(options, Merge::deepCopy(options));
}

void OptionsChanges::carryInto(const Table& current, const Table& options) {
  carry(lastKnown().table(options), options, current);
}

}  // namespace kirvane
