/*
 * Describes the host system to the launcher and holds small helpers for paths, file endings and
 * folder listings. listFiles builds on hasExtension, and both compare endings through FilePicker.
 */
#include "launcher/HostTraits.h"

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/system/FilePicker.h"
#include "host/system/Platform.h"

namespace kirvane::launcher {

HostTraits HostTraits::detect() {
  const PlatformCaps caps = Platform::detect();
  // The values fill the struct by position, so their order has to follow its fields; swapped flags
  // would still compile.
  return {caps.os,     caps.nx,
          caps.mobile, caps.romImportMode == RomImportMode::nativePicker,
          caps.uwp,    Platform::isHandheld()};
}

std::string fileUrl(const std::string& path) {
  std::string url = path.starts_with('/') || path.starts_with('\\') ? "file://" : "file:///";
  for (const char c : path) {
    const bool plain = isLetter(c) || isDigit(c) || std::string_view("-._~/:").find(c) != std::string_view::npos;
    // Works byte by byte, so a UTF-8 ü becomes %C3%BC. The cast keeps bytes above 127 from turning
    // negative.
    url += c == '\\' ? "/" : plain ? std::string(1, c) : formatText("%%%02X", static_cast<unsigned char>(c));
  }
  return url;
}

std::string mtpHintPath(std::string saveFolder) {
  constexpr std::string_view CARD = "sdmc:/";
  // sdmc:/a/b becomes a/b/, and the card's root becomes an empty string without a slash.
  if (saveFolder.starts_with(CARD)) saveFolder.erase(0, CARD.size());
  return saveFolder.empty() || saveFolder.ends_with('/') ? saveFolder : saveFolder + "/";
}

bool hasExtension(const std::string& name, const std::vector<std::string>& extensions) {
  // An empty list of endings accepts any name.
  return extensions.empty() || FilePicker::matches(name, {.exts = extensions});
}

std::vector<std::string> listFiles(const std::string& folder, const std::vector<std::string>& extensions) {
  std::vector<std::string> paths;
  for (const std::string& name : Files::game().list(folder)) {
    if (name.starts_with('.') || !hasExtension(name, extensions)) continue;
    const std::string path = folder.empty() ? name : folder + "/" + name;
    if (const auto info = Files::game().info(path); info && info->type == FileInfo::Type::file) paths.push_back(path);
  }
  return paths;
}

void discardFile(const std::string& path) {
  static_cast<void>(Files::game().remove(path));
}

}  // namespace kirvane::launcher
