#include "mods/manager/ToggleResolution.h"

#include <algorithm>

#include "mods/manifest/ModTargets.h"

namespace kirvane {

namespace {

struct ToggleWalk {
  const ManifestsById& mods;
  const std::set<std::string>& enabledSet;
  std::string_view engine;
  ToggleResolution result = {};

  const ModManifest* installed(const std::string& id) const { return mods.contains(id) ? mods.at(id) : nullptr; }
  bool enabledAfter(const std::string& id) const {
    return result.apply.contains(id) ? result.apply.at(id) : enabledSet.contains(id);
  }

  void enable(const std::string& id) {
    result.apply[id] = true;
    const ModManifest* mod = installed(id);
    if (!mod) return;
    if (!versionWithin(engine, mod->gameVersion))
      result.badVersion.push_back({id, mod->gameVersion, std::string(engine), true});
    for (const DependencySpec& spec : mod->dependencySpecs) {
      const ModManifest* needed = installed(spec.id);
      if (!needed) {
        result.missing.push_back(spec.id);
      } else if (!versionWithin(needed->version, spec.range)) {
        result.badVersion.push_back({spec.id, spec.range, needed->version});
      } else if (!enabledAfter(spec.id)) {
        result.alsoEnable.push_back(spec.id);
        enable(spec.id);
      }
    }
  }

  void disable(const std::string& id) {
    result.apply[id] = false;
    for (const auto& [other, mod] : mods) {
      if (!enabledAfter(other) || !std::ranges::count(mod->dependencySpecs, id, &DependencySpec::id)) continue;
      result.alsoDisable.push_back(other);
      disable(other);
    }
  }

  void findConflicts(const std::string& id) {
    const ModManifest* mod = installed(id);
    for (const DependencySpec& spec : mod ? mod->conflictSpecs : std::vector<DependencySpec>())
      if (const ModManifest* other = installed(spec.id);
          other && spec.id != id && enabledAfter(spec.id) && versionWithin(other->version, spec.range))
        result.conflicts.push_back(spec.id);
    for (const auto& [other, theirs] : mods)
      for (const DependencySpec& spec : theirs->conflictSpecs)
        if (spec.id == id && other != id && enabledAfter(other) && (!mod || versionWithin(mod->version, spec.range)))
          result.conflicts.push_back(other);
  }
};

}  // namespace

ToggleResolution resolveToggle(const ManifestsById& mods, const std::string& id, bool want,
                               const std::set<std::string>& enabledSet, std::string_view engine) {
  ToggleWalk walk{mods, enabledSet, engine};
  want ? walk.enable(id) : walk.disable(id);
  if (want)
    for (const auto& [switchedOn, on] : walk.result.apply) walk.findConflicts(switchedOn);
  return walk.result;
}

}  // namespace kirvane
