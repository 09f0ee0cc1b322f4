/*
 * Holds an exclusive flock on the folder itself, asking again without blocking until it is
 * granted, fails otherwise or the callback declines.
 */
#include "host/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <set>
#include <thread>

namespace kirvane {

// Folders this thread has locked, by spelling; a nested flock would wait for its own thread.
static thread_local std::set<std::string> standing;

FolderLock::FolderLock(const std::string& folder, Unlocked) {
  if (!standing.insert(folder).second) return;
  name_ = folder;
  folder_ = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

FolderLock::FolderLock(const std::string& folder, const std::function<bool()>& mayWait)
    : FolderLock(folder, Unlocked()) {
  while (folder_ >= 0 && !refused_ && ::flock(folder_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
    refused_ = !mayWait();
}

// A process that was stopped in the middle must not hold up all others for ever.
FolderLock::FolderLock(const std::string& folder)
    : FolderLock(folder, [left = 2000]() mutable {
        // 2000 waits of 5 ms: about ten seconds.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return left-- > 0;
      }) {}

FolderLock::~FolderLock() {
  if (folder_ >= 0) ::close(folder_);
  // Empty for a nested one, so the outer entry stays.
  standing.erase(name_);
}

}  // namespace kirvane
