#pragma once
#include "mods/imports/RequiredImports.h"
#include "mods/installed/ModHome.h"
#include "mods/manager/ModProfile.h"
#include "mods/manifest/ModTargets.h"
#include "save/OptionsFile.h"

namespace kirvane {

struct IndexEntry;
struct ReleaseRecord;

struct LauncherModRow {
  enum class Status { ok, warn, conflict, otherGame, safeMode, needsImport };

  ModManifest manifest;  // with its id, name, version, description, repository and dependencies
  std::string badge, targets;
  bool enabled = false;                          // for the edition that was asked about, or else the shared answer
  std::map<std::string, bool> enabledByVersion;  // of every edition
  Status status = Status::ok;
  std::string statusDetail;
  std::optional<bool> targetsHere;  // nothing without an edition
  bool safeMode = false;
  RequiredImports::Inspection imports;  // only `list` looks at them
};

struct DependencyReport {
  struct Entry {
    enum class Status { satisfied, missing, incompatible, conflict };
    Status status;
    std::string id, name;
    std::string range = {}, installedVersion = {}, github = {}, safeUrl = {};  // empty where there is none
  };
  std::vector<Entry> deps;  // the dependencies, then the conflicts
  bool hasIssues() const;
};

struct InstallOptions {
  bool replace = false;
  std::string expectId = {}, expectVersion = {};
};

// A mod that was unpacked beside the game, where the game doesn't look.
struct StrayRow {
  std::string id, name;
  std::string folder;    // the game's folder that it was found in
  std::string err = {};  // why it could not be adopted
};

// The launcher's side of mods, before any game has booted: it runs no entry, and its verdicts are the loader's. It
// keeps nothing: each call looks at the folders and the options anew. An empty edition stands for "every game".
class LauncherMods {
 public:
  // Finishes an install that was cut short and mounts the seeds. Comes before each look at "mods", the loader's too.
  static void prepare();

  // LauncherModsList.cpp
  static std::vector<ModManifest> discover();
  static std::vector<LauncherModRow> list(const std::string& version = "");  // by id
  static std::vector<LauncherModRow> deriveList(std::vector<ModManifest> manifests, const Options& options,
                                                const ModTarget& target = {});
  static std::map<std::string, std::string> installedVersions();
  // Without options every installed mod counts as on.
  static DependencyReport checkDependencies(const ModManifest& manifest, const Table& options = {},
                                            const std::string& version = "",
                                            const std::vector<ModManifest>& installed = discover());
  static std::string resolveDependencyRepo(const std::string& id, const ModManifest* parent,
                                           const ModManifest* installed);
  // From "lang/strings.lua" of the mods that are on, for Strings::load; absent when they have nothing.
  static Table translationStrings();

  // Refused in safe mode. The active profile follows each in the same write.
  static Result<void> setEnabled(const std::string& id, bool enabled, const std::string& version = "");
  // Without an edition, this one gives every edition its answer.
  static Result<void> setAllEnabled(const std::vector<std::string>& ids, bool enabled, const std::string& version = "");
  static Result<void> setModOptions(const std::string& id, const Table& values);  // over those that it has
  static Table modOptions();

  // LauncherModsInstall.cpp
  // The source is a path among the game's files or of the machine, and stays where it is. A failure changes nothing.
  static Result<ModManifest> installZip(const std::string& source, const InstallOptions& options = {},
                                        ModSwap swap = ModSwap::ofThisMachine());
  // Replaces that mod, and removes the download in any case. Gives the version, or without one the id.
  static Result<std::string> installDownloadedZip(const std::string& modId, const std::string& localPath,
                                                  const std::string& version = "");
  static bool isInstalled(const std::string& id);
  static std::vector<StrayRow> strays();
  static std::vector<StrayRow> adoptStrays();  // copies them; they stay where they are
  // It is switched off on the disk first, and stays so when anything fails.
  static Result<void> uninstall(const std::string& id, ModSwap swap = ModSwap::ofThisMachine());

  // LauncherModsRelease.cpp. Each blocks for the download, and goes on as `installDownloadedZip`.
  static Result<std::string> installFromRelease(const std::string& modId, const ReleaseRecord& release);
  static Result<std::string> installFromIndex(const IndexEntry& entry);

  // LauncherModsProfiles.cpp. Each but the first writes the options.
  struct Profiles {
    std::vector<ModProfile> list;
    std::string active;
  };
  static Profiles getProfiles(const Options& options = OptionsFile().load());  // seeds the first one in these options
  static Result<void> applyProfile(const std::string& name, const Options& options = OptionsFile().load());
  static Result<ModProfile> saveProfile(const std::string& name, const Options& options = OptionsFile().load());
  static Result<void> syncActiveProfile(const Options& options = OptionsFile().load());
  static Result<ModProfile> duplicateProfile(const std::string& name, const Options& options = OptionsFile().load());
  static Result<void> renameProfile(const std::string& name, const std::string& newName,
                                    const Options& options = OptionsFile().load());
  static Result<void> deleteProfile(const std::string& name, const Options& options = OptionsFile().load());

 private:
  static Result<void> change(const std::function<void(Options)>& edit);
  static Result<ModProfile> keep(const ModProfile& profile, const Options& options);  // as the active one
  static Result<void> refusalInSafeMode(const Options& options);
};

}  // namespace kirvane
