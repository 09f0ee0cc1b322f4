#pragma once
#include <optional>

#include "core/GameVersion.h"
#include "save/CacheFs.h"

namespace kirvane {

// When an edition's cache may be played: its marker names a cartridge that the edition accepts, and every required file
// is there. The marker is written last, so an import that stopped halfway never counts.
class CacheContract {
 public:
  // With `semantic`, also the modules from which the registries of mods are filled.
  static std::vector<std::string> requiredFiles(const EditionRecord& edition, bool semantic = false);
  static std::vector<std::string> semanticModules(int generation);
  static std::vector<std::string> optionalSemanticModules(int generation);

  // A build that changes the format's tag asks everybody to import again.
  static std::string formatFor(const EditionRecord& edition);
  static std::string markerFor(const EditionRecord& edition, const std::string& sha1);
  static bool markerMatches(const EditionRecord& edition, std::string_view marker);
  static Result<std::string> readMarker(const EditionRecord& edition, FileStore& home = CacheFs::home());

  static std::optional<std::string> firstMissingFile(const EditionRecord& edition, FileStore& home = CacheFs::home(),
                                                     bool semantic = false);
  static bool isReady(const EditionRecord& edition, FileStore& home = CacheFs::home());
  // For a module that the active edition can't be played without. A damaged cache is withdrawn, and the player told.
  [[noreturn]] static void failFor(const std::string& module, const std::string& why);
  // Also of a cache that was withdrawn, or could not be swapped in. Empty for an edition that was never imported.
  static std::string lastMarker(const EditionRecord& edition);
  // A developer's package may hold the generated files itself.
  static bool sourceTreeHasData(const EditionRecord& edition, bool semantic = false);

  // Where the files of any edition can be read, without mounting it; or why it counts as not imported.
  struct Inspection {
    enum class Kind { source, cache } kind;
    std::string prefix;
    std::string marker;  // of a cache
  };
  struct Inspect {
    bool allowSource = false;
    bool semantic = false;
  };
  static Result<Inspection> inspect(std::string_view editionId, FileStore& home, Inspect options);
};

}  // namespace kirvane
