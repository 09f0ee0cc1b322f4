/*
 * Connects the sync engine with the launcher: it starts a pass, opens the dialog on a conflict,
 * and passes the player's codes and choices on. update() drives the engine once per call and has
 * the slot lists forgotten when its work ends. engine_ is null where HTTP requests aren't
 * supported, and the actions that use it don't check, so callers must ask engine() first.
 */
#include "launcher/SyncDialog.h"

#include "core/Strings.h"
#include "host/net/HostHttp.h"

namespace kirvane::launcher {

SyncDialog::SyncDialog(Uses uses)
    : uses_(uses), supported_(HostHttp::canHttpRequest()), engine_(supported_ ? SyncEngine::shared() : nullptr) {
  if (engine_ && engine_->runsByItself()) static_cast<void>(engine_->syncNow());  // its status tells how it goes
}

// The engine outlives the launcher, and would go on to change mods under a running game.
SyncDialog::~SyncDialog() {
  if (engine_ && engine_->applyingMods()) engine_->cancel();
}

bool SyncDialog::inConflict() const {
  return engine_ && engine_->phase() == SyncEngine::Phase::conflict && !engine_->conflicts().empty();
}

void SyncDialog::resolve(const std::string& save, SyncEngine::Choice choice) {
  uses_.notices.tell(Notices::SYNC, Notice::ofWrite(engine_->resolveConflict(save, choice)));
}

bool SyncDialog::hasStopped() const {
  return engine_ && engine_->linked() && (engine_->phase() == SyncEngine::Phase::error || inConflict());
}

void SyncDialog::update(double seconds) {
  if (!engine_) return;
  // Noted before the engine's step, so that work which ends within this step is still seen as a
  // change from busy to idle.
  wasBusy_ |= engine_->busy();
  engine_->update(seconds);
  if (!engine_->busy() && std::exchange(wasBusy_, false)) uses_.slots.forgetAll();  // it may have fetched saves
  // The flag is cleared when the conflict ends, so the next one opens the dialog again. While the
  // same conflict lasts, a dialog that was closed stays closed.
  if (!inConflict())
    conflictShown_ = false;
  else if (!std::exchange(conflictShown_, true))
    open_ = true;
}

void SyncDialog::open() {
  open_ = true;
  uses_.text.blur();
}

void SyncDialog::close() {
  open_ = false;
  withOptions = true;
  code1_ = code2_ = share_ = "";
  show(Page::home);
}

void SyncDialog::show(Page page) {
  page_ = page;
  uses_.text.blur();
}

TextField SyncDialog::codeField(int which) {
  constexpr size_t MAX_SYNC_CODE = 8;
  return {.key = formatText("sync-code%d", which),
          .title = Strings::get(which == 1 ? "First code" : "Second code"),
          .text = which == 1 ? &code1_ : &code2_,
          .cap = MAX_SYNC_CODE,
          .rule = TextField::Rule::digits};
}

std::string SyncDialog::deviceLabel() const {
  return uses_.traits.os.empty() ? "device" : uses_.traits.os;
}

void SyncDialog::create() {
  static_cast<void>(engine_->createAccount(deviceLabel()));
}

void SyncDialog::link() {
  // After a failure the codes and the page stay, so that the player can correct them.
  if (!engine_->linkDevice(code1_, code2_, deviceLabel())) return;
  code1_ = code2_ = "";
  show(Page::home);
}

void SyncDialog::unlink() {
  static_cast<void>(engine_->unlink());
  show(Page::home);
}

TextField SyncDialog::shareField() {
  constexpr size_t MAX_SHARE_CODE = 6;
  return {.key = "sync-share-code",
          .title = Strings::get("Paste a 6-character mod code"),
          .text = &share_,
          .cap = MAX_SHARE_CODE,
          .rule = TextField::Rule::shareCode};
}

void SyncDialog::getShare() {
  uses_.text.blur();
  static_cast<void>(engine_->fetchShare(share_));
}

void SyncDialog::applyMods() {
  // The callback holds this object and may run many times, which is why the destructor cancels
  // while mods are being applied. Each call notes a change, and the last one clears the progress
  // text.
  static_cast<void>(engine_->applyModPlan([this](int done, int total, const std::string&, bool finished) {
    progress = finished ? "" : Strings::get("%d of %d", done, total);
    uses_.modChanges.note();
    if (finished) uses_.find.refreshFind(false);  // it may have added indexes
  }));
}

}  // namespace kirvane::launcher
