#pragma once
#include <filesystem>

#include "display/shaders/PresetLibrary.h"
#include "host/graphics/PixelData.h"
#include "support/TempFolder.h"
#include "support/Zip.h"

namespace kirvane {

// Shader presets of our own. Two have names that a download keeps: "lcd3x" is a grid with two parameters, and "dot" has
// three passes that use much of the format. "plain" changes nothing.
inline std::vector<ZipEntry> testPresets(const std::string& folder) {
  const std::filesystem::path sources = "tests/support/presets";
  std::vector<ZipEntry> files;
  for (const auto& file : std::filesystem::recursive_directory_iterator(sources))
    if (file.is_regular_file())
      files.push_back({folder + file.path().lexically_relative(sources).string(), *readMachineFile(file.path())});
  PixelData corners(2, 2);
  for (int at = 0; at < 4; at++) corners.set(at % 2, at / 2, {0, 0, static_cast<uint8_t>(10 + 10 * at)});
  files.push_back({folder + "common/corners.png", corners.encodePng()});
  return files;
}

// The game's files, with those presets in the player's folder.
struct TempPresets : TempGameFiles {
  TempPresets() {
    for (const ZipEntry& file : testPresets("shaders/")) saves.put(file.name, file.bytes);
  }
  static ShaderPresetEntry entry(const std::string& title) {
    return PresetLibrary::findEntry(title + ".slangp").value();
  }
};

}  // namespace kirvane
