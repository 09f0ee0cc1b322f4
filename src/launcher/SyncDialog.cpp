#include "launcher/SyncDialog.h"

#include "core/Strings.h"
#include "host/net/HostHttp.h"
#include "launcher/Launcher.h"

namespace kirvane::launcher {

SyncDialog::SyncDialog(Launcher& launcher)
    : launcher_(launcher),
      supported_(HostHttp::canHttpRequest()),
      engine_(supported_ ? SyncEngine::shared() : nullptr) {
  if (engine_ && engine_->runsByItself()) static_cast<void>(engine_->syncNow());  // its status tells how it goes
}

bool SyncDialog::inConflict() const {
  return engine_ && engine_->phase() == SyncEngine::Phase::conflict && !engine_->conflicts().empty();
}

void SyncDialog::update(double seconds) {
  if (!engine_) return;
  wasBusy_ |= engine_->busy();
  engine_->update(seconds);
  if (!engine_->busy() && std::exchange(wasBusy_, false)) launcher_.slots.forgetAll();  // it may have fetched saves
  if (!inConflict())
    conflictShown_ = false;
  else if (!std::exchange(conflictShown_, true))
    open_ = true;
}

void SyncDialog::open() {
  open_ = true;
  launcher_.text.blur();
}

void SyncDialog::close() {
  open_ = false;
  code1_ = code2_ = "";
  show(Page::home);
}

void SyncDialog::show(Page page) {
  page_ = page;
  launcher_.text.blur();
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
  return launcher_.traits.os.empty() ? "device" : launcher_.traits.os;
}

void SyncDialog::create() {
  static_cast<void>(engine_->createAccount(deviceLabel()));
}

void SyncDialog::link() {
  if (!engine_->linkDevice(code1_, code2_, deviceLabel())) return;
  code1_ = code2_ = "";
  show(Page::home);
}

void SyncDialog::unlink() {
  static_cast<void>(engine_->unlink());
  show(Page::home);
}

}  // namespace kirvane::launcher
