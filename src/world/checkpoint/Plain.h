// What the steps of a checkpoint share: copies that prove a value to be plain data, and the way a step refuses.
#pragma once
#include <climits>

#include "base/Record.h"
#include "base/Result.h"
#include "save/Playthrough.h"

namespace kirvane::checkpoints {

// Ends an operation. `Checkpoint` turns it into its answer.
struct Refused : std::runtime_error {
  explicit Refused(Refusal why) : std::runtime_error(why.message), refusal(std::move(why)) {}
  Refusal refusal;
};

inline void demand(bool holds, const char* code, const char* message) {
  if (!holds) throw Refused({code, message});
}

template <class T>
T granted(std::variant<T, Refusal> answer) {
  if (const auto* refusal = std::get_if<Refusal>(&answer)) throw Refused(*refusal);
  return std::get<T>(std::move(answer));
}

// Through saved-state text and back, so it shares nothing. It fails for all but a table of plain data.
Result<Table> dataCopy(const Value& value);
Table copyOrRefuse(const Value& value, const char* code, const std::string& beforeTheReason);
Table copyOrRaise(const Value& value, const std::string& beforeTheReason = "");
// As a path such as "$.save.player.x"; nothing when they are alike.
std::optional<std::string> firstDifference(const Value& first, const Value& second, const std::string& path = "$");

inline bool isText(const Value& value) {
  return value.kind() == Kind::text;
}
inline bool isNumber(const Value& value) {
  return value.kind() == Kind::number;
}
inline bool isTable(const Value& value) {
  return value.kind() == Kind::table;
}
inline bool isWhole(const Value& value, int lowest = INT_MIN, int highest = INT_MAX) {
  return value.is(value.integer()) && value.integer() >= lowest && value.integer() <= highest;
}
inline bool names(const Value& id, const Table& registry) {
  return isText(id) && isTable(registry.get(id));
}
std::optional<int> denseArraySize(const Value& list, int most);  // nothing for gaps, other keys, or too many

}  // namespace kirvane::checkpoints
