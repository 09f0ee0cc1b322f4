#pragma once
#include <memory>

#include "host/system/Keyring.h"
#include "save/SaveState.h"
#include "sync/SyncState.h"

namespace kirvane {

// Where sync keeps its two records: the state in the options, and the credential in the desktop's keyring or, where
// none answers, in a file that only its owner may read.
class SyncStorage {
 public:
  static constexpr const char* AUTH_FILENAME = "sync_auth.lua";

  static SyncStorage ofGame();  // it asks the keyring only while a sync origin is set
  SyncStorage(SaveState& saves, std::shared_ptr<FileStore> authFiles, std::optional<Keyring> keyring = {})
      : saves_(saves), authFiles_(std::move(authFiles)), keyring_(std::move(keyring)) {}

  struct Bundle {
    SyncState state;
    SyncAuth auth;
    std::optional<std::string> authNotStored;  // why an old token is still in the options
  };
  Bundle loadBundle();  // see SyncState::prepare
  Result<void> save(const SyncState& state);
  void takeExchangedElsewhere(SyncState& state);  // by another window since

  SyncAuth loadAuth() const;
  Result<void> saveAuth(const SyncAuth& auth) const;  // an empty one clears it; an old one then leaves the options

  SaveState& saves() const { return saves_; }

 private:
  std::optional<SyncAuth> legacyAuth() const;
  void dropLegacyAuth() const;
  bool putInKeyring(const SyncAuth& auth) const;

  SaveState& saves_;
  std::shared_ptr<FileStore> authFiles_;
  std::optional<Keyring> keyring_;
  Table lastState_;  // as this run has read or written it: another window keeps its own
};

}  // namespace kirvane
