/*
 * Runs a function held by a record through ModCode and turns what it raises into a logged error,
 * so that a missing and a failing function look the same to the caller.
 */
#include "hooks/RecordCall.h"

#include "base/ModCode.h"
#include "base/SparseLog.h"

namespace kirvane {

std::optional<Values> callField(const Table& record, const Name& field, const Values& arguments, const char* kind,
                                std::string_view id) {
  const Function function(record.get(field));
  if (function.absent()) return std::nullopt;
  try {
    return ModCode::run(function, arguments);
  } catch (const std::exception& failure) {
    SparseLog::error("%s%s %s failed in %s: %s", ModCode::tagOf(function), kind, id, field.text(), failure.what());
    return std::nullopt;
  }
}

}  // namespace kirvane
