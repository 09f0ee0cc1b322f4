#pragma once
#include <map>

#include "base/Value.h"

namespace kirvane {

// What proves this device to the sync service. It is never in the options, which mods see, nor in any text of ours.
struct SyncAuth {
  static SyncAuth sanitize(const Value& raw);
  Table record() const;
  bool operator==(const SyncAuth&) const = default;

  std::string account, deviceToken;  // empty when there is none
};

// What this device remembers of sync between runs: the block "saveSync" of the options.
struct SyncState {
  static constexpr Name KEY{"saveSync"};
  static SyncState sanitize(const Value& raw);
  Table record() const;

  // Moves a token that an earlier build left in the options to its own place. Each boot calls it before any mod runs.
  // Raises Error when the token has to stay.
  static void prepare();

  // A save's name with the service: "oxa/" and its playthrough id. Empty when either part is.
  static std::string key(const std::string& version, const std::string& playthroughId);
  struct KeyParts {
    std::string version, playthroughId;
  };
  static std::optional<KeyParts> splitKey(const std::string& key);

  bool linked(const SyncAuth& auth) const {
    return !account.empty() && auth.account == account && !auth.deviceToken.empty();
  }

  // The service's revision of a save, and the save's own `savedAt`, as they were last exchanged.
  std::optional<double> rev(const std::string& key) const;
  std::optional<double> stamp(const std::string& key) const;
  void setRev(const std::string& key, std::optional<double> rev, std::optional<double> savedAt);

  struct OpenConflict {
    std::string key, version, playthroughId;
    bool overlap = false;
  };

  bool enabled = false;
  std::string account, deviceId, deviceLabel;  // empty when there is none
  double lastSyncAt = 0;                       // of the last pass that ended well
  std::map<std::string, double> revs, stamps;
  std::vector<OpenConflict> pendingConflicts;
};

}  // namespace kirvane
