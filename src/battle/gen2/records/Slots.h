#pragma once
#include <algorithm>
#include <optional>

#include "base/Tables.h"
#include "base/Value.h"

// A battle keeps some hundred small facts in tables that mods read, and each is absent while it is not in use. A view
// names one as a slot, through which it is read, written and cleared.
namespace kirvane::gen2 {

// What mods hand in as HP, experience or a count: whole, and small enough to be added to.
inline int amountOf(const Value& given) {
  return static_cast<int>(std::clamp(given.finite(), 0.0, 1e8));
}

class FactSlot {
 public:
  FactSlot(Table record, const Name& key) : record_(std::move(record)), key_(key) {}
  FactSlot(const FactSlot&) = default;
  void operator=(const FactSlot&) = delete;
  Value raw() const { return record_.get(key_); }
  void put(const Value& value) { record_.set(key_, value); }
  bool present() const { return raw().truthy(); }
  void clear() { put({}); }
  Table ensure() { return record_.ensure(key_); }

 private:
  Table record_;
  Name key_;
};

struct MarkSlot : FactSlot {
  using FactSlot::FactSlot;
  explicit operator bool() const { return present(); }
  void operator=(bool on) { put(on ? Value(true) : Value()); }
  bool take() {
    const bool was = present();
    clear();
    return was;
  }
};

// 0 is a count like any other: ask `present` whether one runs.
struct CountSlot : FactSlot {
  using FactSlot::FactSlot;
  static constexpr int MOST = 100'000'000;
  int value(int otherwise = 0) const { return std::clamp(raw().integer(otherwise), -MOST, MOST); }
  std::optional<int> known() const { return present() ? std::optional(value()) : std::nullopt; }
  bool positive() const { return value() > 0; }
  void operator=(int count) { put(count); }
  int add(int more) {
    put(value() + more);
    return value();
  }
  // Counts a running one down, and clears it at its end.
  bool runsOut() {
    if (!present() || add(-1) > 0) return false;
    clear();
    return true;
  }
};

// An id or a word; empty stands for none, and none equals nothing.
struct WordSlot : FactSlot {
  using FactSlot::FactSlot;
  std::string value(std::string_view otherwise = "") const { return raw().text(otherwise); }
  void operator=(std::string_view word) { put(orAbsent(word)); }
  bool is(std::string_view word) const { return !word.empty() && value() == word; }
};

}  // namespace kirvane::gen2
