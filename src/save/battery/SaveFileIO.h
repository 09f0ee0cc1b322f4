#pragma once
#include <variant>

#include "save/SaveState.h"

namespace kirvane {

// Joins the battery files of first-generation cartridges to the save slots. Each failure is one line for the player. An
// empty edition is the active one; no cache needs to be mounted. Main thread.
class SaveFileIO {
 public:
  explicit SaveFileIO(SaveState& state = SaveState::shared()) : state_(state) {}

  struct Picked {
    std::string path;  // of the machine, or else of the game's files
  };
  struct Dropped {
    std::string path;  // of the machine
  };
  struct Bytes {
    std::string content;
  };
  using Source = std::variant<Picked, Dropped, Bytes>;

  struct Imported {
    std::string slot;           // the new one, which is active now
    bool needsConfirm = false;  // no slot was made: the file has another length, and only `force` fits it
    int64_t size = 0;           // of the file
  };
  Result<Imported> importToSlot(const Source& source, const std::string& edition = "", bool force = false);

  struct Exported {
    std::string path;          // absolute, and free until now
    std::string relativePath;  // in the persistence root
    std::string notice;        // who stayed behind; empty when nobody did
  };
  Result<Exported> exportActiveSlot(const std::string& edition = "");

 private:
  SaveState& state_;
};

}  // namespace kirvane
