/*
 * Hands the platform's answers to mods as a table of functions. Each function asks Platform again
 * when it is called, so a table that a mod keeps does not hold old answers. The import mode
 * crosses as a text, in the record and alone.
 */
#include "base/PlainFunction.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

const char* romImportModeName() {
  // Stands in the order of RomImportMode, whose value is the index: nativePicker is 1 and gives
  // "native-picker". A new mode needs its name at the same place.
  constexpr const char* NAMES[] = {"desktop", "native-picker", "save-directory"};
  return NAMES[static_cast<int>(Platform::romImportMode())];
}

Table capsRecord() {
  const PlatformCaps caps = Platform::detect();
  return Table::make({{"os"_n, caps.os},
                      {"nx"_n, caps.nx},
                      {"uwp"_n, caps.uwp},
                      {"mobile"_n, caps.mobile},
                      {"console"_n, caps.console},
                      {"hasNativePicker"_n, caps.hasNativePicker},
                      {"canSpawnProcess"_n, caps.canSpawnProcess},
                      {"romImportMode"_n, romImportModeName()},
                      {"networkValidated"_n, caps.networkValidated},
                      {"canFetchRemote"_n, caps.canFetchRemote}});
}

}  // namespace

Table Platform::face() {
  return Table::make({{"detect"_n, plainFunction(capsRecord)},
                      {"isNX"_n, plainFunction(isNX)},
                      {"isUWP"_n, plainFunction(isUWP)},
                      {"romImportMode"_n, plainFunction(romImportModeName)},
                      {"canSpawnProcess"_n, plainFunction(canSpawnProcess)},
                      {"networkValidated"_n, plainFunction(networkValidated)},
                      {"canFetchRemote"_n, plainFunction(canFetchRemote)}});
}

}  // namespace kirvane
