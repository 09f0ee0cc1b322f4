/*
 * Settles from the arguments, the environment, the build and the system how this run behaves and
 * what window it gets. Configuration::read fills the plain fields first, then decides on the
 * editor, then on the headset, because each of these may replace the window size that the step
 * before it left. The switches for developers come last, behind a return that a packaged build
 * takes early.
 */
#include "app/Configuration.h"

#include <algorithm>

#include "base/Value.h"
#include "core/Version.h"
#include "display/DisplayOptions.h"
#include "display/headset/OpenXR.h"
#include "host/DiskFiles.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

constexpr const char* IDENTITY = "kirvane-native";
constexpr Size DESKTOP_WINDOW{1024, 768}, EDITOR_WINDOW{1280, 800}, CONSOLE_WINDOW{1280, 720}, PHONE_WINDOW{1080, 1920};
constexpr Size STEREO_WINDOW{2880, 1600};
constexpr const char* HEADSET_BUILD_MARKER = "quest_build.txt";

// A variable that is set but empty counts as unset. An unset one never equals "", so it passes
// through as nothing.
std::optional<std::string> filled(const char* variable) {
  const auto value = environment(variable);
  return value == "" ? std::nullopt : value;
}

WindowOptions windowFor(std::string_view system) {
  const bool phone = isPhoneSystem(system), console = system == "NX";
  // On handhelds the driver's vertical sync keeps the processor spinning, while the run loop would sleep.
  return {.title = Version::title(),
          .size = phone     ? PHONE_WINDOW
                  : console ? CONSOLE_WINDOW
                            : DESKTOP_WINDOW,
          .smallest = {FaithfulRes::MIN_W, FaithfulRes::MIN_H},
          .fullscreen = phone,
          .dense = phone,
          .verticalSync = !Platform::isHandheld()};
}

// The window is made at the headset's size: a change is not safe once its layer has attached itself.
void readHeadset(Configuration& read, std::string_view system) {
  // A marker file in the package folder turns the headset on without any switch.
  const bool quest = DiskFiles(Configuration::packageFolder()).info(HEADSET_BUILD_MARKER).has_value();
  read.vr = quest || environmentSwitch("DRAVELIN_VR");
  // The arguments outrank both the marker and the variable, and the last one wins: "--vr --no-vr"
  // leaves it off.
  for (const std::string& argument : read.arguments)
    if (argument == "--vr" || argument == "--no-vr") read.vr = argument == "--vr";
  // Without OpenXR the request stays in vr, but the window keeps its size and its vertical sync.
  if (!OpenXR::installed()) return;
  const bool worn = quest && isPhoneSystem(system);
  // On a desktop only the untouched default size gives way, so an editor window of 1280x800 stays.
  // A worn headset takes the stereo size whatever was chosen before.
  if (worn || (read.vr && read.window.size == DESKTOP_WINDOW)) read.window.size = STEREO_WINDOW;
  if (worn) read.window.resizable = false;
  if (read.vr) read.window.verticalSync = false;
}

std::optional<double> speedAskedFor(const Arguments& arguments) {
  auto speed = Value(environment("OSTREVAN_SPEED").value_or("")).numeric();
  // Adding to the index, and not subtracting from the size, keeps an empty list from wrapping
  // around. The last number after "--speed" replaces the variable's, and a word that is no number
  // is passed over.
  for (size_t at = 0; at + 1 < arguments.size(); at++)
    if (const auto given = Value(arguments[at + 1]).numeric(); given && arguments[at] == "--speed") speed = given;
  return speed;
}

}  // namespace

bool Configuration::builtPackaged() {
#ifdef PACKAGED
  return true;
#else
  return false;
#endif
}

std::string Configuration::packageFolder() {
  return parentOf(executablePath()) + "/assets";
}

Configuration Configuration::read(const Arguments& arguments, bool packaged, std::string_view system) {
  Configuration read{.arguments = arguments,
                     .packaged = packaged,
                     .identity = IDENTITY,
                     .window = windowFor(system),
                     .autopilot = environment("OSTREVAN_AUTOPILOT").has_value(),
                     .speedOverride = speedAskedFor(arguments),
                     .mouseTouch = environmentSwitch("OSTREVAN_TOUCH"),
                     .importRom = environment("OSTREVAN_IMPORT_ROM"),
                     .importOnly = environmentSwitch("OSTREVAN_IMPORT_ONLY"),
                     .forceImport = environmentSwitch("OSTREVAN_FORCE_IMPORT"),
                     .practiceCartridges = filled("KIRVANE_PRACTICE_CARTRIDGES")};
  // The argument opens the editor in any build, the variable only in one that is not packaged.
  read.editor = std::ranges::count(arguments, "--editor") > 0 || (!packaged && environmentSwitch("OSTREVAN_EDITOR"));
  for (size_t at = 0; at + 1 < arguments.size(); at++)
    if (arguments[at] == "--save" && !arguments[at + 1].empty()) read.save = arguments[at + 1];
  if (read.editor) read.window.title = "Quenvik Vardel - Save Editor";
  // Must come before readHeadset, which tells by the size whether the window is still the default
  // one. Phone and console sizes stay.
  if (read.editor && read.window.size == DESKTOP_WINDOW) read.window.size = EDITOR_WINDOW;
  readHeadset(read, system);
  for (const std::string& argument : arguments)
    if (const auto companion = CompanionConfig::read(argument)) read.companion = companion;
  // From here on a packaged build keeps the defaults: no developer mode, no driver and the fixed
  // identity.
  if (packaged) return read;
  read.developer = environmentSwitch("OSTREVAN_DEV") || std::ranges::count(arguments, "--developer") > 0;
  read.identity = filled("OSTREVAN_IDENTITY").value_or(IDENTITY);
  read.driver = filled("OSTREVAN_DRIVER");
  read.straightIntoWorld = environment("OSTREVAN_DRIVER") && !environmentSwitch("OSTREVAN_BOOT_CINEMA");
  // Without a driver "--silent" has no effect.
  read.silent = read.driver && std::ranges::count(arguments, "--silent") > 0;
  return read;
}

}  // namespace kirvane
