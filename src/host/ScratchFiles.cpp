/*
 * Names temporary files after the process that writes them, and removes those whose process has
 * died. The name carries the process id and a running number, as in .writing-4711-3, so a later
 * sweep can ask the system about the writer.
 */
#include "host/ScratchFiles.h"

#include <dirent.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <charconv>
#include <filesystem>
#include <memory>

#include "host/DiskFiles.h"

namespace kirvane {

namespace {

constexpr std::string_view SCRATCH_PREFIX = ".writing-";

bool isOfDeadProcess(std::string_view name) {
  if (!name.starts_with(SCRATCH_PREFIX)) return false;
  pid_t writer = 0;
  const char* after = std::from_chars(name.begin() + SCRATCH_PREFIX.size(), name.end(), writer).ptr;
  // Signal 0 sends nothing and only asks. ESRCH means that there is no such process, while EPERM
  // would mean a living one of another user. The id must be above 0, since kill takes the rest for
  // groups.
  return writer > 0 && after != name.end() && *after == '-' && ::kill(writer, 0) != 0 && errno == ESRCH;
}

}  // namespace

std::string DiskFiles::scratchName() {
  static std::atomic<unsigned> made = 0;
  return std::string(SCRATCH_PREFIX) + std::to_string(::getpid()) + "-" + std::to_string(made++);
}

void sweepScratchFiles(const std::string& folder, Sweep depth) {
  const std::unique_ptr<DIR, int (*)(DIR*)> entries(::opendir(folder.c_str()), ::closedir);
  if (!entries) return;
  while (const dirent* entry = ::readdir(entries.get())) {
    const std::string name = entry->d_name;
    // Errors end here: what can't be removed stays, and the sweep goes on.
    std::error_code kept;
    if (isOfDeadProcess(name))
      std::filesystem::remove_all(folder + "/" + name, kept);
    else if (depth == Sweep::tree && entry->d_type == DT_DIR && name != "." && name != "..")
      sweepScratchFiles(folder + "/" + name, depth);
  }
}

}  // namespace kirvane
