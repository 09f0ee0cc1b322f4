#pragma once
#include "host/DiskFiles.h"

namespace kirvane {

class FileSource;

// A folder of the machine that has a "mods" in it: the portable folder, or the save folder. An author's own folder may
// be linked into it, and nothing here changes what a link leads to.
class ModHome : public DiskFiles {
 public:
  using DiskFiles::DiskFiles;
  bool isLink(const std::string& path) const;
  bool has(const std::string& path) { return info(path) || isLink(path); }
  Result<void> removeTree(const std::string& path);  // what isn't there counts as removed
  // Takes a name that is free, and is on the disk before the next step can be.
  virtual Result<void> move(const std::string& from, const std::string& to);

  // The folders of "mods" with this id in their manifest, and the one of that name unless it is another mod's.
  std::vector<std::string> treesOf(const std::string& id);
};

// All the files of a mod that is to be installed, with their sizes, by their paths from its folder.
struct ModPayload {
  static constexpr int64_t MOST_BYTES = int64_t{4} << 30;
  static constexpr size_t MOST_ENTRIES = 100'000, MOST_DEPTH = 32;
  // Fails beyond those limits, and for an entry that is a link or would lie outside the folder.
  static Result<ModPayload> of(std::shared_ptr<FileSource> source, const std::string& root);

  std::shared_ptr<FileSource> source;
  std::string root;  // empty, or with a slash at the end
  std::map<std::string, int64_t> files = {};
};

// Puts a mod in the place of its old trees, so that whenever the power or the disk gives out there is the old mod or
// the new one, with the files that the player imported for it. It is unpacked outside "mods"; one rename says that it
// is whole, and all that follows is renames and removals, which `settle` takes up again.
class ModSwap {
 public:
  // With a portable folder, the save folder may hold older copies that would be found first.
  explicit ModSwap(ModHome& home, ModHome* older = nullptr) : home_(home), older_(older) {}
  static ModSwap ofThisMachine();

  std::vector<ModHome*> homes() const;  // in the order in which they are read
  Result<void> install(const std::string& id, const ModPayload& payload);
  // Finishes what was whole, and clears away what was not. What another window is at stays as it is.
  void settle();

 private:
  struct Imported {
    ModHome* home;
    std::string path;
    bool movable;  // otherwise it lies behind a link, or in the other home
  };
  using ImportedFiles = std::map<std::string, Imported>;  // by their paths from "baseroms"; the first found stands
  ImportedFiles importedFor(const std::string& id) const;
  void collect(ModHome& home, const std::string& folder, const std::string& inside, bool movable,
               ImportedFiles& found) const;
  Result<void> unpack(const std::string& id, const ModPayload& payload, const std::string& into);
  Result<void> finish(const std::string& id);

  ModHome& home_;
  ModHome* older_;
};

}  // namespace kirvane
