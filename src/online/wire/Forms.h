#pragma once
#include "base/text/Ascii.h"
#include "core/Direction.h"
#include "online/wire/Rules.h"

// The forms of ids and names, which are the same in both generations' protocols.
namespace kirvane::online {

using PlayerId = int64_t;
using MonsterId = int64_t;  // the server's lasting identity of one monster
using Tick = int64_t;

constexpr PlayerId MAX_PLAYER_ID = 2147483647;
constexpr size_t MAX_NAME_BYTES = 64;
constexpr int FARTHEST_CELL = 65535;  // beyond every map, and small enough to reckon with in pixels

constexpr bool isKeyCharacter(char c) {
  return (c >= 'A' && c <= 'Z') || isDigit(c) || c == '_';
}
constexpr bool isRouteCharacter(char c) {
  return isNamePart(c) || c == '.' || c == ':' || c == '-';
}

bool isUuid(std::string_view id);  // of any version, in either case
// Controls, what can't be seen but changes how a text is shown, and what breaks a line.
bool isForbiddenInNames(char32_t character);

Rule<std::string> uuid(std::string failure);
Rule<std::string> ticket(std::string failure);
Rule<std::string> gameKey(size_t most, std::string failure);  // "OLD_ROD"
Rule<Direction> direction(std::string failure);
// These fail with the label and " is invalid".
Rule<std::string> routeIdentifier(const std::string& label);
Rule<std::string> socialPlayerName(const std::string& label);

// Without what `isForbiddenInNames`, but for line feeds where it may break. Lengths are bytes.
Rule<std::string> visibleText(size_t least, size_t most, std::string failure, bool mayBreak = false);

template <class R>
Rule<std::vector<ReadBy<R>>> boundedList(const std::string& label, size_t most, R element) {
  return listOf(std::move(element), most, label + " must be a bounded list", label + " must be a dense list");
}

// What lets the server know a request that is sent again. No credential.
std::string nextOperationId();

}  // namespace kirvane::online
