#pragma once
#include <functional>

namespace kirvane {

class Game;

// What mods have stored under an early id (save/EarlyIds.h) belongs to the saved game, or to a new one that was given
// up: only the player knows. He is asked once, before the saved game is continued. Mostly there is nothing to ask, and
// it goes on at once.
void claimStrayStorage(Game& game, const std::function<void()>& goOn);

}  // namespace kirvane
