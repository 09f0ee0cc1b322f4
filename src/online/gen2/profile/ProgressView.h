#pragma once
#include "kirvane/gen2/Save.h"
#include "online/gen2/protocol/Profile.h"

namespace kirvane::gen2::wire {

// The player's catalogue, badges and cards as the screens that show them read them from a save. It is made anew each
// time, so a screen may do with it what it likes.
struct ProgressView {
  int64_t revision = 0;  // of the story
  bool voskdexUnlocked = false, doziriveUnlocked = false;
  Save save;
};

// Raises Error when the player's own cartridge lacks a species of the catalogue. `cartridge` is the dataset before
// mods.
ProgressView progressView(const Table& cartridge, const Profile& profile);

}  // namespace kirvane::gen2::wire
