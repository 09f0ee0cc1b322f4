#include "save/EarlyIds.h"

#include "save/OptionsFile.h"

namespace kirvane {

namespace {

constexpr Name NOTED{"playthroughIds"};
constexpr const char* FLAT = "legacy";  // stood for the flat file, which has become a slot since

}  // namespace

std::string EarlyIds::idOf(const Table& options, const SaveScope& scope, const std::string& slot) {
  const Table noted = options.table(NOTED).table(scope.key());
  return noted.get(slot).text(noted.get(FLAT).text());
}

void EarlyIds::forget(SaveState& state, const SaveScope& scope, const std::string& slot) {
  const Options options = OptionsFile(state).load();
  Table noted = options.table(NOTED).table(scope.key());
  noted.set(noted.get(slot).absent() ? FLAT : slot, {});
  static_cast<void>(OptionsFile(state).save(options));  // otherwise it is looked at again
}

}  // namespace kirvane
