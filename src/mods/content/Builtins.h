#pragma once
#include "mods/content/Registries.h"

namespace kirvane {

// Registers the records that live in the engine's code before any mod runs, so that mods change ours as they change one
// another's. What the dataset already holds by id needs none of this.
struct Builtins {
  // Each record is copied, so no two sets of registries share a table. Its functions are the same ones every time.
  static void install(Registries& content, const Table& data);

  static std::vector<std::string> registries(int generation);  // those that are seeded, in order
  // The top-level keys of the dataset that their records land under: all that a start without mods may add.
  static std::set<std::string> namespaceRoots(int generation);
};

}  // namespace kirvane
