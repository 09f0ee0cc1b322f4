/*
 * Turns the list of mods into plain records for a message, and reads such records back.
 */
#include "link/ModEntry.h"

#include "base/Tables.h"

namespace kirvane {

Table modEntriesRecord(const ModEntries& mods) {
  return listFrom(mods, [](const ModEntry& mod) {
    return Table::make({{"id"_n, mod.id},
                        {"version"_n, orAbsent(mod.version)},
                        {"affectsLink"_n, mod.affectsLink},
                        {"language"_n, mod.language}});
  });
}

ModEntries modEntriesOf(const Table& list) {
  ModEntries mods;
  for (const Table& mod : recordsOf(list)) {
    const Value id = mod.get("id"_n), version = mod.get("version"_n);
    // Read with the defaults of ModEntry: affectsLink holds unless it is stated false, language
    // only if it is stated true. A missing id becomes "?".
    mods.push_back({id.absent() ? "?" : id.shown(), version.absent() ? std::nullopt : std::optional(version.shown()),
                    !mod.get("affectsLink"_n).isFalse(), mod.get("language"_n).isTrue()});
  }
  return mods;
}

}  // namespace kirvane
