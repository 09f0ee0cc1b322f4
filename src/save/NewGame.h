#pragma once
#include "kirvane/Save.h"
#include "save/SaveState.h"

namespace kirvane {

// Where a playthrough begins, and where it goes on after the credits. `boot` is the dataset's boot config with the
// edition as its `version`; whatever it lacks is as in the first edition.

// As mods have shaped it through "save.new_game". Nothing is written.
Save newGame(const Table& boot, SaveState& state = SaveState::shared());

Spot startSpot(const Table& boot);
Spot defaultHeal(const Table& boot);  // where a blackout leads until the player has healed somewhere

Spot applyPostGameHome(Save save, const Table& boot);  // moves the player and the heal point there
// True for a save that an older build left in the hall of fame, which has no way out.
bool needsPostGameRescue(const Save& save);
void askForPostGameRescue(Save save);  // for one that is about to be written there

}  // namespace kirvane
