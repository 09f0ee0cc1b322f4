/*
 * Derives the capability record from the system's name and from the functions that the shell has
 * filled in. Nothing is kept between calls, so each question sees the host record as it is at that
 * moment.
 */
#include "host/system/Platform.h"

#include "host/Environment.h"
#include "host/system/NativeHost.h"

namespace kirvane {

PlatformCaps Platform::detect() {
  PlatformCaps caps{operatingSystem()};
  if (caps.os.empty()) caps.os = "Unknown";
  caps.nx = caps.os == "NX";
  caps.uwp = caps.os == "UWP";
  caps.mobile = isPhoneSystem(caps.os);
  caps.console = caps.nx || caps.uwp;
  caps.hasNativePicker = static_cast<bool>(nativeHost().pickFile);
  caps.canSpawnProcess = caps.os == "Linux" || caps.os == "OS X" || caps.os == "Windows";
  if (caps.hasNativePicker) caps.romImportMode = RomImportMode::nativePicker;
  // Comes after the picker's line so that on NX the save folder wins even where a picker is
  // offered.
  if (caps.nx) caps.romImportMode = RomImportMode::saveDirectory;
  caps.networkValidated = !caps.console;
  caps.canFetchRemote = !caps.console || nativeHost().httpDownload;
  return caps;
}

bool Platform::isHandheld() {
  constexpr const char* SWITCHES[] = {"HANDHELD", "PORTMASTER", "OSTREVAN_HANDHELD", "TRIMUI", "MUOS", "KNULLI"};
  return std::ranges::any_of(SWITCHES, environmentSwitch);
}

}  // namespace kirvane
