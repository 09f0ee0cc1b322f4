#pragma once
#include "kirvane/Save.h"
#include "save/SaveState.h"

namespace kirvane {

// Where a playthrough begins, and where it goes on after the credits. `boot` is the dataset's boot config with the
// edition as its `version`; whatever it lacks is as in the first edition.

// What mods make of a new game's save through "save.new_game", with all that a game needs. For both generations.
Table shapedByMods(const Table& plain);

// As mods have shaped it. Nothing is written.
Save newGame(const Table& boot, SaveState& state = SaveState::shared());

Spot startSpot(const Table& boot);
Spot defaultHeal(const Table& boot);                 // where a blackout leads until the player has healed somewhere
Spot wakeWhereHealed(Save save, const Table& boot);  // for a player whose place is lost

Spot applyPostGameHome(Save save, const Table& boot);  // moves the player and the heal point there
void continueAtHome(Save save);  // for one that is about to be written in the hall of fame, which has no way out
// That, or a save that was left there by an older build or a cartridge.
bool needsPostGameRescue(const Save& save);

}  // namespace kirvane
