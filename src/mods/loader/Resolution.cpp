// Dependencies, cycles and conflicts among a roster's mods, and the order in which the rest load.
#include <algorithm>

#include "base/Logger.h"
#include "base/text/Join.h"
#include "mods/loader/Roster.h"

namespace kirvane {

namespace {

using Needs = std::map<std::string, std::vector<std::string>>;  // by mod, in the order of its manifest

// Tarjan's walk: the groups of mods that need one another, each as it is completed.
class CycleFinder {
 public:
  explicit CycleFinder(const Needs& needs) : needs_(needs) {}

  // Gives the lowest place on the stack that the mod leads back to.
  size_t visit(const std::string& id) {
    // A mod met again either is still on the stack, and its place is the answer, or belongs to a
    // finished group and leads nowhere.
    if (!seen_.insert(id).second) {
      const auto open = std::ranges::find(stack_, id);
      return open == stack_.end() ? NOWHERE : open - stack_.begin();
    }
    const size_t place = stack_.size();
    stack_.push_back(id);
    size_t lowest = NOWHERE;
    for (const std::string& needed : needs_.at(id)) lowest = std::min(lowest, visit(needed));
    // The mod leads back to an earlier one, so it stays on the stack for that one to collect. With
    // a and b needing each other, a has place 0 and b place 1; b returns 0 and stays, and a then
    // finds its own place and closes the group of both. A mod that needs itself is a group of one.
    if (lowest < place) return lowest;
    if (lowest == place) cycles.emplace_back(stack_.begin() + place, stack_.end());
    stack_.resize(place);
    return NOWHERE;
  }

  std::vector<std::set<std::string>> cycles;

 private:
  // The largest size_t, so that any real place wins in std::min and a mod outside every cycle
  // compares as greater than its own place.
  static constexpr size_t NOWHERE = -1;
  const Needs& needs_;
  std::set<std::string> seen_;
  std::vector<std::string> stack_;
};

}  // namespace

std::vector<DependencySpec> Roster::applying(const std::vector<DependencySpec>& specs) const {
  std::vector<DependencySpec> kept = specs;
  std::erase_if(kept, [&](const DependencySpec& spec) { return !ModTargets::specApplies(spec, target_); });
  return kept;
}

// The order of the tests decides the reason given. A skipped mod is marked as failed too, so its
// state must be looked at first: its dependants are then skipped as well, without an error. If
// several dependencies are at fault, the first verdict stays.
void Roster::checkDependency(ModRecord& mod, const DependencySpec& spec) {
  const auto block = [&](const std::string& reason) { fail(mod, ModState::blockedDependency, reason); };
  const ModRecord* needed = find(spec.id);
  if (!needed) return block(formatText("missing dependency: %s", spec.id));
  if (!needed->enabled) return block(formatText("dependency %s is disabled", spec.id));
  if (needed->state == ModState::wrongGeneration)
    return skip(mod, formatText("depends on %s, which does not run here (%s)", spec.id, needed->skipReason));
  if (needed->failed) return block(formatText("dependency %s failed to load", spec.id));
  if (!versionWithin(needed->manifest.version, spec.range))
    block(formatText("needs %s@%s, found %s", spec.id, spec.range, needed->manifest.version));
}

// Passes repeat until one fails nobody. If a needs b and b needs a missing c, the first pass may
// check a while b still stands; b fails, and the second pass takes a. It ends because a failed mod
// never becomes active again.
void Roster::enforceDependencies() {
  for (bool changed = true; std::exchange(changed, false);) {
    for (ModRecord* mod : active()) {
      for (const DependencySpec& spec : applying(mod->manifest.dependencySpecs)) checkDependency(*mod, spec);
      changed |= mod->failed;
    }
  }
}

// After the dependency pass, so all that an active mod needs is active.
void Roster::failCycles() {
  Needs needs;
  for (const ModRecord* mod : active()) {
    auto& needed = needs[mod->id()];
    for (const DependencySpec& spec : applying(mod->manifest.dependencySpecs)) needed.push_back(spec.id);
  }
  // The walk looks up each needed id with at(), which throws for one that isn't a key. The pass
  // before has failed every mod whose needs aren't active.
  CycleFinder finder(needs);
  for (const ModRecord* mod : active()) finder.visit(mod->id());
  for (const std::set<std::string>& members : finder.cycles) {
    // The members come from a set, so the trace lists them by id, not along their links.
    const std::string trace = joinedBy(" -> ", members) + " -> " + *members.begin();
    for (const std::string& id : members)
      fail(mods_.at(id), ModState::blockedDependency, formatText("circular dependency: %s", trace));
  }
}

// All are judged before any fails, so that two who name each other both go.
void Roster::enforceConflicts() {
  // Only the mod that declares the conflict fails; one that is merely named stays. A mod that has
  // already failed or is switched off can't cause a conflict.
  std::vector<std::pair<ModRecord*, const ModRecord*>> doomed;
  for (ModRecord* mod : active())
    for (const DependencySpec& spec : mod->manifest.conflictSpecs)
      if (const ModRecord* other = find(spec.id);
          other && other->active() && versionWithin(other->manifest.version, spec.range))
        doomed.emplace_back(mod, other);
  for (const auto& [mod, other] : doomed)
    fail(*mod, ModState::conflict, formatText("conflicts with %s %s", other->id(), other->manifest.version));
}

std::vector<ModRecord*> Roster::order(const Rank& rank) {
  std::vector<ModRecord*> pending = active(), ordered;
  // The sort is stable, so mods of equal rank keep the order of priority and id from active().
  std::ranges::stable_sort(pending, {}, [&](const ModRecord* mod) { return rank(mod->id()); });
  const auto isReady = [&](const ModRecord* mod) {
    // A mod waits only for those still pending, so an optional one that is absent or off holds
    // nobody back. Naming itself doesn't count, or it would wait forever.
    for (const auto* specs : {&mod->manifest.dependencySpecs, &mod->manifest.optionalSpecs})
      for (const DependencySpec& spec : applying(*specs))
        if (spec.id != mod->id() && std::ranges::count(pending, spec.id, &ModRecord::id)) return false;
    return true;
  };
  while (!pending.empty()) {
    // The search starts at the front each time, so a mod goes as soon as its needs are met. With
    // a, c, b by rank and a needing b, the result is c, b, a.
    auto next = std::ranges::find_if(pending, isReady);
    if (next == pending.end()) {
      // Nobody is ready, so a loop is left. Taking the smallest id, whatever its rank, gives the
      // same result on each boot and lets the loop go on.
      next = std::ranges::min_element(pending, {}, &ModRecord::id);
      Logger::warn("optional dependency loop broken at %s", (*next)->id());
    }
    ordered.push_back(*next);
    pending.erase(next);
  }
  return ordered;
}

// Each step can fail a mod that others need, so the dependency pass follows both. Conflicts come
// after cycles so that a mod already lost to a cycle takes no other with it.
std::vector<ModRecord*> Roster::resolve(const Rank& rank) {
  enforceDependencies();
  failCycles();
  enforceDependencies();
  enforceConflicts();
  enforceDependencies();
  return order(rank);
}

}  // namespace kirvane
