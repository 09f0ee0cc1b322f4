#pragma once
#include <map>
#include <set>

#include "core/Version.h"
#include "mods/manifest/ModManifest.h"

namespace kirvane {

// What else has to switch when one mod is switched, and what stands in the way. It refuses nothing: its caller decides.
struct ToggleResolution {
  std::map<std::string, bool> apply;  // every flip, the one that was asked for included
  std::vector<std::string> alsoEnable, alsoDisable;
  std::vector<std::string> conflicts, missing;  // an id may repeat

  struct BadVersion {
    std::string id, need, got;
    bool engine = false;  // it is the engine's release that this mod won't have, not a dependency's version
  };
  std::vector<BadVersion> badVersion;
};

using ManifestsById = std::map<std::string, const ModManifest*>;
ToggleResolution resolveToggle(const ManifestsById& mods, const std::string& id, bool want,
                               const std::set<std::string>& enabledSet, std::string_view engine = Version::ENGINE);

}  // namespace kirvane
