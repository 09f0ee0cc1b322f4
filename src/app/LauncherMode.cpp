#include "app/LauncherMode.h"

#include "app/Shell.h"
#include "base/Logger.h"
#include "launcher/Launcher.h"

namespace kirvane {

LauncherMode::LauncherMode(Shell& shell, const std::string& pendingTab) {
  launcher::LauncherHost host{
      .canPlay = Shell::canPlay, .forceImport = shell.configuration().forceImport, .pendingTab = pendingTab};
  host.onComplete = [&shell](const EditionRecord& edition, const std::string& cart) { shell.bootGame(edition, cart); };
  launcher_ = std::make_unique<launcher::Launcher>(std::move(host));
  Logger::info("launcher open on %s", launcher_->tab());
}

LauncherMode::~LauncherMode() = default;

void LauncherMode::update(double seconds) {
  launcher_->update(seconds);
}

void LauncherMode::draw() {
  launcher_->draw();
}

void LauncherMode::handle(const Event& event) {
  launcher_->handle(event);
}

void LauncherMode::park() {
  launcher_->prepareOverlayHandoff();
}

void LauncherMode::resume() {
  launcher_->resumeAfterOverlay();
}

}  // namespace kirvane
