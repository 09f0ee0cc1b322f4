/*
 * Carries out what the player does with mod profiles: switching, saving, renaming, duplicating and
 * deleting. Switching, duplicating and deleting act at once and hand their outcome to changed().
 * Saving and renaming first ask for a name, and work in a commit callback whose Result tells the
 * text prompt whether the name was taken. Each change loads the options anew through
 * seededOptions(), so none works on a copy from before the prompt.
 */
#include "base/FreeName.h"
#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "launcher/mods/InstalledMods.h"

namespace kirvane::launcher {

namespace {

// The first profile is listed before it has ever been stored.
Options seededOptions() {
  const Options options = OptionsFile().load();
  LauncherMods::getProfiles(options);
  return options;
}

bool profileExists(const std::string& name) {
  return std::ranges::count(LauncherMods::getProfiles().list, name, [](const ModProfile& one) { return one.name(); }) >
         0;
}

Failure nameTaken() {
  return {Strings::get("Another profile has that name.")};
}

// Drops the new profile and keeps only success or failure, which is all that changed() and the
// commit callbacks pass on.
Result<void> withoutValue(const Result<ModProfile>& made) {
  return made ? Result<void>() : made.failure();
}

}  // namespace

void InstalledMods::switchProfile(const std::string& name) {
  // nextProfile() comes through here as well, so safe mode holds back both.
  if (!refusedBySafeMode()) changed(LauncherMods::applyProfile(name, seededOptions()));
}

void InstalledMods::nextProfile() {
  const auto [list, active] = LauncherMods::getProfiles();
  // One past the active profile: of three, the last gives 3, which is out of range and wraps to 0.
  // An active name that is not listed gives 4 and wraps as well.
  const size_t next =
      std::ranges::find(list, active, [](const ModProfile& one) { return one.name(); }) - list.begin() + 1;
  if (!list.empty()) switchProfile(list[next < list.size() ? next : 0].name());
}

void InstalledMods::beginSaveProfile() {
  const size_t after = profiles_.list.size();
  const auto commit = [this](const std::string& name) -> Result<void> {
    // A blank name is refused without any words.
    if (trimmed(name).empty()) return Failure{};
    if (profileExists(name)) return nameTaken();
    // Noted before the attempt, so the mods are listed anew however it ends.
    uses_.changes.note();
    return withoutValue(LauncherMods::saveProfile(name, seededOptions()));
  };
  // The suggestion counts on from the number of profiles: with two listed, number 1 gives "PROFILE
  // 3". Names that are already in use are passed over.
  uses_.text.ask({.key = "profsave",
                  .title = Strings::get("Save mod profile"),
                  .hint = Strings::get("Enter a name for this mod profile:"),
                  .text = freeName([&](int number) { return formatText("PROFILE %d", after + number); }, profileExists),
                  .commit = commit});
}

void InstalledMods::beginRenameProfile(const std::string& oldName) {
  const auto commit = [this, oldName](const std::string& name) -> Result<void> {
    if (trimmed(name).empty()) return Failure{};
    // Has to come before the next test, which would find the profile itself and call its own name
    // taken.
    if (name == oldName) return {};
    if (profileExists(name)) return nameTaken();
    uses_.changes.note();
    return LauncherMods::renameProfile(oldName, name, seededOptions());
  };
  actionsOfProfile.clear();
  uses_.text.ask({.key = "profren",
                  .title = Strings::get("Rename profile"),
                  .hint = Strings::get("Enter a new name for this profile:"),
                  .text = oldName,
                  .commit = commit});
}

void InstalledMods::duplicateProfile(const std::string& name) {
  actionsOfProfile.clear();
  changed(withoutValue(LauncherMods::duplicateProfile(name, seededOptions())));
}

void InstalledMods::deleteProfile(const std::string& name) {
  actionsOfProfile.clear();
  changed(LauncherMods::deleteProfile(name, seededOptions()));
}

}  // namespace kirvane::launcher
