#pragma once
#include "launcher/Picks.h"
#include "mods/manifest/ModManifest.h"

namespace kirvane::launcher {

// The files that only the player can give a mod: how they are obtained, and what is said about them. A file that is
// refused leaves the one that was there.
class ModImports {
 public:
  using Id = const std::string&;
  explicit ModImports(Launcher& launcher) : launcher_(launcher) {}

  void chooseRequiredImport(Id mod, Id import);
  void importRequiredSource(Id mod, Id import, const PickedFile::Held& source, bool confirmed = false);
  // A phone has copied the file into place, and says so in this text. Without ids the request was an earlier process's.
  void finishDirectRequiredImport(const std::string& marker, Id mod, Id import);
  void removeRequiredImport(Id mod, Id import);
  void reject(Id mod, Id import, std::string why);

  std::string shownMod;  // while its dialog is open
  struct Rejection {
    std::string modId, importId, text;
  } rejection;

 private:
  std::optional<ModManifest> manifestOf(Id mod);
  void scanInbox(const ModManifest& manifest, const ImportSpec& spec);
  void conclude(const ModManifest& manifest, Id import, const Result<std::string>& stored);

  Launcher& launcher_;
};

}  // namespace kirvane::launcher
