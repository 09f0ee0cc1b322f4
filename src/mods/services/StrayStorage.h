#pragma once
#include <functional>

#include "base/FileStore.h"

namespace kirvane {

class Game;

// What mods have stored under an early id (save/EarlyIds.h) belongs to the saved game, or to a new one that was given
// up: only the player knows. He is asked once, before the saved game is continued. Mostly there is nothing to ask, and
// it goes on at once.
void claimStrayStorage(Game& game, const std::function<void()>& goOn);

// All that mods have stored in one folder (`Storage::folderOf`). What lies in the other one already stays.
Result<void> copyStorage(FileStore& files, const std::string& from, const std::string& to);

}  // namespace kirvane
