/*
 * Starts the installation's updater as a detached process, and passes questions about a runtime on
 * to the native host.
 */
#include "services/update/QuenvikSelfUpdate.h"

#include "base/Logger.h"
#include "core/ReleaseRuntime.h"
#include "host/Process.h"
#include "host/system/NativeHost.h"

namespace kirvane {

bool QuenvikSelfUpdate::request() {
  const auto updater = ReleaseRuntime::updaterPath();
  if (!updater) return false;
  std::vector<std::string> command{*updater};
  // With a system PowerShell the updater's path is its script argument; without one the path is
  // run directly.
  if (const auto powerShell = ReleaseRuntime::systemPowerShellPath())
    command = {*powerShell, "-NoProfile", "-ExecutionPolicy", "Bypass", "-File", *updater};
  const Result<void> started = startDetached(command);
  if (!started) Logger::warn("the updater could not be started: %s", started.message());
  return static_cast<bool>(started);
}

std::optional<bool> QuenvikSelfUpdate::preflightRuntime(const std::string& runtime) {
  const auto& ask = nativeHost().preflightRuntime;
  // Without a host function the answer is a definite no, not the empty value that means still
  // looking.
  return ask ? ask(runtime) : false;
}

}  // namespace kirvane
