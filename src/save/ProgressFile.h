#pragma once
#include "kirvane/Save.h"
#include "save/SaveState.h"

namespace kirvane {

// Moves a first-generation save between memory and the file in use: the cart's while one is played, or else the
// edition's. An empty edition is the active one. The save's options go to their own file, and come from there.
class ProgressFile {
 public:
  explicit ProgressFile(SaveState& state = SaveState::shared()) : state_(state) {}

  // To the file of the save's own edition. With the loaded mods' manifests, or when it has none, it gets a new stamp.
  // A failure is in the log as well, and leaves the last save readable.
  Result<void> save(Save save, const Table& mods = {});

  struct Loaded {
    Save save;                             // in today's format, but not yet fit to play: see save/Continue.h
    std::optional<std::string> recovered;  // "tmp" or "bak", when the main file gave nothing
  };
  std::optional<Loaded> load(const std::string& edition = "");

  // What `load` would start from, only to be looked at: nothing is recovered or migrated. Absent when there is none.
  Save peek(const std::string& edition = "") const;
  // Whether there is anything to continue. A copy counts too, as `load` would recover it.
  bool exists(const std::string& edition = "") const;
  std::string filename(const std::string& edition = "") const;  // of the main file; empty for an unknown edition

 private:
  SaveState& state_;
};

}  // namespace kirvane
