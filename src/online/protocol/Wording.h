#pragma once
#include "online/wire/Forms.h"

// The rules of the first generation's protocol, whose failures are worded from a field's label.
namespace kirvane::online {

constexpr int HIGHEST_SPECIES = 151, HIGHEST_MOVE = 165, HIGHEST_WIRE_LEVEL = 100, PARTY_SLOTS = 6, MOVE_SLOTS = 4;

template <class T = int>
Whole<T> integer(const std::string& label, int64_t low, std::type_identity_t<T> high = Whole<T>::HIGHEST) {
  return {low, high, label + " must be an integer", label + " must be at least " + std::to_string(low),
          label + " must be at most " + std::to_string(high)};
}

// With one text for every fault, as the starting data has it.
inline Whole<int> integerIn(const std::string& name, int low, int high = Whole<int>::HIGHEST) {
  return whole(low, high, name + " must be an integer in " + std::to_string(low) + ".." + std::to_string(high));
}

inline Whole<int> cellCoordinate(const std::string& label) {
  return integer(label, 0, FARTHEST_CELL);
}

// Of someone who may stand between two cells.
inline Rule<double> position(const std::string& label) {
  return [notFinite = label + " must be finite", tooFar = label + " is out of range"](const Value& value) {
    const double number = value.number(NAN);
    require(std::isfinite(number), notFinite);
    require(std::abs(number) <= FARTHEST_CELL, tooFar);
    return number;
  };
}

inline Whole<PlayerId> socialPlayerId(const std::string& label) {
  return whole<PlayerId>(1, MAX_PLAYER_ID, label + " must be a valid player id");
}

inline Rule<std::string> uuidOf(const std::string& label) {
  return uuid(label + " must be a UUID");
}

inline Rule<std::string> gameVersion() {
  return oneOf({"oxa"}, "Quenvik Gen-1 online currently supports Oxa only");
}

}  // namespace kirvane::online
