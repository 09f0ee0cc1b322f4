#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Result.h"
#include "host/net/Fetch.h"

namespace kirvane {

struct ShaderPresetEntry {
  std::string name;      // of its file, by which the options know it
  std::string relPath;   // from "shaders/" on
  std::string fullPath;  // on the machine
  bool converted = false;
  std::string title() const;  // the name without its ending
  std::string artifactPath() const;
};

// The presets in the player's folder "shaders", and the download that fills it. Nothing is kept between calls.
class PresetLibrary {
 public:
  static std::optional<std::string> presetDir();
  static std::vector<ShaderPresetEntry> list();  // by name; makes the folder
  static std::optional<ShaderPresetEntry> findEntry(const std::string& name);

  // Poll the job with Fetch. Once it has brought an archive, install that: it gives the number of files written.
  static Fetch::Id downloadPresets();
  static Result<int> installDownloaded();
};

}  // namespace kirvane
