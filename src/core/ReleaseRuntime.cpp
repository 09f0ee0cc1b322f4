/*
 * Works out a handful of paths once and keeps them for the rest of the run. What capture stores
 * comes from environment variables in an unpackaged build and from the executable's own place in a
 * packaged one on Windows. The getters only read that record, and those for files test again at
 * each call whether the file opens.
 */
#include "core/ReleaseRuntime.h"

#include <fstream>

#include "base/text/Ascii.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

using Path = std::optional<std::string>;
constexpr size_t LONGEST_PATH = 1024;

// Until capture has run, every path here is absent and the build counts as unpackaged.
struct {
  bool packaged = false;
  Path installRoot, bootstrap, updater, updateConfig, powerShell;
} captured;

// Of any system, and fit to stand between quotation marks.
bool isAbsolute(const std::string& path) {
  if (path.size() > LONGEST_PATH || path.find_first_of("\"\r\n") != path.npos) return false;
  // The slash is required because "C:game" is relative to the current folder of that drive.
  const bool onDrive = path.size() >= 3 && isLetter(path[0]) && path[1] == ':' && (path[2] == '/' || path[2] == '\\');
  return onDrive || path.starts_with('/') || path.starts_with("\\\\");
}

Path ifAbsolute(const Path& path) {
  return path && isAbsolute(*path) ? path : std::nullopt;
}

Path readable(const Path& path) {
  return ifAbsolute(path) && std::ifstream(*path).is_open() ? path : std::nullopt;
}

// Takes this last part off the path, when that is what it ends in.
bool stripPart(std::string& path, std::string_view name) {
  // Only the path's side is put in lower case, so `name` must be passed that way.
  const size_t separator = path.find_last_of("/\\");
  if (separator == path.npos || lowerCase(path.substr(separator + 1)) != name) return false;
  path.erase(separator);
  return true;
}

void captureWindowsLayout(std::string root) {
  // The order counts: the program's name has to go before "runtime" is the last part. A program in
  // C:\Games\runtime thus gives C:\Games. With any other layout the paths stay absent.
  if (!stripPart(root, "quenvik-vardel-game.exe") || !stripPart(root, "runtime") || !isAbsolute(root)) return;
  captured.installRoot = root;
  captured.bootstrap = root + "\\Quenvik-Vardel.exe";
  captured.updater = root + "\\QuenvikUpdater.ps1";
  captured.updateConfig = root + "\\quenvik-update-config.json";
}

}  // namespace

void ReleaseRuntime::capture(bool packaged, const std::string& executable) {
  const auto named = [=](const char* variable) { return packaged ? std::nullopt : ifAbsolute(environment(variable)); };
  // Replaces the whole record, so nothing of an earlier call survives; the PowerShell path, not
  // listed here, becomes absent.
  captured = {packaged, named("QUENVIK_VARDEL_INSTALL_ROOT"), named("QUENVIK_VARDEL_BOOTSTRAP_PATH"),
              named("QUENVIK_VARDEL_UPDATER_PATH"), named("QUENVIK_VARDEL_UPDATE_CONFIG")};
  if (Platform::detect().os != "Windows") return;
  if (packaged) captureWindowsLayout(executable);
  // The host may lack this function or answer with nothing, and then there is no path.
  if (const auto& ask = nativeHost().systemDirectory; ask && !ask().empty())
    captured.powerShell = ask() + R"(\WindowsPowerShell\v1.0\powershell.exe)";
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

Path ReleaseRuntime::systemPowerShellPath() {
  return readable(captured.powerShell);
}

}  // namespace kirvane
