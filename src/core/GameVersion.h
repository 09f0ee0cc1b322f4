#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/FileStore.h"

namespace kirvane {

// One accepted dump of an edition's cartridge.
struct Revision {
  std::string sha1;   // 40 lowercase hexadecimal digits
  std::string label;  // shown to players; empty when the edition has no second one
};

// What sets one of the playable editions apart.
struct EditionRecord {
  std::string id;
  std::string label;         // in lists and messages
  std::string displayName;   // in prompts
  std::string launcherName;  // above its column in the launcher
  std::string manifest;      // the import manifest, a file of the game package
  std::string cachePrefix;   // the folder of its cache, with a slash at the end
  std::string saveSuffix;    // goes into the name of its legacy single save file
  int generation = 1;
  std::string engine = "gen1";
  // Faults of the cartridges that this one no longer has. The rules reproduce every other.
  std::set<std::string, std::less<>> fixes;
  std::vector<Revision> revisions;  // the first one counts as the edition's own

  std::string sha1() const { return revisions.empty() ? "" : revisions[0].sha1; }
  bool accepts(std::string_view sha1) const;
  std::string revisionLabel(std::string_view sha1) const;
};

// The editions that can be played, and the one that is. The records are filled once at start, before any other thread
// reads them; which edition is active concerns the main thread alone.
class GameVersion {
 public:
  // In the order in which launcher, mod lists and housekeeping walk them.
  static const std::vector<EditionRecord>& all();
  static const EditionRecord* info(std::string_view id);  // null for an unknown one
  static const EditionRecord* forSha1(std::string_view sha1);

  static const EditionRecord& active();
  static bool isCorsel() { return active().id == "corsel"; }  // the third edition of the first generation
  // An unknown id makes the first edition active. Gives what is active now.
  static const EditionRecord& set(std::string_view id);

  // Takes the accepted dumps from the package's file, one a line: the hash, the edition's id and, where an edition has
  // several, the revision's label. Another cartridge needs another line there, and no code.
  static Result<void> readRevisions(FileStore& package);
  static constexpr const char* REVISIONS_FILE = "tools/cartridges.txt";
  static constexpr const char* PRACTICE_REVISION = "practice";  // the label of our own cartridges
};

}  // namespace kirvane
