#pragma once
#include "mods/manager/ManagerRow.h"
#include "mods/manager/ModSwitching.h"

namespace kirvane {

// The manager's tab of profiles. All but applying one is allowed in safe mode.
class ProfilesTab {
 public:
  ProfilesTab(ManagedMods& mods, ManagerPrompts& prompts, ModSwitching& switching)
      : mods_(mods), prompts_(prompts), switching_(switching) {}

  void seed();  // the first time ever, keeps the present setup as a profile
  ManagerRows rows();

 private:
  ModProfiles profiles() const { return ModProfiles(mods_.options()); }
  void saveAs(const std::string& name);
  void rename(ModProfile profile, const std::string& name);
  void remove(const ModProfile& profile);
  void exportActive();
  void importAll();

  ManagedMods& mods_;
  ManagerPrompts& prompts_;
  ModSwitching& switching_;
};

}  // namespace kirvane
