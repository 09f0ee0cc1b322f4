#pragma once
#include <deque>
#include <limits>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

class Joystick;
struct EditionRecord;

// Small files in the save folder that a player can send us from a device without a terminal. Each names the build. Only
// printable ASCII gets into them, and nothing of a cartridge or a save. Main thread only.
class SwitchDiagnostics {
 public:
  static SwitchDiagnostics& shared();  // over the game's files
  explicit SwitchDiagnostics(FileStore& files) : files_(files) {}

  // "switch.log" holds the latest events, when there was a file "switch-debug.txt" at the start.
  bool isEnabled();
  void onEvent(const std::string& kind, const Value& payload = {});  // a text or a record
  void onJoystickEvent(const std::string& kind, const Joystick* joystick, const Value& button = {},
                       const Table& extra = {});
  void maybeFlush(bool force, double now);  // once a second

  // Adds an uncaught error to "lua-error.log". Gives the line that tells the player so, or nothing when it could not.
  std::optional<std::string> logLuaError(const std::string& message);

  // On the console, "nx-asset-probe.log" tells whether the files of a mounted cache can be found and read.
  void probeAssets(const EditionRecord& edition);

  const std::string& identityOverlay();

 private:
  FileStore& files_;
  std::optional<bool> enabled_;
  std::deque<std::string> events_;
  double lastFlushAt_ = -std::numeric_limits<double>::infinity();
  std::string identityLine_;
};

}  // namespace kirvane
