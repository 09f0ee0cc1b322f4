#pragma once
#include <map>

#include "import/RomImporter.h"
#include "launcher/Picks.h"
#include "launcher/Tabs.h"

namespace kirvane::launcher {

// Which editions can be played, and every way by which a dump gets to the importer.
class Roms {
 public:
  static inline const std::vector<std::string> EXTENSIONS{"gb", "gbc"};
  struct Uses {
    const HostTraits& traits;
    const ProductGames& games;
    Tabs& tabs;
    Notices& notices;
    Waits& waits;
    Picks& picks;
  };
  Roms(Uses uses, bool forceImport);

  bool ready(const std::string& edition) const { return ready_.contains(edition); }
  bool allReady() const;
  bool returning(const std::string& edition) const { return returning_.contains(edition); }  // its cache can't be used
  bool working() const { return importer_.working(); }
  const RomImporter::Card& card() const { return importer_.card(); }
  // What the last import has missed in the edition's description, or nothing. The log has all of it.
  std::string missingNames(const EditionRecord& edition) const;
  const std::string* baseRom(const std::string& edition) const;  // the path of a dump that was discovered
  bool scanning() const { return baseRomScan_.has_value(); }

  void update();
  void choose(const std::string& edition);    // it only steers the notices: a dump's hash decides what it becomes
  void reimport(const std::string& edition);  // its card offers an import again; until there is one, its cache stays
  void romAction(const std::string& edition) { ready(edition) ? reimport(edition) : choose(edition); }
  void startPath(const std::string& path);
  void startDropped(const PickedFile& file);
  void setError(const std::string& message, const EditionRecord* edition = nullptr);
  void setHint(const std::string& status, const std::string& detail);  // on the card that was last asked to choose

  // On phones. Each is true when it has found something to import, or to complain about.
  bool consumeExplicitPickedRom();
  bool consumePendingRom(const EditionRecord* wanted = nullptr);

  void tellOfInbox(const std::string& edition);  // on the console

 private:
  struct Dump {
    std::string path, bytes;
    const EditionRecord* edition = nullptr;  // none for junk
    bool readable = false;
  };
  static Dump examine(const std::string& path);
  void look(const EditionRecord& edition, bool forceImport = false);  // whether it can be played
  void startData(const Dump& dump);
  void start(const std::string& path);
  void started();
  void follow();
  void completed(const EditionRecord& edition);
  bool importPending(const EditionRecord* wanted);
  bool consumePickedRomError();
  void chooseOnDesktop(const EditionRecord& edition);
  void rescanAction(const EditionRecord& edition);
  void queueBaseRomScan();
  void stepBaseRomScan();
  bool baseRomScanSatisfied() const;
  void syncAndroidShortcuts(const EditionRecord* active) const;

  Uses uses_;
  RomImporter importer_;
  Waits::Held wait_;  // for the import that runs
  std::set<std::string> ready_, returning_;
  std::string importedPath_;  // among the game's files
  std::string named_;         // how a complaint about the file begins, where there are several
  std::map<std::string, std::string> baseRoms_;
  std::optional<std::vector<std::string>> baseRomScan_;  // what is still to be looked at
};

}  // namespace kirvane::launcher
