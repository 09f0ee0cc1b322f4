#pragma once
#include "online/gen2/protocol/Vocabulary.h"
#include "online/wire/Schema.h"

// The rules of the second generation's protocol, whose failures are worded from a field's label.
namespace kirvane::gen2::wire {

constexpr int HIGHEST_SPECIES = 251, HIGHEST_LEVEL = 100, PARTY_SLOTS = 6, MOVE_SLOTS = 4, MOST_OF_AN_ITEM = 99;

// A lower bound than the type's comes with `atMost`, and has a text of its own.
template <class T = int>
Whole<T> integer(const std::string& label, int64_t low) {
  const std::string failure = label + " must be a safe integer of at least " + std::to_string(low);
  return {low, Whole<T>::HIGHEST, failure, failure, failure};
}
inline Whole<int64_t> revisionNumber(const std::string& label) {
  return integer<int64_t>(label, 1);
}
inline Whole<MonsterId> idNumber(const std::string& label, std::string failure) {
  return integer<MonsterId>(label, 1).atMost(MAX_PLAYER_ID, std::move(failure));
}

inline Whole<int> coordinate(const std::string& label) {
  const Whole<int> rule = integer(label, 0);
  return rule.atMost(FARTHEST_CELL, rule.tooHigh);
}
// One coordinate of a cell that is a member of S.
template <class S>
std::function<void(S&, const Value&)> axis(Cell S::*cell, int Cell::*which, const std::string& label) {
  return [=, rule = coordinate(label)](S& into, const Value& value) { into.*cell.*which = rule(value); };
}

// Versions 1 to 5 alone, unlike the first generation's.
bool isOperationId(std::string_view id);
inline Rule<std::string> uuid(std::string failure) {
  return textThat(isOperationId, std::move(failure));
}

inline Rule<Direction> directionOf(const std::string& label) {
  return direction(label + " is invalid");
}
inline Rule<std::string> playerName(const std::string& label, bool mayBeEmpty = false) {
  return visibleText(!mayBeEmpty, MAX_NAME_BYTES, label + " is invalid");
}
// One that fits the game's own boxes.
Rule<std::string> shortName(const std::string& label, bool mayBeEmpty = false);

Rule<TravelMode> travelMode(std::string failure);
Rule<FieldAction> fieldAction(std::string failure);
Rule<std::optional<Ailment>> ailmentOrFalse(std::string failure);
std::string_view nameOf(Ailment ailment);

bool isBadge(std::string_view key);  // of either region

// What only its reader needs: it isn't a member of what is read.
template <class T, class R>
Rule<bool> aside(T& place, R rule) {
  return [&place, rule](const Value& value) {
    place = rule(value);
    return true;
  };
}

// A list whose elements are each held against those before them as soon as they are read. The check raises for itself.
template <class R, class T = ReadBy<R>>
Rule<std::vector<T>> listInTurn(
    const std::string& label, size_t most, R element,
    std::type_identity_t<std::function<void(const std::vector<T>& before, const T& next)>> check) {
  return
      [=, tooMany = label + " must be a bounded list", notDense = label + " must be a dense list"](const Value& value) {
        const Table list = denseList(value, most, tooMany, notDense);
        std::vector<T> read;
        const int length = list.length();
        read.reserve(length);
        for (int at = 1; at <= length; at++) {
          T next = element(list.get(at));
          check(read, next);
          read.push_back(std::move(next));
        }
        return read;
      };
}
// The same, for a list that rises by one member.
template <class R, class Member>
auto risingList(const std::string& label, size_t most, R element, Member member, std::string failure) {
  return listInTurn(label, most, std::move(element), [=](const auto& before, const auto& next) {
    require(before.empty() || std::invoke(member, before.back()) < std::invoke(member, next), failure);
  });
}

// "1" and up, without zeros in front.
std::optional<int64_t> numeral(std::string_view digits);
// A person or thing of the player's own cartridge: "obj:12" is the map's twelfth object event...
std::optional<int> objectEventOf(std::string_view spriteRef);
// ...and "ZONE_obj_12" its name in the world.
std::string objectIdOf(std::string_view zone, int objectEvent);

}  // namespace kirvane::gen2::wire
