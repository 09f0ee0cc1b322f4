// The launcher's profiles. Of a profile it applies only the editions' answers; the manager in the game applies all.
#include "base/FreeName.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "mods/installed/LauncherMods.h"

namespace kirvane {

namespace {

Failure noSuchProfile(const std::string& name) {
  return {"there is no profile '" + name + "'"};
}

}  // namespace

// ensureFirst works on the given options before they are listed, and nothing is saved here. An
// empty active name means that no profile is in use.
LauncherMods::Profiles LauncherMods::getProfiles(const Options& options) {
  ModProfiles profiles(options);
  profiles.ensureFirst(discover());
  return {recordsOf<ModProfile>(profiles.list()), profiles.active().value_or("")};
}

// An unknown name is refused before anything changes. The restored answers and the active name
// then go out in the same save.
Result<void> LauncherMods::applyProfile(const std::string& name, const Options& options) {
  if (Result<void> allowed = refusalInSafeMode(options); !allowed) return allowed;
  const ModProfile profile = ModProfiles(options).find(name);
  if (profile.absent()) return noSuchProfile(name);
  profile.restoreVersions(options);
  ModProfiles(options).activate(name);
  return OptionsFile().save(options);
}

// The common end of saving and duplicating: the profile that is kept also becomes the active one.
// If the write fails, the options in memory have already changed.
Result<ModProfile> LauncherMods::keep(const ModProfile& profile, const Options& options) {
  ModProfiles(options).store(profile);
  ModProfiles(options).activate(profile.name());
  const Result<void> written = OptionsFile().save(options);
  return written ? Result<ModProfile>(profile) : written.failure();
}

Result<ModProfile> LauncherMods::saveProfile(const std::string& name, const Options& options) {
  if (name.empty()) return Failure{"a profile needs a name"};
  ModProfile profile = ModProfile::capture(discover(), options);
  profile.name(name);
  return keep(profile, options);
}

// Ends in a save of the options on each way through, which change relies on. An active profile is
// captured anew under its own name. With none active and nothing stored under FIRST_NAME, the
// present setup is stored under that name and becomes active.
Result<void> LauncherMods::syncActiveProfile(const Options& options) {
  const std::string active = getProfiles(options).active, name = active.empty() ? ModProfile::FIRST_NAME : active;
  // With none in use, a stored one stays as it is.
  if (active.empty() && !ModProfiles(options).find(name).absent()) return OptionsFile().save(options);
  const Result<ModProfile> written = saveProfile(name, options);
  return written ? Result<void>() : written.failure();
}

Result<ModProfile> LauncherMods::duplicateProfile(const std::string& name, const Options& options) {
  const ModProfiles profiles(options);
  // Without a deep copy the new name would be written into the original as well. For "Fast",
  // number 1 gives "Fast (Copy)" and number 2 gives "Fast (2)"; names that are taken are passed
  // over.
  ModProfile copy(Merge::deepCopy(profiles.find(name)));
  if (copy.absent()) return noSuchProfile(name);
  copy.name(freeName([&](int number) { return name + (number == 1 ? " (Copy)" : formatText(" (%d)", number)); },
                     [&](const std::string& one) { return !profiles.find(one).absent(); }));
  return keep(copy, options);
}

Result<void> LauncherMods::renameProfile(const std::string& name, const std::string& newName, const Options& options) {
  if (newName.empty()) return Failure{"a profile needs a name"};
  ModProfiles profiles(options);
  ModProfile profile = profiles.find(name);
  if (profile.absent()) return noSuchProfile(name);
  // This changes the stored profile itself, as nothing is stored again afterwards. The active name
  // is kept apart from it and has to follow.
  profile.name(newName);
  if (profiles.active() == name) profiles.activate(newName);
  return OptionsFile().save(options);
}

// In safe mode the next one's answers can't be applied, so the setup then follows no profile.
Result<void> LauncherMods::deleteProfile(const std::string& name, const Options& options) {
  ModProfiles profiles(options);
  profiles.remove(name);
  if (profiles.active() != name) return OptionsFile().save(options);
  // Cleared first, so that the deleted name doesn't stay active when no profile is left.
  profiles.activate(std::nullopt);
  // The list counts from 1, so this is the first profile that remains, or absent if there is none.
  const ModProfile next = profiles.list().at(1);
  return next.absent() || options.isSafeMode() ? OptionsFile().save(options) : applyProfile(next.name(), options);
}

}  // namespace kirvane
