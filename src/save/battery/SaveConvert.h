#pragma once
#include <memory>

#include "save/battery/GenSave.h"

namespace kirvane::battery {

// From a battery image of an edition to a save that can be played, and back. Nothing raises: each failure is one line
// for the player. The edition's tables come from its own cache, mounted or not. Main thread.
struct SaveConvert {
  static Result<Save> importSav(const std::string& bytes, const std::string& edition);
  static Result<void> canExport(const std::string& edition);
  static Result<GenSave::Encoded> exportSav(const Save& save, const std::string& edition);
  static constexpr const char* BAD_CHECKSUM = "save data checksum invalid (main data checksum mismatch)";

  // Read once, and kept until the edition's cartridge is imported again.
  static Result<std::shared_ptr<const CrosswalkSet>> loadData(const std::string& edition);
  static void dropData(const std::string& edition);
};

}  // namespace kirvane::battery
