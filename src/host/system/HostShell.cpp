/*
 * Starts other programs and the game itself anew, and keeps the window in order meanwhile.
 * askDialog runs a dialog on a second thread while this one goes on pumping events. A restart has
 * two steps: restart asks the main loop to quit, and startOver replaces the process at the end.
 */
#include "host/system/HostShell.h"

#include <SDL_events.h>

#include <cstdlib>
#include <future>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/Devices.h"
#include "host/Environment.h"
#include "host/Event.h"
#include "host/Process.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

constexpr double LONGEST_GRAB = 1, GRAB_PAUSE = 0.005;
constexpr std::chrono::milliseconds EVENT_PAUSE{10};
constexpr size_t LONGEST_ANSWER = 64 * 1024;

std::vector<std::string> commandOf(const std::string& program, std::vector<std::string> arguments) {
  arguments.insert(arguments.begin(), program);
  return arguments;
}

}  // namespace

bool HostShell::hideHostConsole() {
  const NativeHost& host = nativeHost();
  if (environmentSwitch("OSTREVAN_CONSOLE") || Platform::detect().os != "Windows") return false;
  // A host may lack either function, so both are tested before they are called. A console that is
  // already there is kept.
  return host.hasConsole && host.openHiddenConsole && !host.hasConsole() && host.openHiddenConsole();
}

void HostShell::releasePointerGrab() {
  const double deadline = monotonicSeconds() + LONGEST_GRAB;
  while (isMouseDown(1) || isMouseDown(2) || isMouseDown(3)) {
    // Without this no release could arrive while the loop holds up the main thread.
    SDL_PumpEvents();
    if (monotonicSeconds() >= deadline) return;
    sleepSeconds(GRAB_PAUSE);
  }
}

Result<std::optional<std::string>> HostShell::askDialog(const std::vector<std::string>& command) {
  // Dialog programs end with 1 when the player cancels, so that is no failure. The output is then
  // empty and the answer is nothing; a higher status means that the dialog itself did not work.
  constexpr int CANCELLED = 1;
  releasePointerGrab();
  auto dialog = std::async(std::launch::async, runProcess, command, LONGEST_ANSWER, Complaints::dropped);
  // A file may be dragged from it to us. To take the events here would call off the alarm that follows an end signal.
  while (dialog.wait_for(EVENT_PAUSE) != std::future_status::ready) {
    SDL_PumpEvents();
    SDL_FlushEvent(SDL_MOUSEMOTION);  // enough of these would leave no room for a drop
  }
  const auto end = dialog.get();
  forgetPresses();
  if (!end) return end.failure();
  if (end->status > CANCELLED) return Failure{formatText("%s has ended with %d", command[0], end->status)};
  // The programs end the path with a line break, which is no part of it.
  const std::string answer(trimmed(end->output));
  return answer.empty() ? std::nullopt : std::optional(answer);
}

bool HostShell::spawnSelfDetached(const std::vector<std::string>& arguments) {
  // Inside an AppImage the running executable lies in a mount that goes away with this process, so
  // the image file itself is started.
  const std::string executable = environment("APPIMAGE").value_or(executablePath());
  return Platform::canSpawnProcess() && !executable.empty() && startDetached(commandOf(executable, arguments));
}

void HostShell::restart() {
  const PlatformCaps caps = Platform::detect();
  // If the native side restarts the app, no quit event is needed. Elsewhere on mobile systems the
  // game just quits, without a new start.
  if (caps.os == "Android" && nativeHost().restartApp && nativeHost().restartApp()) return;
  pushEvent(event::Quit{.restart = !caps.mobile});
}

Failure HostShell::startOver(const std::string& executable, const std::vector<std::string>& arguments) {
  const auto image = environment("APPIMAGE");
  // On success this process is gone, so a return from here means failure.
  if (!image) return replaceProcess(commandOf(executable, arguments));
  ::unsetenv("LD_LIBRARY_PATH");  // it points into the mount of the image, which the next start makes anew
  return replaceProcess({*image});
}

}  // namespace kirvane
