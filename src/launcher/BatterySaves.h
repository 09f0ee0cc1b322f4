#pragma once
#include "core/GameVersion.h"
#include "launcher/Picks.h"

namespace kirvane::launcher {

// Brings a cartridge's battery save into a new slot, and writes a slot back out as one. Each outcome is a notice on
// that edition's card.
class BatterySaves {
 public:
  explicit BatterySaves(Launcher& launcher) : launcher_(launcher) {}

  std::string savedropTarget() const;  // such a file doesn't tell its edition
  void chooseSaveImport(const std::string& edition);
  void importSave(const std::string& edition, const PickedFile::Held& file, bool force = false);
  void exportSave(const std::string& edition, const std::string& slot);

 private:
  void rescanSavesAction(const EditionRecord& edition);
  void tell(const std::string& edition, Notice notice);

  Launcher& launcher_;
};

}  // namespace kirvane::launcher
