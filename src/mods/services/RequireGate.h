#pragma once
#include <functional>
#include <string>

namespace kirvane {

struct ModManifest;

// What a session has to say to a module that the sandbox lets pass. It refuses those of the other generation, and in
// developer mode and on the second generation it warns of one that the manifest's permissions don't cover.
std::function<void(const std::string& name)> requireGate(const ModManifest& manifest, int generation, bool developer);

}  // namespace kirvane
