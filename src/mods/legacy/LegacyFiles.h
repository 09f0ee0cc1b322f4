#pragma once
#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// The files that an older mod believes it sees. Whatever path it names, a write lands in an overlay of its own. A read
// looks there, then among the files that the mod ships, then among the byte values of its storage.
class LegacyFiles {
 public:
  using StoredBytes = std::function<Value(const std::string& key)>;
  LegacyFiles(const std::string& modId, std::string modPath, FileStore& shipped, FileStore& kept, StoredBytes stored);
  const std::string& virtualRoot() const { return virtualRoot_; }  // every folder that the mod asks for

  Result<std::string> read(const Value& path) const;
  Result<void> write(const Value& path, std::string_view bytes) const;
  std::optional<FileInfo> info(const Value& path) const;
  std::vector<std::string> list(const Value& path) const;
  Result<void> createFolder(const Value& path) const;
  Result<void> remove(const Value& path) const;  // from the overlay
  Result<void> rename(const Value& from, const Value& to) const;

 private:
  struct Route {
    std::optional<std::string> key;      // in the overlay; empty for the overlay itself
    std::optional<std::string> shipped;  // the whole path of one of the mod's own
    bool folder = false;                 // one of the two roots
  };
  std::optional<Route> classify(const Value& path) const;
  std::string overlayPath(const std::string& key) const { return key.empty() ? overlay_ : overlay_ + "/" + key; }
  std::optional<std::string> existingInOverlay(const Value& path) const;
  Value storageRead(const std::string& key) const;

  std::string virtualRoot_, overlay_, modPath_;
  FileStore &shipped_, &kept_;
  StoredBytes stored_;
};

}  // namespace kirvane
