/*
 * Builds the rows of the profiles tab and carries out what the player picks there. rows() gives
 * each profile its actions for applying, renaming and deleting, followed by fixed rows for saving,
 * export, import and following no profile. Applying goes to ModSwitching, while the other actions
 * work on the options table through profiles(). That only changes the table in memory, so
 * writeOptions() has to follow for a change to last.
 */
#include "mods/manager/ProfilesTab.h"

#include "base/Tables.h"
#include "core/Strings.h"

namespace kirvane {

void ProfilesTab::seed() {
  if (!mods_.showsOwnSetup()) return;
  if (!profiles().ensureFirst(mods_.manifests()).absent()) mods_.writeOptions();
}

ManagerRows ProfilesTab::rows() {
  // Empty when no profile is followed. No name equals an empty optional, so then no row gets the
  // "!" mark.
  const auto active = profiles().active();
  ManagerRows rows;
  for (const ModProfile& profile : profiles().list()) {
    if (profile.absent()) continue;
    const auto askName = [this, profile] {
      prompts_.askName(Strings::get("RENAME?"), ModProfile::LONGEST_NAME, profile.name(),
                       [this, profile](const std::string& name) { rename(profile, name); });
    };
    rows.push_back(
        {profile.name(), [this, profile] { switching_.apply(profile); }, askName,
         [this, profile] { prompts_.ask({"DELETE " + profile.name() + "?"}, [this, profile] { remove(profile); }); },
         profile.name() == active ? "!" : ""});
  }
  rows.push_back({Strings::get("SAVE CURRENT AS.."), [this] {
                    prompts_.askName(Strings::get("PROFILE NAME?"), ModProfile::LONGEST_NAME, {},
                                     [this](const std::string& name) {
                                       // An empty name also comes this way when no profile has it,
                                       // and saveAs() drops it.
                                       if (profiles().find(name).absent()) return saveAs(name);
                                       prompts_.ask({"REPLACE " + name + "?"}, [this, name] { saveAs(name); });
                                     });
                  }});
  rows.push_back({Strings::get("EXPORT.."), [this] { exportActive(); }});
  rows.push_back({Strings::get("IMPORT.."), [this] { importAll(); }});
  rows.push_back({active ? "[AD-HOC]" : "[AD-HOC] (LIVE)", [this] {
                    profiles().activate(std::nullopt);
                    prompts_.notify("AD-HOC SET ACTIVE");
                  }});
  return rows;
}

void ProfilesTab::saveAs(const std::string& name) {
  if (name.empty()) return;
  ModProfile profile = ModProfile::capture(mods_.manifests(), mods_.options());
  // Must come before store(), which finds the profile to replace by this name.
  profile.name(name);
  profiles().store(profile);
  profiles().activate(name);
  mods_.writeOptions();
}

void ProfilesTab::rename(ModProfile profile, const std::string& name) {
  if (name.empty() || name == profile.name()) return;
  if (!profiles().find(name).absent()) return prompts_.notify("NAME TAKEN");
  // Has to be done before the new name is set, because the active profile is known only by its
  // name and the old one would be lost.
  if (profiles().active() == profile.name()) profiles().activate(name);
  profile.name(name);
  mods_.writeOptions();
}

// This very one: another may have been given the same name.
void ProfilesTab::remove(const ModProfile& profile) {
  // The record that the caller holds can still be read after it has left the list, which the next
  // line needs for the name.
  removeFrom(profiles().list(), profile);
  if (profiles().active() == profile.name()) profiles().activate(std::nullopt);
  mods_.writeOptions();
}

void ProfilesTab::exportActive() {
  const auto name = profiles().active();
  if (!name) return prompts_.notify("NO PROFILE");
  prompts_.notify(profiles().find(*name).export_() ? "SAVED " + *name : "EXPORT FAILED");
}

void ProfilesTab::importAll() {
  int count = 0;
  // A file that can't be read or decoded is passed over without a notice and isn't counted. The
  // options are written once, after the last file.
  for (const std::string& path : ModProfile::files())
    if (ModProfile::import(path, profiles().list())) count++;
  if (count > 0) mods_.writeOptions();
  prompts_.notify(count > 0 ? std::to_string(count) + " IMPORTED" : "NO MODLISTS");
}

}  // namespace kirvane
