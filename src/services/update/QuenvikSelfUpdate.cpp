#include "services/update/QuenvikSelfUpdate.h"

#include "base/Logger.h"
#include "core/ReleaseRuntime.h"
#include "host/Process.h"

namespace kirvane {

bool QuenvikSelfUpdate::request() {
  const auto updater = ReleaseRuntime::updaterPath();
  if (!updater) return false;
  std::vector<std::string> command{*updater};
  if (const auto powerShell = ReleaseRuntime::systemPowerShellPath())
    command = {*powerShell, "-NoProfile", "-ExecutionPolicy", "Bypass", "-File", *updater};
  const Result<void> started = startDetached(command);
  if (!started) Logger::warn("the updater could not be started: %s", started.message());
  return static_cast<bool>(started);
}

}  // namespace kirvane
