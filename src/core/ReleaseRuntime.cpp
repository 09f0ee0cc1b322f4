#include "core/ReleaseRuntime.h"

#include "base/Ascii.h"
#include "host/DiskFiles.h"
#include "host/Environment.h"

namespace kirvane {

namespace {

using Path = std::optional<std::string>;
constexpr size_t LONGEST_PATH = 1024;

struct {
  bool packaged = false;
  Path installRoot, bootstrap, updater, updateConfig;
} captured;

// Of any system, and fit to stand between quotation marks.
bool isAbsolute(const std::string& path) {
  if (path.size() > LONGEST_PATH || path.find_first_of("\"\r\n") != path.npos) return false;
  const bool onDrive = path.size() >= 3 && isLetter(path[0]) && path[1] == ':' && (path[2] == '/' || path[2] == '\\');
  return onDrive || path.starts_with('/') || path.starts_with("\\\\");
}

Path readable(const Path& path) {
  return path && readMachineFile(*path, 0) ? path : std::nullopt;
}

}  // namespace

void ReleaseRuntime::capture(bool packaged) {
  const auto named = [=](const char* variable) {
    const Path path = packaged ? std::nullopt : environment(variable);
    return path && isAbsolute(*path) ? path : std::nullopt;
  };
  captured = {packaged, named("QUENVIK_VARDEL_INSTALL_ROOT"), named("QUENVIK_VARDEL_BOOTSTRAP_PATH"),
              named("QUENVIK_VARDEL_UPDATER_PATH"), named("QUENVIK_VARDEL_UPDATE_CONFIG")};
}

bool ReleaseRuntime::isFused() {
  return captured.packaged;
}

Path ReleaseRuntime::installRoot() {
  return captured.installRoot;
}

Path ReleaseRuntime::bootstrapPath() {
  return readable(captured.bootstrap);
}

Path ReleaseRuntime::updaterPath() {
  return readable(captured.updater);
}

Path ReleaseRuntime::updateConfigPath() {
  return readable(captured.updateConfig);
}

}  // namespace kirvane
