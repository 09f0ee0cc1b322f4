#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/FileStore.h"

namespace kirvane {

class FileSource;

// The public collection is large. Only the presets that suit a handheld are taken from it, with every file that they
// name, in the layout that they have there. Gives the number of files written.
Result<int> copyKeptPresets(FileSource& archive, FileStore& shaders);

// The paths that a preset or a source names, as it spells them: assignments, then includes, then references.
std::vector<std::string> referencesIn(std::string_view text);

}  // namespace kirvane
