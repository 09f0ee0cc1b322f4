/*
 * Takes one save through all its steps and gathers what the player is to see in the report that
 * validation returns, to which the difference of mods and the name of a recovered copy are added.
 */
#include "save/Continue.h"

#include "core/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/Kirvane.h"
#include "save/Migrations.h"
#include "save/NewGame.h"
#include "save/Validation.h"

namespace kirvane {

LoadReport prepareToContinue(const ProgressFile::Loaded& loaded, const Table& data, const ModsInPlay& mods) {
  Save save = loaded.save;
  if (Runtime::wants("save.loading"_n)) Runtime::emit("save.loading"_n, Table::make({{"raw"_n, save}}));
  Boxes::ensure(save);
  runModMigrations(save, mods.migrations, mods.manifests);
  // The rescue itself sets postGameHomeOk to true, so a save written afterwards isn't moved home
  // again at its next load.
  if (needsPostGameRescue(save)) {
    applyPostGameHome(save, Data(data).boot());
    for (const Monster& monster : save.party()) Kirvane::heal(data, monster);
  }
  const ModsDiff difference = ModsDiff::of(save, mods.manifests);
  LoadReport report = validate(save, data);
  report.set("modsDiff"_n, difference);
  if (loaded.recovered) report.set("recovered"_n, *loaded.recovered);
  for (const Monster& monster : save.monsters()) stampOT(save, monster);
  return report;
}

}  // namespace kirvane
