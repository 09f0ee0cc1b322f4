#pragma once
#include "base/Value.h"

namespace kirvane {

// What typed views derive from: a table of the heap whose fields have names in C++. It is the very table that mods see,
// and absent when it was made of anything else.
class Record : public Table {
 public:
  Record() = default;
  explicit Record(Value value) : Table(std::move(value)) {}

 protected:
  std::optional<int> optionalInteger(const Name& key) const {
    const Value value = get(key);
    return value.kind() == Kind::number ? std::optional(value.integer()) : std::nullopt;
  }
  std::optional<std::string> optionalText(const Name& key) const {
    const Value value = get(key);
    return value.kind() == Kind::text ? std::optional(value.text()) : std::nullopt;
  }
  std::optional<bool> optionalFlag(const Name& key) const {
    const Value value = get(key);
    return value.absent() ? std::nullopt : std::optional(value.truthy());
  }
  // Nothing, and a mark that is off, leave the field absent.
  template <class T>
  void put(const Name& key, const std::optional<T>& value) {
    set(key, value ? Value(*value) : Value());
  }
  void mark(const Name& key, bool on) { set(key, on ? Value(true) : Value()); }
};

// A list of the heap whose elements are seen through one view. Positions count from 1, as mods and players count. A
// walk reads the length anew at each step, so the list may change meanwhile.
template <class Element>
class ListOf : public Table {
 public:
  ListOf() = default;
  explicit ListOf(Value value) : Table(std::move(value)) {}
  Element at(int position) const { return Element(get(position)); }

  struct End {};
  struct Walk {
    const ListOf* list;
    int position;
    Element operator*() const { return list->at(position); }
    void operator++() { position++; }
    bool operator!=(End) const { return position <= list->length(); }
  };
  Walk begin() const { return {this, 1}; }
  End end() const { return {}; }
};

}  // namespace kirvane
