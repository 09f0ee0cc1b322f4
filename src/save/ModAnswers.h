#pragma once
#include "base/Name.h"

namespace kirvane {

// What the player has said about mods, in the launcher and in the mod manager: which run, and with which settings. It
// counts as the options file has it. A running game's options hold a copy, which mods could write to.
struct ModAnswers {
  static constexpr Name KEYS[] = {
      "mods"_n,     "modsByVersion"_n, "modsByVersionMigrated"_n, "modsGen2"_n,      "modOptions"_n,
      "cartMods"_n, "modProfiles"_n,   "modProfilesSeeded"_n,     "activeProfile"_n, "safeMode"_n};
};

}  // namespace kirvane
