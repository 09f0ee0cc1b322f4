#pragma once
#include "mods/manifest/ModManifest.h"

namespace kirvane {

// By the player's answer for this edition, or else the shared one. Without either, unless it is experimental.
bool isSwitchedOn(const ModManifest& mod, const Table& options, const std::string& edition);

// The first time that there are mods, gives every edition answers of its own, and writes the options.
void migrateSwitches(const Table& options, const std::vector<ModManifest>& installed);

}  // namespace kirvane
