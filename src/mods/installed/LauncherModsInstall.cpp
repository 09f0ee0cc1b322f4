// Mods come from archives and from beside the game, and go again.
#include <algorithm>

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "host/FileSource.h"
#include "host/ZipCheck.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "mods/manifest/Discovery.h"
#include "mods/manifest/Manifest.h"
#include "mods/manifest/SafePath.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

namespace {

// A download lies in the save folder, and is opened there: it may be too large to hold.
std::string onMachine(const std::string& source) {
  Files& files = Files::game();
  // A source that the game's files know becomes a full path below the folder that holds it; any
  // other is taken as a path of the machine as it stands.
  return files.info(source) ? files.whereIs(source) + "/" + source : source;
}

Result<std::shared_ptr<FileSource>> openArchive(const std::string& source) {
  const std::string path = onMachine(source);
  // Four bytes are enough to turn away a file that is no zip before FileSource::open is tried on
  // it.
  const Result<std::string> start = readMachineFile(path, 4);
  if (!start) return Failure{"could not open " + source};
  // The message names the file without its folders: "/a/b/x.zip" gives "x.zip", and a name without
  // a separator stays whole, since npos + 1 is 0.
  if (start->size() < 4 || !start->starts_with("PK"))
    return Failure{"not a zip file: " + source.substr(source.find_last_of("/\\") + 1) +
                   " (need a real .zip; skip Mac ._ files from MTP)"};
  const auto archive = FileSource::open(path);
  return archive ? archive : Failure{"that .zip could not be opened"};
}

// Loose files and folders without a manifest, such as those that systems add, don't count.
Result<std::string> locateRoot(FileSource& archive) {
  std::vector<std::string> roots;
  for (const std::string& name : archive.list("")) {
    // The loop runs to its end before a manifest at the top is accepted, so a name that leads
    // outside refuses the archive in either layout. The entry "." is let through.
    if (!SafePath::safe(name) && name != ".") return Failure{formatText("%q lies outside the mod's folder", name)};
    if (archive.info(name + "/" + Manifest::FILE_NAME)) roots.push_back(name);
  }
  // An empty root means that the mod lies at the top of the archive. This wins over folders that
  // hold a manifest too.
  if (archive.info(Manifest::FILE_NAME)) return std::string();
  if (roots.size() == 1) return roots[0];
  return Failure{roots.empty() ? "no manifest.json found in the .zip" : "the .zip must contain a single mod folder"};
}

// Holds the manifest against what the caller expects, where an empty expectation isn't checked,
// and the files against the reserved baseroms folder. The slash added to each path catches a file
// called "baseroms" itself, while "baseroms.txt" passes.
Result<ModManifest> judgedManifest(const ModPayload& payload, const InstallOptions& options) {
  constexpr size_t LARGEST_MANIFEST = 4 << 20;
  const auto text = payload.source->read(payload.root + Manifest::FILE_NAME, LARGEST_MANIFEST, 0);
  if (!text) return Failure{"the .zip has no readable manifest.json"};
  Result<ModManifest> manifest = Manifest::decode(*text, "");
  if (!manifest) return Failure{"invalid mod manifest: " + manifest.message()};
  if (!options.expectId.empty() && manifest->id != options.expectId)
    return Failure{"zip is for '" + manifest->id + "', expected '" + options.expectId + "'"};
  // In any spelling, as the drive of a portable folder may know no other.
  for (const auto& [path, size] : payload.files)
    if (lowerCase(path + "/").starts_with("baseroms/"))
      return Failure{"mod archives must not include user-supplied baseroms/ files"};
  if (!options.expectVersion.empty() && manifest->version != options.expectVersion)
    return Failure{"zip is version '" + manifest->version + "', expected '" + options.expectVersion + "'"};
  // The manifest was decoded with an empty path. It gets the place where ModSwap::install puts the
  // mod, whatever folder the archive used.
  manifest->path = Discovery::ROOT + ("/" + manifest->id);
  return manifest;
}

// Lists the mods in the game folders whose ids aren't installed yet and, with adopt, installs each
// of them, leaving the message of that attempt in the row's err.
std::vector<StrayRow> scanStrays(bool adopt) {
  std::map<std::string, std::string> known = LauncherMods::installedVersions();
  std::vector<StrayRow> rows;
  for (const std::string& folder : gameFolders()) {
    if (Files::game().mounted(folder)) continue;
    ModHome beside(folder);
    for (const ModManifest& mod : Discovery::of(beside).mods) {
      // Links are passed over before an id is claimed. The emplace claims it, so when two folders
      // hold the same id, the first one gets the row.
      if (beside.isLink(mod.path) || !known.emplace(mod.id, mod.version).second) continue;
      StrayRow& row = rows.emplace_back(mod.id, mod.name, folder);
      if (!adopt) continue;
      const Result<ModPayload> payload = ModPayload::of(FileSource::folder(folder), mod.path);
      row.err = payload ? ModSwap::ofThisMachine().install(mod.id, *payload).message() : payload.message();
    }
  }
  std::ranges::sort(rows, {}, &StrayRow::id);
  return rows;
}

// Absent takes the answers away.
void setEveryAnswer(Options options, const std::string& id, const Value& answer) {
  // The caller saves its own Options after this call, so the copy taken here has to share its
  // tables. The general answer is set in any case, an edition's just where it already has one for
  // this id.
  options.ensure("mods"_n).set(id, answer);
  for (const auto& [edition, answers] : options.table("modsByVersion"_n).entries())
    if (!Table(answers).get(id).absent()) Table(answers).set(id, answer);
}

}  // namespace

// Each step runs if the one before it succeeded; otherwise the failure is handed down the chain,
// so the first reason is the one returned. No file of the mod is written before swap.install.
Result<ModManifest> LauncherMods::installZip(const std::string& source, const InstallOptions& options, ModSwap swap) {
  const auto archive = openArchive(source);
  const Result<std::string> root = archive ? locateRoot(**archive) : archive.failure();
  const Result<ModPayload> payload = root ? ModPayload::of(*archive, *root) : root.failure();
  const Result<ModManifest> manifest = payload ? judgedManifest(*payload, options) : payload.failure();
  if (!manifest) return manifest;
  if (!options.replace && isInstalled(manifest->id))
    return Failure{"a mod named '" + manifest->id + "' is already installed"};
  // This check comes after the manifest has been judged, so an archive for the wrong mod, or for
  // one already installed, is refused first.
  Result<void> installed = checkZip(onMachine(source));
  if (installed) installed = swap.install(manifest->id, *payload);
  return installed ? manifest : installed.failure();
}

// A download that was named is removed however the install ends, also when a refusal kept it from
// being opened. On success the caller gets the version back, or the id when the version is empty.
Result<std::string> LauncherMods::installDownloadedZip(const std::string& modId, const std::string& localPath,
                                                       const std::string& version) {
  if (localPath.empty()) return Failure{modId.empty() ? "missing mod id" : "missing downloaded archive"};
  const auto refusal =
      modId.empty() ? "missing mod id" : BundledMods::shipped().upstreamUpdateError(OptionsFile().load(), modId);
  const Result<ModManifest> installed =
      refusal ? Failure{*refusal} : installZip(localPath, {.replace = true, .expectId = modId});
  static_cast<void>(Files::game().remove(localPath));
  if (!installed) return installed.failure();
  return version.empty() ? modId : version;
}

// More than a lookup: installedVersions goes through discover, which first settles unfinished
// installs and mounts bundled mods.
bool LauncherMods::isInstalled(const std::string& id) {
  return installedVersions().contains(id);
}

std::vector<StrayRow> LauncherMods::strays() {
  return scanStrays(false);
}

std::vector<StrayRow> LauncherMods::adoptStrays() {
  return scanStrays(true);
}

// Writes the mod down as disabled first, then unmounts and deletes it, and last takes the answers
// away. A stop in between thus leaves a mod that is off, not one that is half deleted and still
// on.
Result<void> LauncherMods::uninstall(const std::string& id, ModSwap swap) {
  if (id.empty()) return Failure{"missing mod id"};
  // The id doubles as a folder's name below the mods folder, so it must be a single name and not a
  // path.
  if (id.find_first_of("/\\") != id.npos || id == "." || id == "..") return Failure{"invalid mod id"};
  // Discovery may miss a folder whose manifest can't be read; treesOf still finds it by the
  // folder's name.
  const auto anyTree = [&] {
    return isInstalled(id) ||
           std::ranges::any_of(swap.homes(), [&](ModHome* home) { return !home->treesOf(id).empty(); });
  };
  if (!anyTree()) return Failure{"mod '" + id + "' is not installed"};

  const Options options = OptionsFile().load();
  setEveryAnswer(options, id, false);
  BundledMods::shipped().markRemoved(options, id);
  if (const Result<void> fenced = OptionsFile().save(options); !fenced)
    return Failure{"could not persist disabled state; mod was not deleted: " + fenced.message()};
  if (const Result<void> unmounted = BundledMods::shipped().unmount(id); !unmounted)
    return Failure{"could not unmount bundled seed; it remains disabled: " + unmounted.message()};

  // A folder of another name is known only by its manifest, which may be the first thing to go.
  bool allGone = true;
  // The &= goes on to the next tree even after one has failed, and has() confirms that a tree
  // reported as removed is gone.
  for (ModHome* home : swap.homes())
    for (const std::string& tree : home->treesOf(id)) allGone &= home->removeTree(tree) && !home->has(tree);
  if (!allGone || anyTree()) return Failure{"could not completely delete mod '" + id + "'; it remains disabled"};

  // Drops the false set above, so that a later install of this id doesn't start switched off by
  // it. If this save fails the mod is gone all the same, hence a warning and no failure.
  setEveryAnswer(options, id, {});
  if (const Result<void> cleared = OptionsFile().save(options); !cleared)
    Logger::warn("mod %s deleted, but disabled-state cleanup was not saved: %s", id, cleared.message());
  return {};
}

}  // namespace kirvane
