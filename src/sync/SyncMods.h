#pragma once
#include <functional>

#include "base/Result.h"
#include "mods/releases/IndexEntry.h"

namespace kirvane {

// What a mod list would change on this device. It never disables, removes or replaces anything.
struct SyncModPlan {
  struct Install {
    std::string version;  // the list's, for the player to see: the index says which is installed
    IndexEntry entry;
  };
  struct Enable {
    std::string id, edition;
  };
  struct Missing {
    std::string id, version, source;
  };
  struct OptionValues {
    std::string id;
    Table values;
  };

  bool empty() const;  // there is nothing to do; what is missing doesn't count

  Table document;
  std::vector<std::string> indexes;  // to be read first, as they may list what is missing
  std::vector<Install> toInstall;
  std::vector<Enable> toEnable;
  std::vector<Missing> missing;       // neither installed nor listed by an index of ours
  std::vector<OptionValues> options;  // where they differ from this device's
  std::optional<bool> applyOptions;   // the player's answer
};

struct SyncModStep {
  using Outcome = std::optional<Result<void>>;  // nothing while it still goes on
  std::string label;                            // an index's address or a mod's id
  std::function<Outcome()> run;
};

// The mods of a device as a document that travels, and the way from such a document to the same mods here.
class SyncMods {
 public:
  static constexpr int REV = 2;
  static constexpr size_t MAX_OPTION_KEYS = 64, MAX_OPTION_TEXT = 256;

  static Table build(bool includeOptions);
  static SyncModPlan plan(const Table& document);  // looks into the indexes' last listings, and fetches nothing
  // To be run in their order. Those of a plan with indexes only read these, and the document is then planned anew.
  static std::vector<SyncModStep> steps(const SyncModPlan& plan);
};

}  // namespace kirvane
