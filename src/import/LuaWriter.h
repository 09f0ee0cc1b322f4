#pragma once
#include "base/Value.h"
#include "save/CacheFs.h"

namespace kirvane {

// Writes the records that an import makes as data text. The same records always give the same bytes, whatever order
// they were filled in. What cannot be read back raises: functions, a table within itself, numbers without an end.
class LuaWriter {
 public:
  static std::string encode(const Value& value);
  // Also raises for a module that DataText would refuse as too large.
  static void write(const CacheFs& cache, const std::string& path, const Value& value);
};

}  // namespace kirvane
