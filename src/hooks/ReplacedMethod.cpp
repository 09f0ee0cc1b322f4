/*
 * Finds a method through the record's inheritance and runs it only if it differs from ours, with
 * the record itself put first among the arguments.
 */
#include "hooks/ReplacedMethod.h"

#include "base/ModCode.h"
#include "base/SparseLog.h"

namespace kirvane {

std::optional<Values> callReplaced(const Table& record, const Name& method, const Table& ours, Values arguments) {
  if (record.absent()) return std::nullopt;
  const Function found(record.look(method));
  // An inherited method that nobody replaced is the very one in `ours`.
  if (found.absent() || found.is(ours.look(method))) return std::nullopt;
  arguments.insert(arguments.begin(), record);
  try {
    return ModCode::run(found, arguments);
  } catch (const std::exception& failure) {
    SparseLog::error("%sa mod's %s failed: %s", ModCode::tagOf(found), method.text(), failure.what());
    return std::nullopt;
  }
}

}  // namespace kirvane
