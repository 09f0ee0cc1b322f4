// What is installed and how it stands, and the player's switches.
#include <algorithm>

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/TextTable.h"
#include "base/text/Ascii.h"
#include "core/GameVersion.h"
#include "host/net/Addresses.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "mods/manager/ToggleResolution.h"
#include "mods/manifest/Discovery.h"
#include "mods/manifest/Manifest.h"
#include "mods/manifest/Switches.h"
#include "mods/releases/ModIndex.h"
#include "save/ModSwitches.h"

namespace kirvane {

namespace {

using RowStatus = LauncherModRow::Status;

// Keeps pointers into the given list, which must outlive the index and not be reordered. Of two
// manifests with one id the first stays, as emplace ignores the second.
ManifestsById indexedById(const std::vector<ModManifest>& manifests) {
  ManifestsById byId;
  for (const ModManifest& manifest : manifests) byId.emplace(manifest.id, &manifest);
  return byId;
}

// The verdict on each mod of one list.
struct RowJudge {
  const ManifestsById mods;
  const ModTarget& target;
  // Both sets have to be complete before statusFor is asked, since the verdict on one mod looks up
  // the others.
  std::set<std::string> enabled = {}, forced = {};

  // An empty version means that no particular game is asked about, and then no mod is ruled out.
  bool runsHere(const ModManifest& mod) const {
    return target.version.empty() || ModTargets::runsHere(mod, target, forced.contains(mod.id));
  }

  // Gives the tail of "Needs <id> ...", such as "(disabled)", or an empty string when the
  // dependency is met. The contains() test has to stay first, as the at() calls below would throw
  // for an unknown id. When just the version is wrong, the range asked for is the answer.
  std::string lackOf(const DependencySpec& spec) const {
    if (!mods.contains(spec.id)) return "(not installed)";
    if (!enabled.contains(spec.id)) return "(disabled)";
    if (!runsHere(*mods.at(spec.id))) return "(not for " + ModTargets::gameLabel(target.version) + ")";
    return versionWithin(mods.at(spec.id)->version, spec.range) ? "" : spec.range;
  }

  // The first finding wins, so the order of the checks is their ranking: a mod for another game
  // isn't examined for conflicts, and a conflict hides an unmet dependency. Dependencies are
  // looked at for disabled mods as well, conflicts for enabled ones alone.
  std::pair<RowStatus, std::string> statusFor(const ModManifest& mod) const {
    if (!runsHere(mod)) return {RowStatus::otherGame, ModTargets::detail(mod, target.version)};
    if (!target.version.empty() && !ModTargets::supports(mod, target))
      return {RowStatus::warn, "Forced onto " + ModTargets::gameLabel(target.version) + " by you (untested)"};
    // The loop returns on its first turn, so one conflict is named even if there are several.
    if (enabled.contains(mod.id))
      for (const std::string& other : resolveToggle(mods, mod.id, true, enabled, target, forced).conflicts)
        return {RowStatus::conflict, "Conflicts with " + mods.at(other)->name};
    if (!target.devEngine() && !versionWithin(target.engine, mod.gameVersion))
      return {RowStatus::warn, formatText("Needs engine %s (have %s)", mod.gameVersion, target.engine)};
    for (const DependencySpec& spec : mod.dependencySpecs)
      if (const std::string lack = lackOf(spec); !lack.empty() && ModTargets::specApplies(spec, target))
        return {RowStatus::warn, "Needs " + spec.id + " " + lack};
    return {RowStatus::ok, "Ready"};
  }
};

// Looks in one direction. Either mod may be the one that declares the conflict, so
// checkDependencies asks this both ways round.
bool declaresConflict(const ModManifest& mod, const ModManifest& with) {
  return std::ranges::any_of(mod.conflictSpecs, [&](const DependencySpec& spec) {
    return spec.id == with.id && versionWithin(with.version, spec.range);
  });
}

}  // namespace

// Settling comes first, so that an interrupted install is finished or cleared before anything
// looks for mods. A bundled mod that can't be mounted is logged and doesn't stop the caller.
void LauncherMods::prepare() {
  ModSwap::ofThisMachine().settle();
  for (const auto& [id, error] : BundledMods::shipped().mountAvailable().failed)
    Logger::warn("bundled mod %s was not mounted: %s", id, error);
}

std::vector<ModManifest> LauncherMods::discover() {
  prepare();
  return Discovery::of(Files::game()).mods;
}

// Works in two passes: the first collects which mods are switched on and which are forced, the
// second judges each mod against these sets.
std::vector<LauncherModRow> LauncherMods::deriveList(std::vector<ModManifest> manifests, const Options& options,
                                                     const ModTarget& target) {
  // Sorting has to come before indexedById, which points at the elements: after a later sort the
  // same pointer would show another mod.
  std::ranges::sort(manifests, {}, &ModManifest::id);
  const bool safeMode = options.isSafeMode();
  RowJudge judge{indexedById(manifests), target};
  // In safe mode this answers off for each edition, while the stored switches stay as they are.
  const auto isOn = [&](const ModManifest& mod, const std::string& edition) {
    return !safeMode && isSwitchedOn(mod, options, edition);
  };
  for (const ModManifest& mod : manifests) {
    if (isOn(mod, target.version)) judge.enabled.insert(mod.id);
    if (ModSwitches(options).forced(mod.id, target.version)) judge.forced.insert(mod.id);
  }

  std::vector<LauncherModRow> rows;
  for (const ModManifest& mod : manifests) {
    LauncherModRow& row = rows.emplace_back(mod);
    // The badge falls back in steps: the experimental mark, then the manifest's category, then its
    // profile.
    row.badge = mod.experimental ? "EXPERIMENTAL" : upperCase(mod.raw.get("category"_n).text(mod.profile));
    row.targets = ModTargets::chip(mod);
    row.enabled = judge.enabled.contains(mod.id);
    for (const EditionRecord& edition : GameVersion::all()) row.enabledByVersion[edition.id] = isOn(mod, edition.id);
    // Safe mode takes the place of the verdict, so conflicts and unmet dependencies aren't shown
    // while it is on.
    std::tie(row.status, row.statusDetail) =
        safeMode ? std::pair(RowStatus::safeMode, std::string("Disabled by safe mode")) : judge.statusFor(mod);
    // Without a version there is no game to ask about, and the row keeps its default.
    if (!target.version.empty()) row.targetsHere = judge.runsHere(mod);
    row.safeMode = safeMode;
  }
  return rows;
}

// The switches are migrated before the rows are derived, with the same manifests, so the rows are
// built from the migrated options.
std::vector<LauncherModRow> LauncherMods::list(const std::string& version) {
  const std::vector<ModManifest> manifests = discover();
  const Options options = OptionsFile().load();
  migrateSwitches(options, manifests);
  std::vector<LauncherModRow> rows = deriveList(manifests, options, {version});
  for (LauncherModRow& row : rows) {
    row.imports = RequiredImports(row.manifest).inspect();
    // Imports rank last: a row that already carries a warning, a conflict or safe mode keeps that
    // status.
    if (row.status != RowStatus::ok || row.imports.missingRequired == 0) continue;
    row.status = RowStatus::needsImport;
    // Names the first import that isn't present. The iterator isn't compared with the end, so a
    // nonzero missingRequired has to mean that such a row exists.
    row.statusDetail =
        "Needs import: " + std::ranges::find(row.imports.rows, false, &RequiredImports::Row::present)->spec.name;
  }
  return rows;
}

// Each call discovers the mods anew instead of reading a stored list, so callers in a loop should
// keep the result.
std::map<std::string, std::string> LauncherMods::installedVersions() {
  std::map<std::string, std::string> versions;
  for (const ModManifest& manifest : discover()) versions[manifest.id] = manifest.version;
  return versions;
}

// Conflicts are entries of the same list, so they count as issues just as missing and incompatible
// dependencies do.
bool DependencyReport::hasIssues() const {
  return std::ranges::any_of(deps, [](const Entry& entry) { return entry.status != Entry::Status::satisfied; });
}

// Reports an entry for each dependency that applies, met or not, and then the conflicts. An absent
// options table means that the switches don't matter, so a conflicting mod is listed even if it is
// off. An empty version lets every dependency apply.
DependencyReport LauncherMods::checkDependencies(const ModManifest& manifest, const Table& options,
                                                 const std::string& version,
                                                 const std::vector<ModManifest>& installed) {
  using enum DependencyReport::Entry::Status;
  const ManifestsById mods = indexedById(installed);
  const auto find = [&](const std::string& id) { return mods.contains(id) ? mods.at(id) : nullptr; };
  DependencyReport report;
  for (const DependencySpec& spec : manifest.dependencySpecs) {
    if (!version.empty() && !ModTargets::specApplies(spec, {version})) continue;
    const ModManifest* needed = find(spec.id);
    const std::string github = resolveDependencyRepo(spec.id, &manifest, needed);
    // The test for null comes first, as needed is null for a mod that isn't installed; its entry
    // then shows the id as name and no installed version. If the range asks for 2 or later and 1.4
    // is installed, the status is incompatible.
    report.deps.push_back({!needed                                      ? missing
                           : versionWithin(needed->version, spec.range) ? satisfied
                                                                        : incompatible,
                           spec.id, needed ? needed->name : spec.id, spec.range, needed ? needed->version : "", github,
                           github.empty() ? "" : "https://" + Addresses::current().githubWeb + "/" + github});
  }

  // Keeps a mod from being listed twice when both sides declare the conflict.
  std::set<std::string> listed;
  const auto addConflict = [&](const ModManifest& other) {
    if ((options.absent() || isSwitchedOn(other, options, version)) && listed.insert(other.id).second)
      report.deps.push_back(
          {.status = conflict, .id = other.id, .name = other.name, .installedVersion = other.version});
  };
  for (const DependencySpec& spec : manifest.conflictSpecs)
    if (const ModManifest* other = find(spec.id); other && declaresConflict(manifest, *other)) addConflict(*other);
  // The other direction: an installed mod may name this one although this one doesn't name it.
  for (const ModManifest& other : installed)
    if (other.id != manifest.id && declaresConflict(other, find(manifest.id) ? *find(manifest.id) : manifest))
      addConflict(other);
  return report;
}

// Goes from the most particular source to the most general and returns the first repository it
// finds: the parent's dependency entry, its dependency_sources table, the installed mod, the
// cached index. Either pointer may be null, and an empty string means that none is known.
std::string LauncherMods::resolveDependencyRepo(const std::string& id, const ModManifest* parent,
                                                const ModManifest* installed) {
  if (parent) {
    for (const DependencySpec& spec : parent->dependencySpecs)
      if (spec.id == id && !spec.github.empty()) return spec.github;
    const std::string source = Manifest::parseGithub(parent->raw.table("dependency_sources"_n).get(id)).valueOr("");
    if (!source.empty()) return source;
  }
  if (installed && !installed->github.empty()) return installed->github;
  for (const IndexEntry& listed : ModIndex::cachedMods())
    if (listed.id == id)
      if (const std::string repo = Manifest::parseGithub(listed.github).valueOr(""); !repo.empty()) return repo;
  return "";
}

Table LauncherMods::translationStrings() {
  constexpr size_t LARGEST_CATALOGUE = 16 << 20;
  std::vector<ModManifest> manifests = discover();
  Table merged = Table::make();
  // The rows come sorted by id, so where two mods translate the same English text, the one with
  // the later id wins.
  for (const LauncherModRow& row : deriveList(std::move(manifests), OptionsFile().load())) {
    const std::string path = row.manifest.path + "/lang/strings.lua";
    if (!row.enabled || !Files::game().info(path)) continue;
    const Result<std::string> source = Files::game().read(path, LARGEST_CATALOGUE);
    const auto texts = source ? runForTextTable(*source) : source.failure();
    if (!texts) Logger::warn("%s is skipped: %s", path, texts.message());
    // A catalogue that failed has been logged and adds nothing here. Empty translations are
    // skipped, so they can't blank the text of an earlier mod.
    for (const auto& [english, translated] : texts.valueOr({}))
      if (!translated.empty()) merged.set(english, translated);
  }
  // With no translations at all the caller gets an absent table, not an empty one.
  return merged.empty() ? Table() : merged;
}

Result<void> LauncherMods::refusalInSafeMode(const Options& options) {
  return options.isSafeMode() ? Failure{"mods can't be changed in safe mode"} : Result<void>();
}

// The frame for changes to switches and options: load, refuse in safe mode, edit, write.
// syncActiveProfile does the writing and may also take the new state into a profile, so the edit
// itself needs no save.
Result<void> LauncherMods::change(const std::function<void(Options)>& edit) {
  prepare();
  const Options options = OptionsFile().load();
  if (Result<void> allowed = refusalInSafeMode(options); !allowed) return allowed;
  edit(options);
  return syncActiveProfile(options);
}

Result<void> LauncherMods::setEnabled(const std::string& id, bool enabled, const std::string& version) {
  return change([&](const Options& options) { ModSwitches(options).enable(id, enabled, version); });
}

// Goes through change once, so many ids cost one round of loading and saving. An empty version
// stands for every edition, and one that GameVersion doesn't list matches none.
Result<void> LauncherMods::setAllEnabled(const std::vector<std::string>& ids, bool enabled,
                                         const std::string& version) {
  return change([&](const Options& options) {
    for (const EditionRecord& edition : GameVersion::all())
      for (const std::string& id : ids)
        if (version.empty() || version == edition.id) ModSwitches(options).enable(id, enabled, edition.id);
  });
}

Result<void> LauncherMods::setModOptions(const std::string& id, const Table& values) {
  if (id.empty() || values.absent()) return Failure{"a mod's id and its values are needed"};
  // The two ensure calls reach down to this mod's own table. The lambda's Options is a copy that
  // has to share its tables with the one that change writes.
  return change(
      [&](Options options) { Merge::layOver(options.ensure("modOptions"_n).ensure(id), plainOptionValues(values)); });
}

// Read afresh at each call; what ensure may add here isn't written back.
Table LauncherMods::modOptions() {
  return OptionsFile().load().ensure("modOptions"_n);
}

}  // namespace kirvane
