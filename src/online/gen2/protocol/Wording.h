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
inline Whole<MonsterId> monsterId(const std::string& label, std::string failure) {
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

}  // namespace kirvane::gen2::wire
