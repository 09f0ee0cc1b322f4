/*
 * Loads and stores sync's state and credential, and moves a token out of the options to where
 * credentials belong. The credential goes to the keyring if that takes it, else to a file, and an
 * old copy in the options is dropped only once the new one is stored. The state is shared with
 * other windows through the options, so `lastState_` keeps what this run last read or wrote, and
 * only the differences from it are carried into the file. `loadBundle` sets it, and so has to run
 * before `save` or `takeExchangedElsewhere`.
 */
#include "sync/SyncStorage.h"

#include "base/Logger.h"
#include "base/text/SaveSerializer.h"
#include "host/Files.h"
#include "host/net/Addresses.h"
#include "save/OptionsChanges.h"
#include "save/OptionsFile.h"

namespace kirvane {

SyncStorage SyncStorage::ofGame() {
  // In the save folder also where the game is portable: a credential belongs to one device.
  const std::string folder = Files::game().saveFolder();
  // Without a save folder the credential is held in memory only.
  if (folder.empty()) return {SaveState::shared(), std::make_shared<MemoryStore>()};
  std::optional<Keyring> keyring;
  // The entry is named after the folder's last part: "/data/kirvane" gives "kirvane". A path
  // without a slash is taken whole, as `npos + 1` is 0.
  if (!Addresses::current().syncOrigin.empty()) keyring.emplace("save sync", folder.substr(folder.rfind('/') + 1));
  return {SaveState::shared(), std::make_shared<DiskFiles>(folder, DiskFiles::Readers::owner), keyring};
}

// True only when the keyring has the change and no file is left beside it. The file goes last, so
// a keyring that refuses doesn't cost the token. An empty credential removes the entry.
bool SyncStorage::putInKeyring(const SyncAuth& auth) const {
  if (!keyring_) return false;
  if (!(auth == SyncAuth() ? keyring_->remove() : keyring_->write(SaveSerializer::encode(auth.record())))) return false;
  return static_cast<bool>(GuardedFile(*authFiles_, AUTH_FILENAME).remove());
}

Result<void> SyncStorage::saveAuth(const SyncAuth& auth) const {
  if (!putInKeyring(auth)) {
    const GuardedFile file(*authFiles_, AUTH_FILENAME);
    // Returning here leaves an old token in the options, where the next start can find it.
    if (const auto fault = file.write(SaveSerializer::encode(auth.record()), GuardedFile::Backup::newest))
      return Failure{"could not save sync auth: " + fault->message};
  }
  dropLegacyAuth();
  return {};
}

SyncAuth SyncStorage::loadAuth() const {
  if (const auto entry = SaveSerializer::decode(keyring_ ? keyring_->read().valueOr("") : ""))
    return SyncAuth::sanitize(*entry);
  const GuardedFile file(*authFiles_, AUTH_FILENAME);
  const GuardedFile::Content content = file.read();
  const SyncAuth auth = SyncAuth::sanitize(content.table);
  // A token found in the file is offered to the keyring, which removes the file on success. Only a
  // file that stays needs healing.
  if (auth.deviceToken.empty() || !putInKeyring(auth)) file.heal(content, AUTH_FILENAME);
  return auth;
}

// From the files themselves: what OptionsFile reads never holds a token.
std::optional<SyncAuth> SyncStorage::legacyAuth() const {
  for (const std::string& path : OptionsFile(saves_).file().copies()) {
    const std::string text = saves_.files().read(path).valueOr("");
    // Spares decoding the copies that can't hold a token.
    if (text.find("deviceToken") == text.npos) continue;
    const Table block = SaveSerializer::decode(text).valueOr({}).table(SyncState::KEY);
    if (!block.get("deviceToken"_n).absent()) return SyncAuth::sanitize(block);
  }
  return std::nullopt;
}

void SyncStorage::dropLegacyAuth() const {
  if (!legacyAuth()) return;
  const GuardedFile file = OptionsFile(saves_).file();
  Table stored = file.read().table;
  // Reading and writing the block again is what strips the token, as `record` has no field for it.
  stored.set(SyncState::KEY, SyncState::sanitize(stored.get(SyncState::KEY)).record());
  // The next start tries again.
  if (const auto fault = file.write(SaveSerializer::encode(stored), GuardedFile::Backup::newest))
    Logger::error("options save %s", fault->told());
}

SyncStorage::Bundle SyncStorage::loadBundle() {
  const auto legacy = legacyAuth();
  Bundle bundle{.auth = loadAuth()};
  // An old token counts only where no other is stored. Otherwise it is just dropped.
  if (legacy && !legacy->deviceToken.empty() && bundle.auth.deviceToken.empty()) {
    bundle.auth = *legacy;
    if (const auto stored = saveAuth(bundle.auth); !stored) bundle.authNotStored = stored.message();
  } else if (legacy) {
    dropLegacyAuth();
  }
  const Table block = OptionsFile(saves_).load().table(SyncState::KEY);
  bundle.state = SyncState::sanitize(block);
  // Taken before the account is filled in below, so that `save` sees the account as a change and
  // writes it.
  lastState_ = bundle.state.record();
  const bool takesAccount = bundle.state.account.empty() && !bundle.auth.account.empty();
  if (takesAccount) bundle.state.account = bundle.auth.account;
  // A write that fails is in the log, and the next start tries again.
  if (takesAccount && !block.absent() && !bundle.authNotStored) static_cast<void>(save(bundle.state));
  return bundle;
}

void SyncStorage::takeExchangedElsewhere(SyncState& state) {
  const Table block = OptionsFile(saves_).load().table(SyncState::KEY);
  const SyncState stored = SyncState::sanitize(block);
  if (stored.account != state.account) return;
  OptionsChanges::carry(lastState_, state.record(), block);  // what could not be written is known all the same
  // Only the saves are taken over. The rest of the state stays as this window has it.
  state.saves = SyncState::sanitize(block).saves;
  SyncState last = SyncState::sanitize(lastState_);
  // The file's saves become the base, not the merged ones. If the file has rev 5 and ours is an
  // unwritten 6, the 6 still differs and goes out with the next `save`.
  last.saves = stored.saves;
  lastState_ = last.record();
}

Result<void> SyncStorage::save(const SyncState& state) {
  const OptionsFile file(saves_);
  Options options = file.load();
  const Table record = state.record();
  // The options were loaded just now, so what another window changed since stays unless this one
  // changed it too.
  OptionsChanges::carry(lastState_, record, options.ensure(SyncState::KEY));
  auto written = file.save(options);
  // After a failed write the old base stays, and the same changes are tried again next time.
  if (written) lastState_ = record;
  return written;
}

}  // namespace kirvane
