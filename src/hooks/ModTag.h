#pragma once
#include <map>
#include <string>

#include "base/Name.h"

namespace kirvane {

// For the start of a line in the log that tells of something wrong: "[a-mod] ", or nothing when no mod has a part in
// it.
struct ModTag {
  static std::string hook(const Name& hook);       // all whose functions change its answer
  static std::string record(std::string_view id);  // who was the last to write a record of that id
  static std::string author(std::string_view id);  // the same as the bare id of the mod
  static void remember(std::map<std::string, std::string, std::less<>> owners);  // by id, as the loader has merged them
};

}  // namespace kirvane
