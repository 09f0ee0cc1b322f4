#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "base/Value.h"

// A rule reads one decoded value into plain C++, or raises Error with the text that it was given. It never repairs.
// Whatever can be called with a Value is one, a `Schema` too. Each protocol words its own failures on top of these.
namespace kirvane::online {

template <class T>
using Rule = std::function<T(const Value&)>;
template <class R>
using ReadBy = std::invoke_result_t<const R&, const Value&>;

constexpr int64_t MAX_SAFE_INTEGER = 9007199254740991;
constexpr size_t ANY_SIZE = std::numeric_limits<size_t>::max();

[[noreturn]] void refuse(std::string_view failure);
inline void require(bool holds, std::string_view failure) {
  if (!holds) refuse(failure);
}

// A number without a fraction. None gets through that T, or a JSON number, can't hold exactly.
template <class T = int>
struct Whole {
  static constexpr T HIGHEST = static_cast<T>(std::min<int64_t>(std::numeric_limits<T>::max(), MAX_SAFE_INTEGER));
  int64_t low;
  T high;
  std::string notWhole, tooLow, tooHigh;

  Whole atMost(T most, std::string failure) const { return {low, most, notWhole, tooLow, std::move(failure)}; }
  T operator()(const Value& value) const {
    const double number = value.number(NAN);
    require(std::isfinite(number) && number == std::floor(number), notWhole);
    require(number >= static_cast<double>(low), tooLow);
    require(number <= static_cast<double>(high), tooHigh);
    return static_cast<T>(number);
  }
};
template <class T = int>
Whole<T> whole(int64_t low, std::type_identity_t<T> high, const std::string& failure) {
  return {low, high, failure, failure, failure};
}

// For members that a protocol lets pass unchecked.
inline bool anything(const Value& value) {
  return !value.absent();
}
inline std::optional<std::string> textIfAny(const Value& value) {
  return value.kind() == Kind::text ? std::optional(value.text()) : std::nullopt;
}

Rule<bool> flag(std::string failure);
Rule<bool> exactFlag(bool only, std::string failure);
// Lengths are bytes. Without `isAllowed` any byte will do.
Rule<std::string> text(size_t least, size_t most, std::string failure, bool (*isAllowed)(char) = nullptr);
Rule<std::string> textThat(std::function<bool(std::string_view)> passes, std::string failure);
Rule<std::string> oneOf(std::vector<std::string> words, std::string failure);

// The enumerator at the place of the word. `words` must outlive the rule.
template <class Enum>
Rule<Enum> word(std::span<const std::string_view> words, std::string failure) {
  return [=](const Value& value) {
    const auto found = std::ranges::find(words, value.text());
    require(found != words.end(), failure);
    return static_cast<Enum>(found - words.begin());
  };
}

// An empty object counts as an empty list. One with members fails with `notDense`, or else with `failure` too.
Table denseList(const Value& value, size_t most, std::string_view failure, std::string_view notDense = {});

template <class R>
Rule<std::vector<ReadBy<R>>> listOf(R element, size_t most, std::string failure, std::string notDense = "") {
  return [=](const Value& value) {
    const Table list = denseList(value, most, failure, notDense);
    const int length = list.length();
    std::vector<ReadBy<R>> read;
    read.reserve(length);
    for (int at = 1; at <= length; at++) read.push_back(element(list.get(at)));
    return read;
  };
}

// An object whose names are data.
template <class R>
Rule<std::map<std::string, ReadBy<R>>> mapOf(Rule<std::string> name, R member, size_t most, std::string notObject,
                                             std::string tooMany) {
  return [=](const Value& value) {
    const Table object(value);
    require(!object.absent(), notObject);
    std::map<std::string, ReadBy<R>> read;
    for (auto entry = object.next({}); !entry.first.absent(); entry = object.next(entry.first)) {
      require(read.size() < most, tooMany);
      std::string key = name(entry.first);
      read.emplace(std::move(key), member(entry.second));
    }
    return read;
  };
}

template <class R>
Rule<std::optional<ReadBy<R>>> maybe(R rule) {
  return [=](const Value& value) { return value.absent() ? std::nullopt : std::optional(rule(value)); };
}

// What must be there, but may be `false`.
template <class R>
Rule<std::optional<ReadBy<R>>> orFalse(R rule) {
  return [=](const Value& value) { return value.isFalse() ? std::nullopt : std::optional(rule(value)); };
}

// What breaks the rule reads as nothing.
template <class R>
Rule<std::optional<ReadBy<R>>> ifSound(R rule) {
  return [=](const Value& value) -> std::optional<ReadBy<R>> {
    if (value.absent()) return std::nullopt;
    try {
      return rule(value);
    } catch (const Error&) {
      return std::nullopt;
    }
  };
}

// A further test of what a rule has read.
template <class R, class Test>
Rule<ReadBy<R>> where(R rule, Test passes, std::string failure) {
  return [=](const Value& value) {
    ReadBy<R> read = rule(value);
    require(passes(read), failure);
    return read;
  };
}

// The test that no two elements of a list agree in this member.
template <class Member>
auto distinct(Member member) {
  return [=](const auto& list) {
    std::set<std::remove_cvref_t<decltype(std::invoke(member, list.front()))>> met;
    for (const auto& element : list) met.insert(std::invoke(member, element));
    return met.size() == list.size();
  };
}

}  // namespace kirvane::online
