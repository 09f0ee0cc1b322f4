/*
 * Connects the launcher's requests to the shell and translates the headset's ray into pointer
 * moves and clicks. Requests arrive through callbacks that are handed over at construction and
 * start a game, open a tool or open the save editor. On a Quest build the ray is applied before
 * the launcher's own update, so that the update sees the click; other builds go straight to the
 * launcher.
 */
#include "app/LauncherMode.h"

#include "app/EditorMode.h"
#include "app/HeadsetFrames.h"
#include "app/Shell.h"
#include "app/ToolMode.h"
#include "base/Logger.h"
#include "display/headset/OpenXR.h"
#include "launcher/Launcher.h"
#include "launcher/tools/SkinStudio.h"
#include "launcher/tools/TouchControlsEditor.h"

namespace kirvane {

LauncherMode::LauncherMode(Shell& shell, const std::string& pendingTab) : shell_(shell) {
  launcher::LauncherHost host{.forceImport = shell.configuration().forceImport,
                              .packaged = shell.configuration().packaged,
                              .pendingTab = pendingTab};
  host.onComplete = [&shell](const EditionRecord& edition, const std::string& cart) { shell.bootGame(edition, cart); };
  const launcher::Action close = [&shell] { shell.closeTool(); };
  // This callback reads `launcher_`, which is set only after all of them are wired, so it must not
  // be called while the launcher is being constructed.
  host.onEditSave = [this, &shell](const EditionRecord& edition, const std::string& slot) {
    launcher_->notices.tell(launcher::Notices::slots(edition.id),
                            launcher::Notice::of(EditorMode::openEditor(shell, edition, slot)));
  };
  host.onEditTouchControls = [&shell, close](const EditionRecord& edition) {
    shell.openTool(std::make_unique<ToolMode>(
        "touch_editor", std::make_unique<launcher::TouchControlsEditor>(edition.generation, close)));
  };
  host.onOpenSkinStudio = [this, &shell, close](const EditionRecord& edition, const std::string& skin) {
    // Stays empty when the edition's ROM is not ready, and the studio is then opened without a way
    // to play.
    launcher::Action play;
    if (launcher_->roms.ready(edition.id))
      play = [this, &shell, &edition] {
        // The tool gives the window back before the game is started from the launcher.
        shell.closeTool();
        launcher_->play(edition.id);
      };
    shell.openTool(
        std::make_unique<ToolMode>("skin_studio", std::make_unique<launcher::SkinStudio>(skin, close, play)));
  };
  launcher_ = std::make_unique<launcher::Launcher>(std::move(host));
  Logger::info("launcher open on %s", launcher_->tabs.shown());
}

// Defined here because the header only declares the launcher's type, which must be complete to be
// deleted.
LauncherMode::~LauncherMode() = default;

void LauncherMode::update(double seconds) {
  if (!headset().isQuestBuild()) return launcher_->update(seconds);
  if (!headset().syncInput(nullptr, seconds, false, false)) return restWithoutHeadsetInput();
  const HeadsetRay ray = headset().pointer();
  const std::optional<Point> at = placeInWindow(ray);
  launcher_->controls.followRay(at);
  const bool pressed = at && ray.down;
  // The exchange comes first, so the button's state is recorded even when the click is suppressed,
  // and a press that goes on being held does not click later. A ray that leaves the window's reach
  // counts as released. The state lives in the shell and so outlasts this mode.
  if (!std::exchange(shell_.rayWasDown, pressed) && pressed && !ray.suppressClick)
    launcher_->controls.clickWithRay(*at);
  launcher_->update(seconds);
  // The update may have handed the window to a game or a tool, whose pointer is not this mode's to
  // move.
  if (at && shell_.mode() == this) launcher_->controls.followRay(at);  // a stick may have moved the pointer meanwhile
}

bool LauncherMode::beginHeadsetFrame() {
  // Other builds draw the launcher without asking the headset to begin a frame.
  return !headset().isQuestBuild() || headset().beginFrame();
}

void LauncherMode::submitHeadsetFrame() {
  submitLauncherFrame();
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
