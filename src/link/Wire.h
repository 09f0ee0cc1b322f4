#pragma once
#include "link/LinkMessage.h"

namespace kirvane {

// The border between the network and the game. Whatever a peer or the relay has sent becomes a new record with only the
// fields that its type allows, each of the right kind and within its limits. The catalogue is in Wire.cpp.
struct Wire {
  static constexpr int MAX_INT = 2147483647, MAX_STRING = 64, MAX_NAME = 40, MAX_PARTY = 32;
  static constexpr int MAX_MOVES = 8, MAX_MODS = 256, MAX_RECORDS = 4096, MAX_EXTRA_DEPTH = 8;
  static constexpr int MAX_ROUNDS = 16, MAX_MATCHES = 128;

  static LinkMessage sanitize(const Value& received);  // absent when it is rejected

  // Of a number, or a text that spells one: rounded down, and clamped.
  static std::optional<int> num(const Value& value, int lowest = -MAX_INT, int highest = MAX_INT);
  // Of a text only: so many bytes at most, and never half a character.
  static std::optional<std::string> str(const Value& value, size_t most = MAX_STRING);
  // The same for what may be shown: nothing is left that a text box would take for a token or a break.
  static std::optional<std::string> name(const Value& value, size_t most = MAX_NAME);
  // A copy of a table's texts, numbers, flags and tables, down to MAX_EXTRA_DEPTH levels below it.
  static Table plain(const Value& value, size_t longestText = std::string::npos);
};

}  // namespace kirvane
