#pragma once
#include "base/FileStore.h"
#include "mods/manifest/ModManifest.h"

namespace kirvane {

// The mods that are installed, as loader and launcher both find them: each folder of "mods" that has a valid manifest.
struct Discovery {
  static constexpr const char* ROOT = "mods";

  static Discovery of(FileStore& files, const std::string& root = ROOT);
  static Result<ModManifest> manifestIn(FileStore& files, const std::string& folder);

  struct Ignored {
    std::string path, reason;
  };
  std::vector<ModManifest> mods;        // in the order of their folders
  std::vector<ModManifest> duplicates;  // an earlier folder has their id
  std::vector<Ignored> ignored;
};

}  // namespace kirvane
