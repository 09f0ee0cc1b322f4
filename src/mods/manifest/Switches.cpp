#include "mods/manifest/Switches.h"

#include "base/Tables.h"
#include "save/ModSwitches.h"
#include "save/OptionsFile.h"

namespace kirvane {

bool isSwitchedOn(const ModManifest& mod, const Table& options, const std::string& edition) {
  return ModSwitches(options).enabled(mod.id, edition).value_or(!mod.experimental);
}

void migrateSwitches(const Table& options, const std::vector<ModManifest>& installed) {
  const Table mods = listFrom(installed, [](const ModManifest& mod) {
    return Table::make({{"id"_n, mod.id}, {"experimental"_n, mod.experimental}});
  });
  // When this fails, which is logged, it is done again the next time.
  if (ModSwitches(options).migrate(mods)) static_cast<void>(OptionsFile().save(options));
}

}  // namespace kirvane
