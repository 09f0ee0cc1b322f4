#pragma once
#include <set>
#include <string>

#include "base/Value.h"

namespace kirvane {

// All names at a place of a record such as an import manifest: the texts of a list, the keys of a record, or one text.
// In "text.pointers.*" the star stands for each member.
std::set<std::string> namesAt(const Value& record, std::string_view place);

}  // namespace kirvane
