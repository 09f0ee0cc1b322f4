#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// What has happened in a playthrough: events, beaten trainers, gifts taken. The save's `flags` holds true under the
// name of each; only true counts. Mods hear of every change through "flag.changed".
struct Flags {
  static bool get(const Table& save, const std::string& name);
  static void set(const Table& save, const std::string& name);
  static void clear(const Table& save, const std::string& name);
};

}  // namespace kirvane
