/*
 * Finds records by id, a dataset's before the built-in ones, and calls their functions so that the
 * built-in one stands in when a changed one fails or is refused.
 */
#include "kirvane/rules/BuiltInRecords.h"

#include "base/Logger.h"
#include "hooks/RecordCall.h"

namespace kirvane {

Table BuiltInRecords::findOrOurs(const Table& merged, std::string_view id) const {
  const Table record = merged.table(Value(id));
  return record.absent() ? byId_.table(Value(id)) : record;
}

std::optional<Values> BuiltInRecords::call(const Table& record, std::string_view id, const Name& field,
                                           const Values& arguments, const Review& willDo) const {
  const Value function = record.get(field);
  if (function.kind() != Kind::function) return std::nullopt;
  const Table ours = byId_.table(Value(id));
  // Our own function skips the check and is called once, below.
  if (!ours.get(field).is(function)) {
    const auto answer = callField(record, field, arguments, kind_, id);
    // Without willDo any answer will do. A failed call reaches willDo as empty Values, but is
    // never returned.
    const bool accepted = !willDo || willDo(answer.value_or(Values{}));
    if (answer && accepted) return answer;
    if (answer) Logger::warn("%s %s answered %s in %s", kind_, std::string(id), (*answer)[0].shown(), field.text());
  }
  return callField(ours, field, arguments, kind_, id);
}

}  // namespace kirvane
