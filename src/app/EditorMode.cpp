/*
 * Opens the save editor as a tool over the launcher or as the whole program. Both ways wrap the
 * save in a GuardedFile, load the edition's data to build the editor, and hand the finished mode
 * to the shell. They differ in how they fail, and in what closing does: one closes the tool, the
 * other ends the program.
 */
#include "app/EditorMode.h"

#include "app/Sessions.h"
#include "app/Shell.h"
#include "base/text/Format.h"
#include "host/DiskFiles.h"
#include "host/system/Platform.h"
#include "import/DatasetLoader.h"
#include "import/Gen2Dataset.h"
#include "launcher/tools/SaveEditor.h"
#include "save/Slots.h"

namespace kirvane {

// The edition is mounted only while the editor reads its names, so nothing of it is left for the next game.
static std::unique_ptr<launcher::SaveEditor> loadEditor(const GuardedFile& file, const EditionRecord& edition,
                                                        launcher::Action onClose) {
  const MountedSession session(edition);
  (edition.generation == 1 ? DatasetLoader::load : gen2::Gen2Dataset::load)(session.data());
  return std::make_unique<launcher::SaveEditor>(file, edition, session.data(), std::move(onClose));
}

EditorMode::EditorMode(const GuardedFile& file, const EditionRecord& edition, launcher::Action onClose)
    : ToolMode("editor", loadEditor(file, edition, std::move(onClose))) {}

EditorMode::~EditorMode() {
  // Only a window that growWindow changed is put back, and only while there still is one.
  if (windowBefore_ && Window::isOpen()) Window::resize(*windowBefore_);
}

void EditorMode::growWindow() {
  const Size now = Window::size(), desktop = Window::displaySize();
  // Grows towards 1360x860 within the desktop and never shrinks. On a 1920x1080 desktop a 1024x768
  // window becomes 1360x860; on 1280x720 it becomes 1177x768, as the height already exceeds 88
  // percent.
  const Size wanted{std::max(now.width, std::min(1360, desktop.width * 92 / 100)),
                    std::max(now.height, std::min(860, desktop.height * 88 / 100))};
  if (!Platform::canSpawnProcess() || Window::fullscreen() || Window::headless() || wanted == now) return;
  windowBefore_ = now;
  Window::resize(wanted);
}

Result<void> EditorMode::openEditor(Shell& shell, const EditionRecord& edition, const std::string& slot) {
  const SaveScope scope = SaveScope::edition(edition.id);
  if (!Slots(scope).diskPath(slot)) return Failure{"Could not resolve that save slot on disk."};
  try {
    const GuardedFile file(SaveState::shared().files(), scope.slotFile(slot), Slots::isProgress);
    auto editor = std::make_unique<EditorMode>(file, edition, [&shell] { shell.closeTool(); });
    // Comes after the editor has loaded, so a save that fails to load leaves the window alone.
    editor->growWindow();
    shell.openTool(std::move(editor));
    return {};
  } catch (const std::exception& failure) {
    return Failure{formatText("Could not open the save editor (%s).", failure.what())};
  }
}

void EditorMode::openStandalone(Shell& shell, const EditionRecord& edition, const std::optional<std::string>& path) {
  // Without a slash rfind gives npos, and adding 1 wraps it to 0: the whole path is then the name,
  // and the folder is ".". "/a/b.sav" splits into "/a/." and "b.sav".
  const size_t nameAt = path ? path->rfind('/') + 1 : 0;
  auto folder = path ? std::make_unique<DiskFiles>(path->substr(0, nameAt) + ".") : nullptr;
  const auto file = path ? GuardedFile(*folder, path->substr(nameAt), Slots::isProgress)
                         : Slots(SaveScope::edition(edition.id)).fileInUse();
  if (!file) throw Error(file.message());
  auto editor = std::make_unique<EditorMode>(*file, edition, [&shell] { shell.end(0); });
  // Moving the pointer leaves the store at its address, and the editor owns it from here on.
  editor->folder_ = std::move(folder);
  shell.enter(std::move(editor));
}

}  // namespace kirvane
