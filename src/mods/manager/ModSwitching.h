#pragma once
#include "mods/manager/ManagedMods.h"
#include "mods/manager/ManagerPrompts.h"

namespace kirvane {

// Switching mods in the manager: what the player is asked first, and told when it can't be done.
class ModSwitching {
 public:
  ModSwitching(ManagedMods& mods, ManagerPrompts& prompts) : mods_(mods), prompts_(prompts) {}

  bool refusedInCart();  // and says so
  void toggle(const std::string& id);
  void discard();
  void setOverride(const std::string& id, bool on);  // to try a mod on a game that it isn't made for
  void apply(const ModProfile& profile);             // all of it, or nothing

 private:
  bool blocked(const ToggleResolution& resolution);
  void proceed(const ToggleResolution& resolution);
  void commit(const ModProfile::Answers& flips);
  std::optional<ModProfile::Answers> flipsFor(const ModProfile& profile);

  ManagedMods& mods_;
  ManagerPrompts& prompts_;
};

}  // namespace kirvane
