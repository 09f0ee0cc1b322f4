// How a device comes to an account, and leaves it.
#include "sync/SyncEngine.h"

namespace kirvane {

namespace {

constexpr int UNAUTHORIZED = 401, NOT_FOUND = 404;

// Eight digits such as 12345678 are shown as 1234-5678. Anything else is shown as the service sent
// it, and an absent code as empty text.
std::string shownCode(const Value& code) {
  const std::string text = code.absent() ? "" : code.shown();
  return SyncClient::formatCode(text).value_or(text);
}

}  // namespace

// Credentials are checked and stored before the engine's state changes, so an incomplete reply or
// a failed write leaves the former account in place. The result tells whether the first pass could
// start.
bool SyncEngine::takeAccount(const Table& answer, const std::string& label) {
  const SyncAuth given{answer.get("account"_n).text(), answer.get("deviceToken"_n).text()};
  const bool whole = !given.account.empty() && !given.deviceToken.empty();
  if (const auto stored = whole ? storage_.saveAuth(given) : Failure{"the server sent an unexpected reply"}; !stored) {
    fail(stored.message());
    return false;
  }
  // Another account's revisions could pass for this one's, and let its saves replace ours unasked.
  if (state_.account != given.account) state_ = {};
  state_.enabled = true;
  state_.account = given.account;
  state_.deviceId = answer.get("device"_n).text();
  state_.deviceLabel = label;
  client_.setAuth(auth_ = given);
  // `saveAuth` has just succeeded, so `persist` need not write the credentials again.
  authStored_ = true;
  persist();
  return static_cast<bool>(syncNow());
}

Result<void> SyncEngine::createAccount(const std::string& label) {
  if (busy()) return BUSY;
  // `begin` clears the last error and shows progress, so it must come before `request`, which may
  // fail at once and put its own error there.
  begin("Creating a sync account...");
  return request(client_.create(label), [this, label](const Table& answer) {
    if (takeAccount(answer, label)) codes_ = {shownCode(answer.get("code1"_n)), shownCode(answer.get("code2"_n))};
  });
}

Result<void> SyncEngine::linkDevice(const std::string& code1, const std::string& code2, const std::string& label) {
  if (busy()) return BUSY;
  begin("Linking this device...");
  // Codes that don't have eight digits are refused by the client before anything is sent, and
  // `request` turns that into the error status.
  return request(client_.link(code1, code2, label), [this, label](const Table& answer) { takeAccount(answer, label); });
}

// The conflicts go before `persist`, which would otherwise write them into the emptied state.
// `authStored_` is set so that `persist` leaves the credentials to the explicit write at the end,
// whose failure is reported last and so isn't covered by the idle status.
void SyncEngine::forgetLocal() {
  state_ = {};
  client_.setAuth(auth_ = {});
  codes_.reset();
  devices_.clear();
  conflicts_.clear();
  show(Phase::idle, defaultStatus());
  authStored_ = true;
  persist();
  if (const auto cleared = storage_.saveAuth(auth_); !cleared) fail(cleared.message());
}

Result<void> SyncEngine::unlink() {
  if (!linked()) {
    forgetLocal();
    return {};
  }
  if (busy()) return BUSY;
  begin("Unlinking this device...");
  // With 401 or 404 the service no longer accepts this device, so the local side is cleared as
  // after a success. Other refusals return false: they end as errors and the link is kept.
  const auto isForgotten = [this](const SyncReply& reply) {
    if (reply.code != UNAUTHORIZED && reply.code != NOT_FOUND) return false;
    forgetLocal();
    return true;
  };
  return request(
      client_.unlink(state_.deviceId), [this](const Table&) { forgetLocal(); }, isForgotten);
}

Result<void> SyncEngine::unlinkDevice(const std::string& deviceId) {
  if (deviceId.empty()) return Failure{"no such device"};
  if (!linked()) return NOT_LINKED;
  // Removing this very device must also clear what is stored here, which `unlink` does.
  if (deviceId == state_.deviceId) return unlink();
  if (busy()) return BUSY;
  begin("Unlinking that device...");
  // The pass brings the list of devices up to date.
  return request(client_.unlink(deviceId), [this](const Table&) { static_cast<void>(syncNow()); });
}

// The link and any request under way are left alone; only the passes that ask `runsByItself` stop.
void SyncEngine::setEnabled(bool enabled) {
  state_.enabled = enabled;
  persist();
}

}  // namespace kirvane
