#pragma once
#include "app/ToolMode.h"
#include "core/GameVersion.h"
#include "save/GuardedFile.h"

namespace kirvane {

class Shell;

// The save editor with the window: on a slot, for the launcher, or as the whole program.
class EditorMode : public ToolMode {
 public:
  // The launcher stays where it is when the editor can't open, and the failure says why.
  static Result<void> openEditor(Shell& shell, const EditionRecord& edition, const std::string& slot);
  // On this file of the machine, or else on the edition's save in use. Raises Error.
  static void openStandalone(Shell& shell, const EditionRecord& edition, const std::optional<std::string>& path);

  EditorMode(const GuardedFile& file, const EditionRecord& edition, launcher::Action onClose);
  ~EditorMode() override;

 private:
  void growWindow();

  std::unique_ptr<FileStore> folder_;  // of a file of the machine
  std::optional<Size> windowBefore_;
};

}  // namespace kirvane
