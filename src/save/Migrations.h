#pragma once
#include "kirvane/Save.h"
#include "save/SaveState.h"

namespace kirvane {

// Brings a save that an older build wrote up to today's format. Only first-generation games have anything to repair.
// An empty edition is the active one.
void runCoreMigrations(Save save, SaveState& state = SaveState::shared(), const std::string& edition = "");

// Runs what each active mod has registered for the versions since the one that wrote the save. `chains` holds, by mod
// id, lists of {since, apply}. A step that fails ends its mod's run, and the save notes that the next begins there.
void runModMigrations(Save save, const Table& chains, const Table& activeMods);

// For a save that holds a mod's data as an earlier one had it: the mod's steps go on from where they stood in that one.
void rewindModMigrations(Save save, const std::string& mod, const Save& earlier);

// Takes the player's own id off traded monsters, where older builds put it. Gives how many there were.
int repairTradedOtIds(const Save& save);

}  // namespace kirvane
