#pragma once
#include <map>

#include "base/Value.h"

namespace kirvane {

struct SyncSaveEntry;

// What proves this device to the sync service. It is never in the options, which mods see, nor in any text of ours.
struct SyncAuth {
  static SyncAuth sanitize(const Value& raw);
  Table record() const;
  bool operator==(const SyncAuth&) const = default;

  std::string account, deviceToken;  // empty when there is none
};

// How far a playthrough has come. The time played tells it. A device's clock may stand still or jump, so it counts only
// where that time is the same.
struct SyncProgress {
  bool isBehind(const SyncProgress& other) const;
  std::optional<double> savedAt, played;  // in seconds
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

  // A save as this device and the service last had it in common.
  struct Exchanged {
    bool isOf(const SyncSaveEntry& save) const;
    bool hasSent(const SyncSaveEntry& save) const;
    bool isLeftOutOf(const SyncSaveEntry& ours) const;  // which may have gone on from an older backup
    std::optional<double> rev;                          // the service's; nothing when the save was never exchanged
    SyncProgress progress;
    std::string digest;       // of its text; older versions of the game kept none
    std::string sent;         // the digests of what has gone up since, which the service may have without our knowing
    std::string resumedFrom;  // see SaveMeta.h; the player has decided on it
  };
  Exchanged exchanged(const std::string& key) const;

  struct OpenConflict {
    std::string key, version, playthroughId;
    bool overlap = false;
  };

  bool enabled = false;
  std::string account, deviceId, deviceLabel;  // empty when there is none
  double lastSyncAt = 0;                       // of the last pass that ended well
  std::map<std::string, Exchanged> saves;      // by key
  std::vector<OpenConflict> pendingConflicts;
};

}  // namespace kirvane
