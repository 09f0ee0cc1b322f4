#pragma once
#include "kirvane/gen2/Save.h"
#include "online/gen2/protocol/Profile.h"

namespace kirvane::gen2::wire {

// The player's catalogue, badges and cards as the screens that show them read them from a save. It is made anew each
// time, so a screen may do with it what it likes. `cartridge` is the dataset before mods; raises Error when it lacks a
// species of the catalogue.
Save progressView(const Table& cartridge, const Profile& profile);

}  // namespace kirvane::gen2::wire
