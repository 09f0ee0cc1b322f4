#pragma once
#include "save/LoadReport.h"
#include "save/ProgressFile.h"

namespace kirvane {

// The mods of this run, as far as a save cares. Without mods both are absent.
struct ModsInPlay {
  Table manifests;   // a list
  Table migrations;  // see runModMigrations
};

// All that happens to a loaded save before the game adopts it, in the order that mods rely on: "save.loading", their
// migrations, the rescue from the hall of fame, the difference of mods, validation, and an owner for each monster.
LoadReport prepareToContinue(const ProgressFile::Loaded& loaded, const Table& data, const ModsInPlay& mods = {});

}  // namespace kirvane
