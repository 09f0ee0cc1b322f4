/*
 * Drives the sync engine from one frame to the next and keeps its request, queue, status and
 * stored state consistent. `update` settles the open request first, and only when none is left
 * does it step a mod application, or start a due pass and run queued steps. Operations call
 * `begin` and then `request`, whose callbacks run in a later `update`. Any failure goes through
 * `fail`, which shows it and drops the remaining work.
 */
#include "sync/SyncEngine.h"

#include "base/Logger.h"
#include "host/net/Addresses.h"

namespace kirvane {

namespace {

// The outer optional tells whether building was tried. A null engine is remembered too, so
// `shared` doesn't try again on every call until `forgetShared`.
std::optional<std::unique_ptr<SyncEngine>> sharedEngine;  // a null one when there is none to be had

std::unique_ptr<SyncEngine> buildShared() try {
  if (Addresses::current().syncOrigin.empty()) return nullptr;
  return std::make_unique<SyncEngine>(SyncStorage::ofGame());
} catch (const std::exception& failure) {
  Logger::warn("save sync is not available: %s", failure.what());
  return nullptr;
}

}  // namespace

SyncEngine* SyncEngine::shared() {
  if (!sharedEngine) sharedEngine = buildShared();
  return sharedEngine->get();
}

void SyncEngine::forgetShared() {
  // Cancelling first releases the handle of a request that still runs, which would otherwise be
  // lost with the engine.
  if (sharedEngine && *sharedEngine) (*sharedEngine)->cancel();
  sharedEngine.reset();
}

// `saves_` is made from the member `storage_`, as the parameter has been moved from by then. This
// relies on `storage_` being declared first.
SyncEngine::SyncEngine(SyncStorage storage, SyncClient client, std::function<int64_t()> now)
    : storage_(std::move(storage)), saves_(storage_.saves()), client_(std::move(client)), now_(std::move(now)) {
  SyncStorage::Bundle stored = storage_.loadBundle();
  state_ = std::move(stored.state);
  auth_ = std::move(stored.auth);
  authStored_ = !stored.authNotStored;
  client_.setAuth(auth_);
  status_ = defaultStatus();
}

void SyncEngine::update(double seconds) try {
  if (seconds > 0) clock_ += seconds;
  if (pending_) settleRequest();
  // An answer's callback may have started the next request, and nothing else may begin beside it.
  if (pending_) return;
  if (applyingMods()) return stepModApply();
  if (!busy()) startDuePass();
  runQueue();
} catch (const std::exception& failure) {
  fail(failure.what());
}

void SyncEngine::settleRequest() {
  const SyncReply reply = client_.poll(pending_->handle);
  if (reply.status == SyncReply::Status::pending) return;
  // `pending_` is emptied before the callbacks run, because they may start a new request that
  // needs its place. `onRefusal` returns true when it has dealt with the error, and `fail` is then
  // skipped.
  const Pending settled = *std::exchange(pending_, std::nullopt);
  client_.release(settled.handle);
  if (reply.status == SyncReply::Status::ok)
    settled.onAnswer(reply.data);
  else if (!settled.onRefusal || !settled.onRefusal(reply))
    fail(reply.err);
}

void SyncEngine::startDuePass() {
  const bool afterSave = uploadAt_ && clock_ >= *uploadAt_;
  if (afterSave) uploadAt_.reset();
  // A pass by the clock may also start after an error, which gives a retry, but not while a
  // conflict waits for the player.
  const bool byItself = clock_ >= autoAt_ && (phase_ == Phase::idle || phase_ == Phase::error);
  if ((afterSave || byItself) && runsByItself()) static_cast<void>(syncNow());  // a failure is in the status
}

void SyncEngine::runQueue() {
  // Stops after 8 steps, or as soon as one starts a request; the rest waits for a later update.
  for (int steps = 0; steps < MAX_STEPS_PER_UPDATE && !pending_ && !queue_.empty(); steps++) {
    // Taken off the queue before it runs, since a step that fails empties the queue.
    const auto step = std::move(queue_.front());
    queue_.pop_front();
    step();
    if (phase_ != Phase::error) finishWhenDone();
  }
}

void SyncEngine::noteSaveWritten() {
  // Each new save moves the deadline: saves at 10 and 13 seconds lead to one upload, due at 18.
  if (runsByItself()) uploadAt_ = clock_ + UPLOAD_DEBOUNCE;
}

// Measured by wall time, because `clock_` advances only with updates. A gap of 59 seconds is too
// short, 60 is enough.
void SyncEngine::noteResumed() {
  if (runsByItself() && !busy() && phase_ != Phase::conflict && now_() - state_.lastSyncAt >= RESUME_MIN_GAP)
    static_cast<void>(syncNow());  // a failure is in the status
}

void SyncEngine::protectPlaythrough(const std::string& version, const std::string& playthroughId) {
  protectedKey_ = SyncState::key(version, playthroughId);
}

void SyncEngine::cancel() {
  dropWork();
  modApply_.reset();
  uploadAt_.reset();
  // An open conflict stays on show, as it still needs the player's answer.
  if (phase_ != Phase::conflict) show(Phase::idle, defaultStatus());
}

void SyncEngine::show(Phase phase, std::string status) {
  phase_ = phase;
  status_ = std::move(status);
}

void SyncEngine::begin(std::string status) {
  show(Phase::checking, std::move(status));
  error_.reset();
}

// A request that couldn't start is both shown as the status and returned. `pending_` is
// overwritten without a check, so callers must make sure that none is open.
Result<void> SyncEngine::request(const SyncClient::Started& started, OnAnswer onAnswer, OnRefusal onRefusal) {
  if (!started) {
    fail(started.message());
    return started.failure();
  }
  pending_ = {*started, std::move(onAnswer), std::move(onRefusal)};
  return {};
}

// The callbacks of a dropped request never run.
void SyncEngine::dropWork() {
  if (pending_) client_.release(pending_->handle);
  pending_.reset();
  queue_.clear();
  passedOver_.reset();
}

void SyncEngine::fail(const std::string& message) {
  error_ = message.empty() ? "sync failed" : message;
  show(Phase::error, "Sync failed: " + *error_);
  dropWork();
}

// A state that is lost costs a question to the player, never progress.
void SyncEngine::persist() {
  // The stored list is rebuilt from the open conflicts each time, so settled ones vanish from it.
  state_.pendingConflicts.clear();
  for (const SyncConflict& open : conflicts_)
    state_.pendingConflicts.push_back({open.key(), open.ours.version, open.ours.playthroughId, open.overlaps()});
  // Credentials that couldn't be stored are tried again at each call until it works.
  if (!authStored_) authStored_ = static_cast<bool>(storage_.saveAuth(auth_));
  static_cast<void>(storage_.save(state_));
}

}  // namespace kirvane
