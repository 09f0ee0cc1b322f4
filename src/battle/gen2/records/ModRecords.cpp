#include "battle/gen2/records/ModRecords.h"

#include <algorithm>

#include "base/Arguments.h"
#include "base/Logger.h"
#include "hooks/RecordCall.h"

namespace kirvane::gen2 {

Table mergedOrOwn(const Table& merged, const BuiltInRecords& own, std::string_view id) {
  const Table record = merged.table(Value(id));
  return record.absent() ? own.byId().table(Value(id)) : record;
}

std::optional<Values> callOrOwn(const Table& record, const BuiltInRecords& own, const char* kind, std::string_view id,
                                const Name& field, const Values& arguments, bool (*fits)(const Values&)) {
  const Value function = record.get(field);
  if (function.kind() != Kind::function) return std::nullopt;
  if (const auto answer = callField(record, field, arguments, kind, id)) {
    if (!fits || fits(*answer)) return answer;
    Logger::warn("%s %s answered %s in %s", kind, std::string(id), (*answer)[0].shown(), field.text());
  }
  const Table ours = own.byId().table(Value(id));
  return ours.get(field).is(function) ? std::nullopt : callField(ours, field, arguments, kind, id);
}

bool isFiniteNumber(const Values& answer) {
  return fitsAs<double>(answer[0]);
}

bool isNumberOrNothing(const Values& answer) {
  return !answer[0].truthy() || isFiniteNumber(answer);
}

Function functionOf(const Dice& dice) {
  return Function([dice](const Values& given) { return Values{dice.below(std::max(given[0].integer(), 1))}; });
}

Dice diceOf(const Value& random) {
  if (random.kind() != Kind::function) return {};
  return Dice([roll = Function(random)](int count) { return std::clamp(roll({count})[0].integer(), 0, count - 1); });
}

}  // namespace kirvane::gen2
