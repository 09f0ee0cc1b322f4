#include "hooks/ReplacedMethod.h"

#include "base/Logger.h"

namespace kirvane {

static bool failsForTheFirstTime(const Value& culprit) {
  static thread_local Table failed = [] {
    Table weak = Table::make();
    weak.meta(Table::make({{"__mode"_n, "k"}}));
    return weak;
  }();
  const bool first = failed.get(culprit).absent();
  failed.set(culprit, true);
  return first;
}

std::optional<Values> callReplaced(const Table& record, const Name& method, const Table& ours, Values arguments) {
  if (record.absent()) return std::nullopt;
  Value culprit = record;
  try {
    const Function found(record.look(method));
    if (found.absent() || found.is(ours.look(method))) return std::nullopt;
    culprit = found;
    arguments.insert(arguments.begin(), record);
    return found(arguments);
  } catch (const std::exception& failure) {
    if (failsForTheFirstTime(culprit)) Logger::error("a mod's %s failed: %s", method.text(), failure.what());
    return std::nullopt;
  }
}

}  // namespace kirvane
