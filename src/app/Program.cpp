/*
 * Runs the process in a fixed order: read the configuration, open the host, let the shell run,
 * close the host, and give a status or start over. A companion process branches off before the
 * host is opened. Errors from opening or playing are caught in one place, logged and, where
 * someone can see it, shown; closing follows either way.
 */
#include "app/Program.h"

#include "app/ErrorScreen.h"
#include "app/RunLoop.h"
#include "app/Sessions.h"
#include "app/Shell.h"
#include "app/Start.h"
#include "base/Logger.h"
#include "core/GameVersion.h"
#include "core/ReleaseRuntime.h"
#include "display/Console.h"
#include "display/headset/OpenXR.h"
#include "display/second/DesktopCompanion.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/ScratchFiles.h"
#include "host/net/Addresses.h"
#include "host/net/DrevTls.h"
#include "host/sound/Sound.h"
#include "host/system/HostShell.h"
#include "host/system/Platform.h"
#include "import/OldCaches.h"
#include "services/diagnostics/SwitchDiagnostics.h"

namespace kirvane {

namespace {

constexpr int FAILED = 1;

// The files come first because the steps after them, from the log to the revisions, work on them.
// Files, window and revisions are required, whereas missing sound is only logged.
void openHost(const Configuration& configuration) {
  Files& files = Files::game();
  must(files.open(configuration.identity, Configuration::packageFolder()));
  if (Platform::isNX()) NxAssetOverlay::install();
  sweepScratchFiles(files.saveFolder(), Sweep::tree);
  Logger::keepIn(&files);
  must(Window::open(configuration.window));
  if (Window::headless() && !configuration.scripted()) Logger::warn("there is no display: the game runs unseen");
  must(GameVersion::readRevisions(files));
  tidyCaches();
  if (configuration.silent) return;
  // Scripts of the game wait for sounds to end. Under a driver that must take the same number of steps in every run.
  const bool sounds = configuration.driver ? SoundOutput::openByHand() : SoundOutput::open();
  if (!sounds) Logger::warn("there is no sound output");
}

// Also runs after an opening that failed halfway. The logger lets go of the files before they are
// closed.
void closeHost() {
  endProcess();
  SoundOutput::close();
  Window::close();
  Logger::keepIn(nullptr);
  Files::game().close();
}

void report(const std::exception& failure, const Configuration& configuration) {
  std::string message = failure.what();
  const auto hint = Files::game().isOpen() ? SwitchDiagnostics::shared().logLuaError(message) : std::nullopt;
  if (hint) message += "\n\n" + *hint;
  const auto* error = dynamic_cast<const Error*>(&failure);
  const std::string trace = error ? error->trace : "";
  Logger::error(trace.empty() ? message : message + "\n" + trace);
  // A scripted run must not wait for someone to dismiss a screen, and without a visible window
  // there is nowhere to show one.
  if (configuration.scripted() || !Window::isOpen() || Window::headless()) return;
  // A second failure must stay in here: `report` runs inside the handler in `play`, and an error
  // that escaped it would skip `closeHost`.
  try {
    showErrorScreen(message, trace);
  } catch (const std::exception& second) {
    Logger::error("the error cannot be shown: %s", second.what());
  }
}

event::Quit play(const Configuration& configuration) {
  try {
    openHost(configuration);
    headset().configure(configuration.arguments);
    if (configuration.vr && !OpenXR::installed()) Logger::warn("no headset is available: the game plays in the window");
    NxDisplay::sync();
    // Lives inside the try block, so the shell and its mode are gone before a failure is reported
    // and before the host is closed.
    Shell shell(configuration);
    chooseFirstScreen(shell);
    return runLoop(shell);
  } catch (const std::exception& failure) {
    report(failure, configuration);
    return {FAILED};
  }
}

}  // namespace

int runProgram(const Arguments& arguments) {
  const Configuration configuration = Configuration::read(arguments);
  ReleaseRuntime::capture(configuration.packaged);
  // Returns its own status; neither `openHost` nor `closeHost` runs for it.
  if (configuration.companion) return DesktopCompanion::run(*configuration.companion);
  Addresses::use(Addresses::read(configuration.packaged));
  HostShell::hideHostConsole();
  DrevTls::install();
  // Asked now: when the file is replaced while we run, the machine no longer tells its name.
  const std::string executable = executablePath();

  const event::Quit quit = play(configuration);
  closeHost();
  if (!quit.restart) return quit.status;
  // Reached once everything is closed, so that the new process finds the files free. Coming back
  // from `startOver` means that it failed.
  Logger::error(HostShell::startOver(executable, arguments).message);
  return FAILED;
}

}  // namespace kirvane
