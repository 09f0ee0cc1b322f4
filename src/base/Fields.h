#pragma once
#include "base/Value.h"

namespace kirvane {

// Sets several fields of a record, and gives that record.
inline Table with(Table record, std::initializer_list<std::pair<Name, Value>> fields) {
  for (const auto& [name, value] : fields) record.set(name, value);
  return record;
}

}  // namespace kirvane
