#pragma once
#include "base/FileStore.h"
#include "base/text/DataText.h"

namespace kirvane {

// The files that the program makes itself and keeps beside the saves: what an import took from a cartridge, in a folder
// for each edition, and installed mods. Paths may come from archives: one that would leave the folder is refused.
class CacheFs {
 public:
  // The files in this folder, such as an edition's "oxa/"; without one, everything.
  explicit CacheFs(std::string folder = "") : CacheFs(std::move(folder), home()) {}
  CacheFs(std::string folder, FileStore& files) : folder_(std::move(folder)), files_(&files) {}
  // The portable game folder, which is then among the game's files as well; or else the save folder.
  static FileStore& home();
  static std::optional<std::string> root();  // that portable folder, absolute

  // These make the folders on the way.
  Result<void> write(const std::string& path, std::string_view bytes) const;
  // For the many files of an import, which has no old ones to keep whole and waits for the disk once, at its end.
  Result<void> writeUnflushed(const std::string& path, std::string_view bytes) const;
  Result<std::unique_ptr<FileWriter>> openWrite(const std::string& path) const;

  Result<std::string> read(const std::string& path) const;
  DataSource readLimited(const std::string& path, size_t maxBytes = DataTextLimits().maxBytes) const;
  bool exists(const std::string& path) const;  // a file; no folder
  const std::string& folder() const { return folder_; }

  // What is not there counts as removed.
  Result<void> remove(const std::string& path) const;  // a file or an empty folder
  Result<void> removeTree(const std::string& path) const;

  // The active edition's file. Only when it has none, the one that the game's files show at this path. Main thread.
  static Result<std::string> readActive(const std::string& path);
  static DataSource readActiveLimited(const std::string& path, size_t maxBytes = DataTextLimits().maxBytes);
  static Result<Table> loadActive(const std::string& path);  // a generated module

 private:
  Result<std::string> place(const std::string& path) const;  // the whole path
  Result<void> createParent(const std::string& whole) const;
  std::string folder_;
  FileStore* files_;
};

}  // namespace kirvane
