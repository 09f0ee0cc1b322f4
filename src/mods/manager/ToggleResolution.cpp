/*
 * Works out what follows from switching one mod on or off, without switching anything itself.
 * Enabling walks down to the dependencies and disabling walks up to the dependents, both by
 * recursion. Each flip goes into `result.apply`, which from then on outranks the given enabled set
 * when the walk asks whether a mod is on. Conflicts are looked for only once an enabling walk is
 * over, so that they are judged by the state it leads to.
 */
#include "mods/manager/ToggleResolution.h"

#include <algorithm>

namespace kirvane {

namespace {

struct ToggleWalk {
  const ManifestsById& mods;
  const std::set<std::string>& enabledSet;
  const ModTarget& target;
  const std::set<std::string>& forced;
  ToggleResolution result = {};

  const ModManifest* installed(const std::string& id) const { return mods.contains(id) ? mods.at(id) : nullptr; }
  bool enabledAfter(const std::string& id) const {
    return result.apply.contains(id) ? result.apply.at(id) : enabledSet.contains(id);
  }

  // Without a version and a generation there is no game to judge by, so each mod counts as
  // running.
  bool runsHere(const ModManifest& mod) const {
    const bool anywhere = target.version.empty() && !target.generation;
    return anywhere || ModTargets::runsHere(mod, target, forced.contains(mod.id));
  }
  // Those that count in this game.
  std::vector<DependencySpec> needsOf(const ModManifest& mod) const {
    std::vector<DependencySpec> needs = mod.dependencySpecs;
    std::erase_if(needs, [&](const DependencySpec& spec) { return !ModTargets::specApplies(spec, target); });
    return needs;
  }

  void enable(const std::string& id) {
    // Noted before the dependencies are followed, which is what ends a cycle: if A needs B and B
    // needs A, A already counts as on when B asks for it.
    result.apply[id] = true;
    const ModManifest* mod = installed(id);
    if (!mod) return;
    if (!versionWithin(target.engine, mod->gameVersion))
      result.badVersion.push_back({id, mod->gameVersion, std::string(target.engine), true});
    for (const DependencySpec& spec : needsOf(*mod)) {
      const ModManifest* needed = installed(spec.id);
      if (!needed) {
        result.missing.push_back(spec.id);
      } else if (!versionWithin(needed->version, spec.range)) {
        // A dependency of the wrong version is reported but neither switched on nor followed.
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
      // Mods that are already off, by this walk too, are passed over, so a cycle ends here as
      // well. A dependency that doesn't count in this game drags nobody along.
      if (!enabledAfter(other) || !std::ranges::count(needsOf(*mod), id, &DependencySpec::id)) continue;
      result.alsoDisable.push_back(other);
      disable(other);
    }
  }

  bool meets(const ModManifest& other) const { return enabledAfter(other.id) && runsHere(other); }
  void findConflicts(const std::string& id) {
    const ModManifest* mod = installed(id);
    if (mod && !runsHere(*mod)) return;
    for (const DependencySpec& spec : mod ? mod->conflictSpecs : std::vector<DependencySpec>())
      if (const ModManifest* other = installed(spec.id);
          other && spec.id != id && meets(*other) && versionWithin(other->version, spec.range))
        result.conflicts.push_back(spec.id);
    // The other direction: enabled mods that name this one. If both name each other, the id is
    // listed twice. Without a manifest there is no version to compare, so the range is left out of
    // account.
    for (const auto& [other, theirs] : mods)
      for (const DependencySpec& spec : theirs->conflictSpecs)
        if (spec.id == id && other != id && meets(*theirs) && (!mod || versionWithin(mod->version, spec.range)))
          result.conflicts.push_back(other);
  }
};

}  // namespace

ToggleResolution resolveToggle(const ManifestsById& mods, const std::string& id, bool want,
                               const std::set<std::string>& enabledSet, const ModTarget& target,
                               const std::set<std::string>& forced) {
  ToggleWalk walk{mods, enabledSet, target, forced};
  want ? walk.enable(id) : walk.disable(id);
  if (want)
    for (const auto& [switchedOn, on] : walk.result.apply) walk.findConflicts(switchedOn);
  return walk.result;
}

}  // namespace kirvane
