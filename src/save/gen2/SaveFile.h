#pragma once
#include "save/LoadReport.h"
#include "save/SaveState.h"
#include "save/gen2/SaveRepair.h"

namespace kirvane::gen2 {

// Moves a second-generation save between memory and the file in use: the cart's while one is played, or else the
// edition's. An empty edition is the active one.
class SaveFile {
 public:
  explicit SaveFile(SaveState& state = SaveState::shared()) : state_(state) {}

  // To the edition that is being played, whichever the save names; the first one makes a slot and selects it. A failure
  // is in the log as well, and leaves the last save readable.
  Result<void> save(Save save);

  struct Loaded {
    Save save;                             // migrated, repaired and validated
    std::optional<std::string> recovered;  // "tmp" or "bak", when the main file gave nothing; it stays as it is
    LoadReport report;
    kirvane::LoadReport forPlayer() const;  // both of these, as a page shows them
  };
  // Fails with the main file's reason: "missing", "unreadable", or "corrupt: " and why.
  Result<Loaded> load(const std::string& edition = "");

  bool exists(const std::string& edition = "") const;           // any copy that `load` would try
  std::string filename(const std::string& edition = "") const;  // of the main file; empty for an unknown edition

 private:
  SaveState& state_;
};

// What the CONTINUE panel tells.
struct SaveSummary {
  std::string name;
  int badges = 0, caught = 0, hours = 0, minutes = 0;
  std::string map;  // or else the spawn point
  static SaveSummary of(const Save& save);
};

void tickPlayTime(const Save& save);  // one logic step; it stops at 999:59

}  // namespace kirvane::gen2
