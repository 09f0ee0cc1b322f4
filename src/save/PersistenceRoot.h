#pragma once
#include "base/FileStore.h"

namespace kirvane {

// Where everything that is kept between runs lies: in the save folder, or in the game's own folder when that holds a
// file "portable.txt" and can be written. Decided once, when first asked with the game's files open.

// What every save, options, storage and import path is read and written through; CacheFs::home() is this too. In
// portable mode it is no part of the game's tree: mount `portableBaseDir` for what is read through Files.
FileStore& persistenceFs();
std::optional<std::string> portableBaseDir();  // absolute
std::string persistenceFolder();               // the one or the other, absolute; empty while there is none

// The folders that a player would call the game's, best first; none on phones and consoles.
std::vector<std::string> gameFolders();
std::vector<std::string> gameFolders(std::string_view system, const std::string& package);
// The first of them that is marked and can be written.
std::optional<std::string> detectPortable(const std::vector<std::string>& folders);

}  // namespace kirvane
