/*
 * Moves aside a mod folder among the saves that one shipped mod wrote over another, once the
 * folder is recognised as exactly that. Recognition takes the seed ledger, the folder listings,
 * two marker files and text found in patched files, and a single mismatch leaves the folder alone.
 * There are three outcomes: nothing to do, moved, or a failure to move.
 */
#include <algorithm>

#include "base/text/Format.h"
#include "host/Files.h"
#include "mods/installed/SeedLedger.h"

namespace kirvane {

namespace {

// Compares with a sorted copy, so it relies on list() giving names in order. One extra or missing
// entry makes it false.
bool holdsExactly(DiskFiles& saves, const std::string& folder, std::vector<std::string> names) {
  std::ranges::sort(names);
  return saves.list(folder) == names;
}

bool isLegacyShadow(DiskFiles& saves, const std::string& tree, const LegacyShadow& shadow, const Table& options) {
  for (const ShippedSeed& seed : {shadow.writer, shadow.shadowed})
    if (!SeedLedgerState::of(options, seed.id).currentLazy(seed)) return false;
  const std::string library = tree + "/" + shadow.libraryFolder;
  std::vector<std::string> names = shadow.writtenFiles;
  names.insert(names.end(), shadow.otherFiles.begin(), shadow.otherFiles.end());
  std::string ledger;
  // The marker must equal this text exactly: a path on each line, such as "mods/x/lib/a.lua", in
  // the order of writtenFiles.
  for (const std::string& name : shadow.writtenFiles) ledger += library + "/" + name + "\n";
  // A read of zero bytes shows that the name can be read as a file, without loading it.
  const auto isFile = [&](const std::string& name) { return static_cast<bool>(saves.read(library + "/" + name, 0)); };
  const auto isPatched = [&](const auto& patch) {
    return saves.read(tree + "/" + patch.first).valueOr("").find(patch.second) != std::string::npos;
  };
  return holdsExactly(saves, tree, {shadow.entryScript, shadow.libraryFolder}) && holdsExactly(saves, library, names) &&
         std::ranges::all_of(names, isFile) && saves.read(shadow.ledgerMarker).valueOr("") == ledger &&
         saves.read(shadow.stateMarker).valueOr("") == shadow.shadowed.version &&
         std::ranges::all_of(shadow.patches, isPatched);
}

}  // namespace

Result<std::optional<SeedMountReport::Quarantined>> quarantineLegacyShadow(const LegacyShadow& shadow,
                                                                           const Table& options) {
  using Moved = std::optional<SeedMountReport::Quarantined>;
  DiskFiles saves(Files::game().saveFolder());
  const std::string from = "mods/" + shadow.shadowed.id;
  if (!isLegacyShadow(saves, from, shadow, options)) return Moved();
  const std::string to = formatText("legacy-mod-backups/%s-%s/%s-%s-shadow", shadow.writer.id, shadow.writer.version,
                                    shadow.shadowed.id, shadow.shadowed.version);
  // A backup that is already there is not overwritten.
  Result<void> step = saves.info(to) ? Failure{to + " is there already"} : saves.createFolder(parentOf(to));
  if (step) step = saves.rename(from, to);
  // A rename that reports success is still checked at both ends.
  if (step && (saves.info(from) || !saves.info(to))) step = Failure{"the move did not take place"};
  if (step) return Moved({shadow.shadowed.id, from, to});
  return Failure{formatText("could not move aside what %s wrote into %s, which is blocked for this start: %s",
                            shadow.writer.id, shadow.shadowed.id, step.message())};
}

}  // namespace kirvane
