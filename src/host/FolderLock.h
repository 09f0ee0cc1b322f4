#pragma once
#include <string>

namespace kirvane {

// While it stands, any other for the same folder waits, also those of other processes. It ends with its own process at
// the latest. Where a folder can't be locked, or another holds it far too long, it does nothing; and so does one that
// stands within another of its thread.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;

 private:
  std::string name_;
  int folder_ = -1;
};

}  // namespace kirvane
