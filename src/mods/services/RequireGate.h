#pragma once
#include <functional>
#include <string>

#include "base/Value.h"

namespace kirvane {

struct ModManifest;

// What a session has to say to a module that the sandbox lets pass. It refuses those of the other generation, and in
// developer mode and on the second generation it warns of one that the manifest's permissions don't cover. One that
// does nothing there goes to the errors.
std::function<void(const std::string& name)> requireGate(const ModManifest& manifest, int generation, bool developer,
                                                         const Table& errors);

}  // namespace kirvane
