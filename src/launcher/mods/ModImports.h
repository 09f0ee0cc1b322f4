#pragma once
#include "launcher/mods/InstalledMods.h"

namespace kirvane::launcher {

// The files that only the player can give a mod: how they are obtained, and what is said about them. A file that is
// refused leaves the one that was there.
class ModImports {
 public:
  using Id = const std::string&;
  struct Uses {
    const HostTraits& traits;
    Notices& notices;
    Questions& questions;
    Picks& picks;
    InstalledMods& mods;
    ModChanges& changes;
  };
  explicit ModImports(Uses uses) : uses_(uses) {}

  void chooseRequiredImport(Id mod, Id import);
  void importRequiredSource(Id mod, Id import, const PickedFile::Held& source);
  // For the mod whose dialog is open, as whichever it is.
  void importDropped(const PickedFile::Held& source, bool confirmed = false);
  // A phone has copied the file into place, and says so in this text. Without ids the request was an earlier process's.
  void finishDirectRequiredImport(const std::string& marker, Id mod, Id import);
  void removeRequiredImport(Id mod, Id import);
  void reject(Id mod, Id import, const std::string& why);

  std::string shownMod;  // while its dialog is open

 private:
  std::optional<ModManifest> manifestOf(Id mod);
  void scanInbox(const ModManifest& manifest, const ImportSpec& spec);
  // Takes the file, asks about it, or fails. After a YES it is taken for that import, unless the caller goes on.
  Result<void> consider(Id mod, Id import, const PickedFile::Held& source, bool confirmed = false, Action goOn = {});
  Result<void> conclude(const ModManifest& manifest, Id import, const Result<std::string>& stored);
  void tellOf(Id mod, Id import, const Result<void>& outcome);
  void tell(Notice notice) { uses_.notices.tell(Notices::MODS, std::move(notice)); }

  Uses uses_;
};

}  // namespace kirvane::launcher
