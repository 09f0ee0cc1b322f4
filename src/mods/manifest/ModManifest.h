#pragma once
#include <cstdint>

#include "base/Value.h"

namespace kirvane {

using Editions = std::vector<std::string>;  // ids without repeats, in the launcher's order

// Another mod that this one needs, would follow, or can't run beside. Texts that the entry doesn't give are empty.
struct DependencySpec {
  std::string id;
  std::string range;
  std::string github;  // "owner/repo"
  std::optional<Editions> games;
  std::string gameVersion;  // a range of the engine's releases
};

// A file that the player supplies, kept in the mod's folder "baseroms".
struct ImportSpec {
  std::string id, name, description, file;
  std::vector<std::string> md5;  // in lower case
  std::string format = "raw";    // or "n64"
  std::optional<int64_t> size, maxSize;
  bool required = true;
};

// What a mod's "manifest.json" says, once `Manifest::validate` has judged it. Rights and paths are taken from here,
// never from the tables that mods are shown. Texts that the file doesn't give are empty.
struct ModManifest {
  std::string id, name, version;
  std::string entry;  // like the other two files, a safe path inside the folder
  int api = 1;
  double priority = 0;
  std::vector<DependencySpec> dependencySpecs, optionalSpecs, conflictSpecs;
  std::string category = "OTHER";
  std::string gameVersion;
  std::string description;
  std::string github;
  bool experimental = false, language = false;
  std::string profile = "content";
  Editions games;  // never empty
  bool gen2compat = false;
  bool affectsLink = false;
  std::vector<std::string> permissions;
  std::string logUrl;
  std::string optionsSchema, assetsTransforms;
  std::vector<ImportSpec> requiredImports, optionalImports;
  std::string forceEnableEnv;
  std::string path;  // the mod's folder, as "mods/lantern-isle"
  Table raw;         // the file as it was decoded

  bool strict() const { return api >= 2; }  // faults that only cost an older mod a warning fail this one
  bool permits(std::string_view permission) const {
    for (const std::string& granted : permissions)
      if (granted == permission) return true;
    return false;
  }
  Table record() const;  // for mods: new tables throughout
};

}  // namespace kirvane
