#include "host/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <set>
#include <thread>

namespace kirvane {

static thread_local std::set<std::string> standing;

// A process that was stopped in the middle must not hold up all others for ever.
FolderLock::FolderLock(const std::string& folder) {
  constexpr int TRIES = 400;
  if (!standing.insert(folder).second) return;
  name_ = folder;
  folder_ = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  for (int left = TRIES; folder_ >= 0 && ::flock(folder_, LOCK_EX | LOCK_NB) != 0 && left > 0; left--)
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

FolderLock::~FolderLock() {
  if (folder_ >= 0) ::close(folder_);
  standing.erase(name_);
}

}  // namespace kirvane
