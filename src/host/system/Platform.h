#pragma once
#include <string>

namespace kirvane {

class Table;

enum class RomImportMode { desktop, nativePicker, saveDirectory };

struct PlatformCaps {
  std::string os;
  bool nx = false, uwp = false, mobile = false, console = false;
  bool hasNativePicker = false;
  bool canSpawnProcess = false;
  RomImportMode romImportMode = RomImportMode::desktop;
  bool networkValidated = false;  // the updater may run: a console's package cannot replace itself
  bool canFetchRemote = false;    // there may be a way to fetch a mod, an index or a skin
};

// What the system that we run on can do. Code that differs by system asks here.
class Platform {
 public:
  static PlatformCaps detect();
  static bool isNX() { return detect().nx; }
  static bool isUWP() { return detect().uwp; }
  static RomImportMode romImportMode() { return detect().romImportMode; }
  static bool canSpawnProcess() { return detect().canSpawnProcess; }
  static bool networkValidated() { return detect().networkValidated; }
  static bool canFetchRemote() { return detect().canFetchRemote; }
  static bool isHandheld();  // a Linux device with buttons and no keyboard; its start script says so

  static Table face();  // the same questions, for the mods that we ship
};

}  // namespace kirvane
