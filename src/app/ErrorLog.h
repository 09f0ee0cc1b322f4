#pragma once
#include "base/FileStore.h"

namespace kirvane {

// Adds an uncaught error to "lua-error.log", which players send with their reports, with the time and the build. Only
// printable ASCII gets there. Gives the line that tells the player so, or nothing when it could not be written.
std::optional<std::string> logLuaError(FileStore& files, const std::string& message);

}  // namespace kirvane
