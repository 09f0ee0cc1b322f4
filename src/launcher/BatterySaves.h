#pragma once
#include "launcher/Questions.h"
#include "launcher/Roms.h"
#include "launcher/mods/Carts.h"

namespace kirvane::launcher {

// Brings a cartridge's battery save into a new slot, and writes a slot back out as one.
class BatterySaves {
 public:
  struct Uses {
    const HostTraits& traits;
    const ProductGames& games;
    Tabs& tabs;
    Notices& notices;
    Questions& questions;
    Picks& picks;
    const Roms& roms;
    SaveSlots& slots;
    const Carts& carts;
    Pages& pages;
  };
  explicit BatterySaves(Uses uses) : uses_(uses) {}

  void chooseSaveImport(const std::string& edition);
  void importSave(const std::string& edition, const PickedFile::Held& file, bool force = false);
  void exportSave(const std::string& edition, const std::string& slot);

 private:
  Notice take(const EditionRecord& edition, const PickedFile::Held& file, bool force);  // empty when it has to ask
  void rescanSavesAction(const EditionRecord& edition);

  Uses uses_;
};

}  // namespace kirvane::launcher
