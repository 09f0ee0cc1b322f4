/*
 * Mends shader sources on the disk by swapping known snippets of text, for presets that the table
 * names. Each file is read whole, patched in memory and written back only if its text has changed.
 * A file that can't be read, found in or written is logged, and the work goes on with the next.
 */
#include "display/shaders/ShaderSourcePatches.h"

#include "base/Logger.h"
#include "host/DiskFiles.h"

namespace kirvane {

void ShaderSourcePatches::apply(const ShaderPresetEntry& entry, const ByPreset& table) {
  if (!table.contains(entry.name)) return;
  for (const FilePatch& file : table.at(entry.name)) {
    const std::string path = parentOf(entry.fullPath) + "/" + file.relPath;
    const auto before = readMachineFile(path);
    if (!before) {
      Logger::warn("ShaderSourcePatches: %s: cannot open %s", entry.name, path);
      continue;
    }
    std::string text = *before;
    for (const Patch& patch : file.patches) {
      // A replacement may contain its own old text, which would otherwise be swapped again on
      // every run.
      if (text.find(patch.replacement) != text.npos) continue;
      if (const size_t at = text.find(patch.old); at != text.npos)
        text.replace(at, patch.old.size(), patch.replacement);
      else
        Logger::warn("ShaderSourcePatches: %s: patch anchor not found in %s (upstream changed?)", entry.name,
                     file.relPath);
    }
    if (text == *before) continue;
    if (const auto written = writeMachineFile(path, text); !written)
      Logger::warn("ShaderSourcePatches: %s: cannot write %s: %s", entry.name, path, written.message());
  }
}

}  // namespace kirvane
