#pragma once
#include <string>

namespace kirvane {

// What is wrong with the name of an "event" or a "hook" that a mod has put a function under; empty when the engine has
// it, in either generation, or when it is an event between mods.
std::string doubtAbout(const std::string& kind, const std::string& name);

}  // namespace kirvane
