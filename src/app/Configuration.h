#pragma once
#include <optional>
#include <string>
#include <vector>

#include "display/second/CompanionWire.h"
#include "host/Environment.h"
#include "host/Window.h"

namespace kirvane {

using Arguments = std::vector<std::string>;  // without the program's own name

// What the command line, the environment and the build say about this run. It is read once, before any mod can run.
struct Configuration {
  static bool builtPackaged();
  static std::string packageFolder();  // beside the executable
  static Configuration read(const Arguments& arguments, bool packaged = builtPackaged(),
                            std::string_view system = operatingSystem());

  // Nobody is at the controls: nothing may wait for a person.
  bool scripted() const { return driver || autopilot || importOnly || importRom; }
  bool paced() const { return !driver && !autopilot && !importOnly; }

  Arguments arguments;
  bool packaged = false;  // what players install; it honours no developer's switch
  bool developer = false;
  bool editor = false;              // the save editor is the whole program
  std::optional<std::string> save;  // the file that it opens
  std::string identity;             // names the save folder
  WindowOptions window;
  bool vr = false;                           // a headset is asked for
  std::optional<CompanionConfig> companion;  // the whole process is another game's second screen

  std::optional<std::string> driver;  // the script of a FrameDriver
  bool straightIntoWorld = false;     // a driven game of the second generation has no opening, unless it asks
  bool silent = false;                // a long driven run spends most of its time on sound, and may do without
  bool autopilot = false;
  std::optional<double> speedOverride;
  bool mouseTouch = false;  // the mouse stands in for a finger

  std::optional<std::string> importRom;
  bool importOnly = false, forceImport = false;
  std::optional<std::string> practiceCartridges;  // their folder; an edition that is not ready imports its own
};

}  // namespace kirvane
