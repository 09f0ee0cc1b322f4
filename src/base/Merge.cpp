#include "base/Merge.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Object.h"

namespace kirvane {

namespace {

using Semantics = Merge::Semantics;

// The face of a picture or of any other object is passed on whole, as a function is: a copy would be an empty shell.
bool isMap(const Value& value) {
  return value.kind() == Kind::table && !value.is(Merge::DELETE()) && !Object::of(value);
}

const char* typeWord(const Value& value) {
  return kindName(Object::of(value) ? Kind::handle : value.kind());
}

using Entries = std::vector<std::pair<Value, Value>>;

// Copies a table and all below it, each with the entries that `entriesOf` finds in the original. It keeps a list of its
// own in place of the stack, as a mod's tables may be of any depth.
Value copyWith(Entries (*entriesOf)(const Table&), const Value& value) {
  Table copies = Table::make();
  std::vector<Table> unfilled;
  const auto copyOf = [&](const Value& original) -> Value {
    if (!isMap(original)) return original;
    if (copies.get(original).absent()) unfilled.emplace_back(original);
    return copies.ensure(original);
  };
  const Value whole = copyOf(value);
  while (!unfilled.empty()) {
    const Table original = std::move(unfilled.back());
    unfilled.pop_back();
    Table copy = copies.table(original);
    for (const auto& [key, member] : entriesOf(original)) copy.set(key, copyOf(member));
  }
  return whole;
}

// What a patch leaves where it finds nothing: a wrapper is the list that it brings, and what is taken away isn't there.
Value settled(const Value& patch) {
  return copyWith(
      [](const Table& table) {
        Entries entries;
        if (Merge::isWrapper(table)) {
          for (const Name& member : {"__prepend"_n, "__append"_n})
            if (const Table rows = table.table(member); Merge::isArray(rows))
              for (int index = 1; index <= rows.length(); index++)
                entries.emplace_back(static_cast<int>(entries.size()) + 1, rows.get(index));
        } else {
          entries = table.entries();
          std::erase_if(entries, [](const auto& entry) { return entry.second.is(Merge::DELETE()); });
        }
        return entries;
      },
      patch);
}

Table extend(const Value& destination, const Table& wrapper) {
  Table list = isMap(destination) ? Table(destination) : Table::make();
  if (const Table rows = wrapper.table("__prepend"_n); Merge::isArray(rows))
    for (int index = rows.length(); index >= 1; index--) list.insert(1, settled(rows.get(index)));
  if (const Table rows = wrapper.table("__append"_n); Merge::isArray(rows))
    for (int index = 1, count = rows.length(); index <= count; index++) list.append(settled(rows.get(index)));
  return list;
}

Table mergeList(const Value& destination, const Table& list, Semantics semantics, const std::string& where) {
  if (semantics != Semantics::deep || destination.absent()) return Table(settled(list));
  const Table rows(destination);
  if (isMap(rows) && (rows.empty() || Merge::isArray(rows))) return extend(rows, Table::make({{"__append"_n, list}}));
  Logger::warn("merge: %slist replaces %s", where, isMap(rows) ? "dictionary" : typeWord(destination));
  return Table(settled(list));
}

// One merge of dictionaries.
class Walk {
 public:
  explicit Walk(Semantics semantics) : semantics_(semantics) {}

  void run(const Table& destination, const Table& source) {
    plan(destination, source);
    while (!planned_.empty()) {
      auto [into, from] = std::move(planned_.back());
      planned_.pop_back();
      for (const auto& [key, value] : from.entries()) into.set(key, member(key, into.get(key), value));
    }
  }

 private:
  // Each pair only once, or tables that contain themselves would never end.
  void plan(const Table& destination, const Table& source) {
    Table destinations = met_.ensure(source);
    if (destinations.get(destination).truthy()) return;
    destinations.set(destination, true);
    planned_.emplace_back(destination, source);
  }

  Value member(const Value& key, const Value& current, const Value& incoming) {
    if (incoming.is(Merge::DELETE())) return {};
    const Table map(incoming);
    if (!isMap(map)) {
      if (isMap(current)) Logger::warn("merge: %s: %s replaces table", key, typeWord(incoming));
      return incoming;
    }
    if (Merge::isWrapper(map)) return extend(current, map);
    if (Merge::isArray(map)) return mergeList(current, map, semantics_, key.shown() + ": ");
    if (isMap(current)) {
      plan(Table(current), map);
      return current;
    }
    if (!current.absent()) Logger::warn("merge: %s: table replaces %s", key, typeWord(current));
    return settled(map);
  }

  Semantics semantics_;
  Table met_ = Table::make();
  std::vector<std::pair<Table, Table>> planned_;
};

}  // namespace

Table Merge::DELETE() {
  static thread_local const Table marker = [] {
    Table made = Table::make();
    // It outlives the session, so no mod may hang code on it.
    made.meta(Table::make(
        {{"__tostring"_n, Function([](const Values&) { return Values{"<DELETE>"}; })}, {"__metatable"_n, false}}));
    return made;
  }();
  return marker;
}

bool Merge::isArray(const Table& table) {
  int count = 0;
  for (Value key; !(key = table.next(key).first).absent();)
    if (key.kind() != Kind::number || table.get(++count).absent()) return false;
  return count > 0;
}

bool Merge::isWrapper(const Value& value) {
  const Table table(value);
  return !table.get("__append"_n).absent() || !table.get("__prepend"_n).absent();
}

void Merge::layOver(Table destination, const Table& source) {
  for (const auto& [key, value] : source.entries()) destination.set(key, value);
}

Table Merge::shallowCopy(const Table& table) {
  const Table copy = Table::make();
  layOver(copy, table);
  return copy;
}

Value Merge::deepCopy(const Value& value) {
  return copyWith([](const Table& table) { return table.entries(); }, value);
}

Value Merge::deepMerge(const Value& destination, const Value& source, Semantics semantics) {
  if (!isMap(source)) return source;
  const Table map(source);
  if (isWrapper(map)) return extend(destination, map);
  if (!isMap(destination)) {
    if (!destination.absent()) Logger::warn("merge: table replaces non-table value");
    return settled(map);
  }
  if (isArray(map)) return mergeList(destination, map, semantics, "");
  Walk(semantics).run(Table(destination), map);
  return destination;
}

}  // namespace kirvane
