#pragma once
#include <map>

#include "display/shaders/PresetLibrary.h"

namespace kirvane {

// Mends of a preset's sources, made on the disk before each translation.
class ShaderSourcePatches {
 public:
  struct Patch {
    std::string old, replacement;
  };
  struct FilePatch {
    std::string relPath;  // from the preset's folder
    std::vector<Patch> patches;
  };
  using ByPreset = std::map<std::string, std::vector<FilePatch>>;
  static inline const ByPreset PATCHES;  // no preset needs any

  static void apply(const ShaderPresetEntry& entry, const ByPreset& table = PATCHES);
};

}  // namespace kirvane
