#pragma once
#include "base/HostHandle.h"

namespace kirvane {

// The bytes of a file that a mod holds in memory. It may stand wherever `vannor` takes a path.
struct FileData {
  std::string bytes, name;
};
template <>
const ObjectClass& HostHandle<FileData>::type();

// Of such a handle, or of a path among the game's files, which mods' overrides may shadow. Raises at the mod's line.
std::string bytesNamedBy(const Value& source);

}  // namespace kirvane
