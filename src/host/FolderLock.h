#pragma once
#include <string>

namespace kirvane {

// While it stands, any other for the same folder waits, also those of other processes. It ends with its own process at
// the latest. Where a folder can't be locked, or another holds it far too long, it does nothing.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;

 private:
  int folder_;
};

}  // namespace kirvane
