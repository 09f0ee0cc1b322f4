#pragma once
#include "mods/legacy/LegacyContext.h"

namespace kirvane {

// What `vannor.filesystem.newFile` gives. It opens itself where an operation needs that, and each write reaches the
// overlay at once.
Table hostFile(const LegacyMod& mod, const Value& path, const std::string& mode);

// The data as text, cut to the size where one is given.
std::string cutTo(const Value& data, const Value& size);

}  // namespace kirvane
