/*
 * Builds the tables that answer an older mod in place of removed libraries, and counts their use.
 * Their functions hold the mod's context weakly and lock it for a call. standIns notes only rows
 * with an advice, while notingTheRest notes each read of a member that the table lacks.
 */
#include "mods/legacy/LegacyContext.h"

#include <algorithm>

#include "base/Logger.h"
#include "mods/sandbox/Sandbox.h"
#include "mods/services/Lend.h"

namespace kirvane {

void LegacyContext::note(const std::string& call, std::string_view advice) {
  if (const auto known = std::ranges::find(calls, call, &Call::call); known != calls.end()) {
    // The bool adds 1 below INT32_MAX and 0 from there on, so the count stays put and cannot
    // overflow.
    known->count += known->count < INT32_MAX;
    return;
  }
  calls.push_back({call, std::string(advice), 1});
  Logger::warn("[%s] %s was removed from the mod sandbox; %s", modId, call, advice);
}

Values LegacyContext::compileFile(const Value& path) const {
  const auto source = files.read(path);
  if (!source) return nothingBecause("could not open " + path.shown());
  const auto chunk = Sandbox::compile(*source, "@" + path.text(), env);
  return chunk ? Values{*chunk} : nothingBecause(chunk.message());
}

Table standIns(const LegacyMod& mod, const std::string& prefix, std::span<const StandIn> rows) {
  Table library = Table::make();
  for (const StandIn& row : rows)
    library.set(Value(row.name),
                Function([lent = std::weak_ptr(mod), row, call = prefix + row.notedAs](const Values& given) {
                  // Keeps the context alive until the row has returned.
                  const LegacyMod held = stillLoaded(lent);
                  if (row.advice) held->note(call, row.advice);
                  return row.run(held, given);
                }));
  return library;
}

Table notingTheRest(Table library, const LegacyMod& mod, const std::string& prefix, const char* advice) {
  library.meta(Table::make({{"__index"_n, Function([lent = std::weak_ptr(mod), prefix, advice](const Values& given) {
                               // Lua passes the table first and the missing key second.
                               stillLoaded(lent)->note(prefix + given[1].shown(), advice);
                               return Values{};
                             })}}));
  return library;
}

}  // namespace kirvane
