#pragma once
#include <functional>
#include <string>

namespace kirvane {

// While it stands, any other for the same folder waits, also those of other processes. It ends with its own process at
// the latest. Where a folder can't be locked, or another holds it far too long, it does nothing; and so does one that
// stands within another of its thread.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder);
  // For long work: `mayWait` is asked each time when another still holds it.
  FolderLock(const std::string& folder, const std::function<bool()>& mayWait);
  ~FolderLock();
  bool refused() const { return refused_; }  // another still holds it
  FolderLock(const FolderLock&) = delete;

 private:
  struct Unlocked {};
  FolderLock(const std::string& folder, Unlocked);
  std::string name_;
  int folder_ = -1;
  bool refused_ = false;
};

}  // namespace kirvane
