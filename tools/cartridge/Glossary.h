#pragma once
#include "Source.h"
#include "base/Value.h"

namespace kirvane::cartridge {

// What the names of a manifest stand for, for whoever writes one for a cartridge of his own. Under a heading with their
// place in the manifest and their kind stands a line for each. tools/collect-names takes from it what the rules know.
std::string glossary(const Sources& sources, const Table& manifest, const std::map<std::string, std::string>& shipped);

}  // namespace kirvane::cartridge
