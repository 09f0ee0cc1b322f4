/*
 * Copies a chosen set of shader presets out of an archive, together with the files that they need.
 * keptPresetsIn finds the presets below "handheld", and copyKeptPresets writes them and searches
 * each shader text for further names with referencesIn. What it finds joins the same queue, so
 * files named by named files come along too. The text is searched for plain patterns and not
 * parsed, so a name counts only if the archive holds a file there.
 */
#include "display/shaders/PresetArchive.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "base/text/Ascii.h"
#include "host/FileSource.h"

namespace kirvane {
namespace {

constexpr size_t LARGEST_MEMBER = 64 * 1024 * 1024, LARGEST_INSTALL = 512 * 1024 * 1024;

// Matched by file name alone, so the folder below "handheld" doesn't matter.
const std::set<std::string> KEPT_PRESETS{"gameboy.slangp",
                                         "gameboy-advance-dot-matrix.slangp",
                                         "gameboy-color-dot-matrix.slangp",
                                         "gameboy-color-dot-matrix-white-bg.slangp",
                                         "gameboy-dark-mode.slangp",
                                         "gameboy-light.slangp",
                                         "gameboy-light-mode.slangp",
                                         "gameboy-pocket.slangp",
                                         "gameboy-pocket-high-contrast.slangp",
                                         "gb-palette-dmg.slangp",
                                         "gb-palette-light.slangp",
                                         "gb-palette-pocket.slangp",
                                         "sameboy-lcd.slangp",
                                         "dot.slangp",
                                         "lcd1x.slangp",
                                         "lcd1x_nds.slangp",
                                         "lcd1x_psp.slangp",
                                         "lcd3x.slangp",
                                         "simpletex_lcd.slangp",
                                         "simpletex_lcd_720p.slangp",
                                         "simpletex_lcd-4k.slangp",
                                         "zfast-lcd.slangp",
                                         "bevel.slangp",
                                         "sunlight_shimmer.slangp",
                                         "pixel_transparency.slangp",
                                         "retro-v3.slangp"};

std::string endingOf(std::string_view path) {
  const size_t dot = path.rfind('.');
  return dot == path.npos ? "" : lowerCase(path.substr(dot + 1));
}

bool isShaderText(std::string_view path) {
  // Files with these endings are searched for further names; others, such as images, are only
  // copied.
  const std::string ending = endingOf(path);
  return ending == "slang" || ending == "slangp" || ending == "inc" || ending == "h";
}

std::string_view quotedAtFront(std::string_view text) {
  const size_t end = text.find('"', 1);
  return text.starts_with('"') && end != text.npos ? text.substr(1, end - 1) : "";
}

std::string_view bareAtFront(std::string_view text) {
  const auto belongs = [](char c) { return isNamePart(c) || c == '.' || c == '/' || c == '-'; };
  return {text.begin(), std::ranges::find_if_not(text, belongs)};
}

std::string_view assignedIn(std::string_view line) {
  // Every "=" of the line is tried for a quoted value before any is tried for a bare one. A quoted
  // path may hold blanks; a bare one ends at the first character that belongs to no path, so
  // "shader0 = a/b.slang # x" gives "a/b.slang".
  for (const auto read : {quotedAtFront, bareAtFront})
    for (size_t at = 0; (at = line.find('=', at)) != line.npos;)
      if (const std::string_view value = read(trimmed(line.substr(++at))); !value.empty()) return value;
  return "";
}

bool isFileOf(FileSource& archive, const std::string& path) {
  const auto info = staysInside(path) ? archive.info(path) : std::nullopt;
  return info && info->type == FileInfo::Type::file;
}

std::vector<std::string> keptPresetsIn(FileSource& archive) {
  std::vector<std::string> kept, folders{"handheld"};
  // The list grows while it is walked, which takes in folders at any depth. An index stays good
  // when push_back moves the strings.
  for (size_t at = 0; at < folders.size(); at++)
    for (const std::string& name : archive.list(folders[at])) {
      const std::string path = folders[at] + "/" + name;
      if (!isFileOf(archive, path))
        folders.push_back(path);
      else if (KEPT_PRESETS.contains(name))
        kept.push_back(path);
    }
  return kept;
}

}  // namespace

std::vector<std::string> referencesIn(std::string_view text) {
  std::vector<std::string> paths;
  // The empty path counts as seen from the start, so lines and directives without a value add
  // nothing.
  std::set<std::string_view> seen{""};
  const auto add = [&](std::string_view path) {
    if (seen.insert(path).second) paths.emplace_back(path);
  };
  for (size_t at = 0, end; at < text.size(); at = end + 1) {
    end = std::min(text.find_first_of("\r\n", at), text.size());
    const std::string_view value = assignedIn(text.substr(at, end - at));
    // Most assignments in a preset are settings such as numbers; the ending tells the paths from
    // them.
    if (isShaderText(value) || endingOf(value) == "png") add(value);
  }
  for (const std::string_view directive : {"#include", "#reference"})
    for (size_t at = 0; (at = text.find(directive, at)) != text.npos;)
      if (at += directive.size(); at < text.size() && isSpace(text[at])) add(quotedAtFront(trimmed(text.substr(at))));
  return paths;
}

Result<int> copyKeptPresets(FileSource& archive, FileStore& shaders) {
  std::vector<std::string> queue = keptPresetsIn(archive);
  // Whatever has been queued once is not queued again, so two files that include each other do not
  // loop.
  std::set<std::string> closure(queue.begin(), queue.end());
  size_t total = 0;
  for (size_t at = 0; at < queue.size(); at++) {
    const std::string path = queue[at], folder = parentOf(path);
    // One byte more than allowed is asked for, so a member that is too large shows by its size
    // without being read whole.
    const auto bytes = archive.read(path, LARGEST_MEMBER + 1, 0);
    if (!bytes) return bytes.failure();
    if (bytes->size() > LARGEST_MEMBER || (total += bytes->size()) > LARGEST_INSTALL)
      return Failure{"the archive is too large at " + path};
    // A failure from here on leaves the files written so far in place; the caller must not take
    // the folder for a whole install.
    auto written = shaders.createFolder(folder);
    if (written) written = shaders.write(path, *bytes);
    if (!written) return written.failure();
    if (!isShaderText(path)) continue;
    for (const std::string& named : referencesIn(*bytes)) {
      // Names are relative to the file that holds them: "../a.inc" in "handheld/shaders/b.slang"
      // becomes "handheld/a.inc". The "./" keeps the path relative even when the folder is empty.
      const std::string resolved = std::filesystem::path("./" + folder + "/" + named).lexically_normal().string();
      // A name without a file behind it is passed over and fails nothing.
      if (isFileOf(archive, resolved) && closure.insert(resolved).second) queue.push_back(resolved);
    }
  }
  return static_cast<int>(queue.size());
}

}  // namespace kirvane
