#pragma once
#include <map>
#include <set>

#include "mods/manifest/ModTargets.h"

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
// Judges as the loader does for this game, onto which the player may have forced some. Without one nothing is left out.
ToggleResolution resolveToggle(const ManifestsById& mods, const std::string& id, bool want,
                               const std::set<std::string>& enabledSet, const ModTarget& target = {},
                               const std::set<std::string>& forced = {});

}  // namespace kirvane
