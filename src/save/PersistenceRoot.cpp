/*
 * Decides which folder holds all kept data. `gameFolders` lists candidates around the package,
 * `detectPortable` picks one of them, and `portableFs` keeps that answer in statics. The folder's
 * path and its file store both ask `portableFs` first and fall back to the game's save folder.
 */
#include "save/PersistenceRoot.h"

#include "base/Random.h"
#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Files.h"

namespace kirvane {

namespace {

// The folder that holds the application bundle or image in which the package lies.
std::string container(const std::string& package) {
  // "/Games/My.app/Contents/Resources/game" is cut to "/Games/My.app", whose parent is "/Games".
  // Without a bundle, the image's path comes from APPIMAGE, which the AppImage runtime sets.
  const size_t bundle = package.rfind(".app/Contents/");
  return parentOf(bundle != package.npos ? package.substr(0, bundle) : environment("APPIMAGE").value_or(""));
}

bool isWritable(DiskFiles& folder) {
  // Time and a random number keep two windows that probe at once from sharing a file.
  const std::string probe =
      formatText(".write_probe_%d_%d.tmp", wallClockSeconds() % 100'000'000, idRandom().below(1'000'000));
  const bool written = static_cast<bool>(folder.append(probe, "ok"));
  static_cast<void>(folder.remove(probe));  // one that stays does no harm
  return written;
}

DiskFiles* portableFs() {
  // Must come before the statics: an answer found without the game's files would stick for the
  // whole run.
  if (!Files::game().isOpen()) return nullptr;
  static const auto base = detectPortable(gameFolders());
  if (!base) return nullptr;
  static DiskFiles files(*base);
  return &files;
}

}  // namespace

std::vector<std::string> gameFolders(std::string_view system, const std::string& package) {
  if (package.empty() || (system != "Windows" && system != "Linux" && system != "OS X")) return {};
  std::vector<std::string> folders{container(package), parentOf(package), package};
  std::erase(folders, "");
  return folders;
}

std::vector<std::string> gameFolders() {
  return gameFolders(operatingSystem(), Files::game().packageSource());
}

std::optional<std::string> detectPortable(const std::vector<std::string>& folders) {
  if (environment("FLATPAK_ID")) return std::nullopt;
  for (const std::string& path : folders)
    if (DiskFiles folder(path); folder.read("portable.txt", 0) && isWritable(folder)) return path;
  return std::nullopt;
}

std::optional<std::string> portableBaseDir() {
  const DiskFiles* files = portableFs();
  return files ? std::optional(files->folder()) : std::nullopt;
}

std::string persistenceFolder() {
  return portableBaseDir().value_or(Files::game().saveFolder());
}

FileStore& persistenceFs() {
  if (DiskFiles* files = portableFs()) return *files;
  return Files::game();
}

}  // namespace kirvane
