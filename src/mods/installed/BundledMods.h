#pragma once
#include "base/Result.h"
#include "save/Options.h"

namespace kirvane {

// A mod that comes with the game, reviewed for this release: an archive of the package with one folder in it.
struct ShippedSeed {
  std::string id, version;
  std::vector<std::string> reviewedModules{};  // the private ones that it may require
  std::string archive() const { return "bundled-mods/" + id + "-" + version + ".zip"; }
};

// How to know the tree that one seed of an older build wrote into the folder of another, which it would shadow.
struct LegacyShadow {
  ShippedSeed writer, shadowed;  // as they were then
  std::string entryScript, libraryFolder;
  std::vector<std::string> writtenFiles, otherFiles;         // together, all of that folder
  std::string ledgerMarker, stateMarker;                     // files that the writer left in the save folder
  std::vector<std::pair<std::string, std::string>> patches;  // a file of the tree, and a text that it holds
};

struct SeedMountReport {
  std::vector<std::string> mounted, existing, removed, missing;
  struct Failed {
    std::string id, error;
  };
  std::vector<Failed> failed;
  struct Quarantined {
    std::string id, from, to;
  };
  std::vector<Quarantined> quarantined;
};

// Shows the seeds in "mods" without unpacking them, behind the player's own files. Before one is first seen it is
// switched off on the disk, and the options' ledger `bundledModSeeds` says how far each has come.
class BundledMods {
 public:
  static BundledMods& shipped();  // of this release, which has none
  explicit BundledMods(std::vector<ShippedSeed> seeds = {}, std::optional<LegacyShadow> shadow = {})
      : seeds_(std::move(seeds)), shadow_(std::move(shadow)) {}

  SeedMountReport mountAvailable() const;  // may write the options, so read them afterwards
  Result<void> unmount(const std::string& id) const;

  const ShippedSeed* seedFor(const std::string& id) const;
  bool isMounted(const std::string& id) const;
  // Mounted, and at this moment no folder of the player's could put a file in the place of one of its own.
  bool isReviewedSource(const std::string& id) const;
  std::vector<std::string> reviewedModulesFor(const std::string& id) const;  // none unless it is that

  // It stays away for good, once the caller has written these options. False when nothing was changed.
  bool markRemoved(Table options, const std::string& id) const;
  bool isManaged(const Table& options, const std::string& id) const;  // also after its removal
  std::optional<std::string> upstreamUpdateError(const Table& options, const std::string& id) const;

 private:
  std::vector<ShippedSeed> seeds_;
  std::optional<LegacyShadow> shadow_;
};

}  // namespace kirvane
