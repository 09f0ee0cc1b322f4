/*
 * Keeps files in one real folder through POSIX calls, and turns their errors into a Failure that
 * names the path as the caller gave it. Paths are checked with `staysInside` before they are
 * joined to the folder. A whole-file write goes to a scratch file, waits for the disk, is renamed
 * over the target, and then waits for the folder's names; that order keeps a power cut from
 * leaving half a file. The functions at the end split a machine path into folder and name and use
 * the same route.
 */
#include "host/DiskFiles.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <system_error>

#include "host/ScratchFiles.h"

namespace kirvane {

namespace {

constexpr mode_t FILE_MODE = 0644, OWNER_MODE = 0600, FOLDER_MODE = 0755;

// Call this straight after the system call that failed. It saves errno first, because building the
// text may change it.
Failure systemFailure(const std::string& path) {
  const int code = errno;
  return {path + ": " + std::generic_category().message(code)};
}

Failure outside(const std::string& path) {
  return {"not a path inside the folder: " + path};
}

// Owns one descriptor. The destructor closes it silently, so a writer that must know of a late
// error calls `close` itself.
class OpenFile : public FileWriter {
 public:
  // O_CLOEXEC keeps the descriptor out of programs that the process starts.
  OpenFile(const std::string& whole, int flags, std::string shown, mode_t mode = FILE_MODE)
      : shown_(std::move(shown)), descriptor_(::open(whole.c_str(), flags | O_CLOEXEC, mode)) {}
  ~OpenFile() override {
    if (isOpen()) ::close(descriptor_);
  }
  // A copy would close the same descriptor twice.
  OpenFile(const OpenFile&) = delete;
  bool isOpen() const { return descriptor_ >= 0; }

  // Collects pieces until `most` bytes are there or the file ends. With most 20000 and from 100, a
  // long file is asked for 16384 bytes at 100, then for 3616 at 16484.
  Result<std::string> read(size_t most, size_t from) {
    std::string bytes;
    char piece[16384];
    while (bytes.size() < most) {
      const ssize_t count =
          ::pread(descriptor_, piece, std::min(sizeof piece, most - bytes.size()), from + bytes.size());
      // The end of the file is no failure: the caller just gets fewer bytes, or none.
      if (count == 0) break;
      if (count > 0)
        bytes.append(piece, count);
      else if (errno != EINTR)
        return systemFailure(shown_);
    }
    return bytes;
  }
  Result<void> write(std::string_view bytes) override {
    while (!bytes.empty()) {
      // The system may take a part only, so the rest is offered again; an interrupted call is
      // repeated.
      const ssize_t count = ::write(descriptor_, bytes.data(), bytes.size());
      if (count >= 0)
        bytes.remove_prefix(count);
      else if (errno != EINTR)
        return systemFailure(shown_);
    }
    return {};
  }
  // Only a hint: files that set out together share one wait.
  void startWriting() { ::sync_file_range(descriptor_, 0, 0, SYNC_FILE_RANGE_WRITE); }
  // Some file systems of removable drives cannot be asked to wait; that is no failure of the write.
  Result<void> waitForDisk() {
    if (::fsync(descriptor_) == 0 || errno == EINVAL || errno == ENOTSUP) return {};
    return systemFailure(shown_);
  }
  Result<void> close() override {
    // The member becomes -1 before the result is known. The destructor must not close that number
    // again, as another thread may have been given it meanwhile.
    if (::close(std::exchange(descriptor_, -1)) == 0) return {};
    return systemFailure(shown_);
  }

 private:
  std::string shown_;
  int descriptor_;
};

Result<void> writeToDisk(const std::string& whole, std::string_view bytes, const std::string& shown, mode_t mode) {
  OpenFile file(whole, O_WRONLY | O_CREAT | O_TRUNC, shown, mode);
  if (!file.isOpen()) return systemFailure(shown);
  if (auto written = file.write(bytes); !written) return written;
  if (auto flushed = file.waitForDisk(); !flushed) return flushed;
  return file.close();
}

// A new name lasts through a power cut only once the folder that holds it has reached the disk.
Result<void> waitForNames(const std::string& folder, const std::string& shown) {
  OpenFile names(folder, O_RDONLY | O_DIRECTORY, shown);
  // A folder that cannot be opened counts as done.
  return names.isOpen() ? names.waitForDisk() : Result<void>();
}

// Makes the missing parents first. If "/a" exists, "/a/b/c" recurses up to "/a", then makes "/a/b"
// and "/a/b/c", and waits after each for the name to reach the disk.
bool makeFolders(const std::string& whole) {
  struct stat status;
  if (whole.empty() || (::stat(whole.c_str(), &status) == 0 && S_ISDIR(status.st_mode))) return true;
  if (!makeFolders(parentOf(whole))) return false;
  if (::mkdir(whole.c_str(), FOLDER_MODE) == 0) return static_cast<bool>(waitForNames(parentOf(whole), whole));
  // Another thread may have made it meanwhile.
  return errno == EEXIST && ::stat(whole.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

}  // namespace

std::optional<FileInfo> DiskFiles::info(const std::string& path) {
  struct stat status;
  if (!staysInside(path) || ::stat(whole(path).c_str(), &status) != 0) return std::nullopt;
  if (S_ISREG(status.st_mode)) return FileInfo{FileInfo::Type::file, status.st_size, status.st_mtime};
  return FileInfo{S_ISDIR(status.st_mode) ? FileInfo::Type::folder : FileInfo::Type::other, 0, status.st_mtime};
}

bool DiskFiles::isMissing(const std::string& path) {
  // Other errors, such as a denied permission, do not prove that the file is missing, so they give
  // false.
  return !staysInside(path) || (::access(whole(path).c_str(), F_OK) != 0 && (errno == ENOENT || errno == ENOTDIR));
}

Result<std::string> DiskFiles::read(const std::string& path) {
  // npos is the largest size_t, so the reading stops at the end of the file.
  return read(path, std::string::npos);
}

Result<std::string> DiskFiles::read(const std::string& path, size_t most, size_t from) {
  // The type is looked at before opening, since opening a named pipe would wait for a writer.
  const auto there = info(path);
  if (!there || there->type != FileInfo::Type::file) return Failure{"no file: " + path};
  OpenFile file(whole(path), O_RDONLY, path);
  if (!file.isOpen()) return systemFailure(path);
  return file.read(most, from);
}

Result<void> DiskFiles::write(const std::string& path, std::string_view bytes) {
  if (!staysInside(path)) return outside(path);
  const std::string folder = parentOf(whole(path));
  sweepScratchFiles(folder, Sweep::folder);
  // The scratch file lies in the same folder because a rename cannot cross file systems.
  const std::string beside = folder + "/" + scratchName();
  auto written = writeToDisk(beside, bytes, path, readers_ == Readers::owner ? OWNER_MODE : FILE_MODE);
  // The rename swaps the file in one step: whoever opens the path finds the old content or the
  // new, never a mixture.
  if (written && ::rename(beside.c_str(), whole(path).c_str()) != 0) written = systemFailure(path);
  if (!written) {
    ::unlink(beside.c_str());
    return written;
  }
  return waitForNames(folder, path);
}

Result<void> DiskFiles::append(const std::string& path, std::string_view bytes) {
  if (!staysInside(path)) return outside(path);
  // With O_APPEND the system puts each write at the current end, even if something else has added
  // to the file.
  OpenFile file(whole(path), O_WRONLY | O_CREAT | O_APPEND, path);
  if (!file.isOpen()) return systemFailure(path);
  if (auto written = file.write(bytes); !written) return written;
  return file.close();
}

Result<std::unique_ptr<FileWriter>> DiskFiles::openWrite(const std::string& path) {
  if (!staysInside(path)) return outside(path);
  // O_TRUNC empties an existing file at once, before the first write.
  auto file = std::make_unique<OpenFile>(whole(path), O_WRONLY | O_CREAT | O_TRUNC, path);
  if (!file->isOpen()) return systemFailure(path);
  return std::unique_ptr<FileWriter>(std::move(file));
}

Result<void> DiskFiles::remove(const std::string& path) {
  // An empty path would mean the store's own folder, which must not be removed.
  if (path.empty() || !staysInside(path)) return outside(path);
  // Takes a file or an empty folder; a folder with content fails.
  if (::remove(whole(path).c_str()) != 0) return systemFailure(path);
  return {};
}

Result<void> DiskFiles::createFolder(const std::string& path) {
  if (!staysInside(path)) return outside(path);
  if (!makeFolders(whole(path))) return systemFailure(path.empty() ? folder_ : path);
  return {};
}

std::vector<std::string> DiskFiles::list(const std::string& path) {
  std::vector<std::string> names;
  DIR* folder = staysInside(path) ? ::opendir(whole(path).c_str()) : nullptr;
  // A folder that cannot be opened gives the same empty list as one without entries.
  if (!folder) return names;
  while (const dirent* entry = ::readdir(folder)) {
    const std::string_view name = entry->d_name;
    if (name != "." && name != "..") names.emplace_back(name);
  }
  ::closedir(folder);
  // The system gives names in no fixed order; sorting makes the result repeatable.
  std::sort(names.begin(), names.end());
  return names;
}

Result<void> DiskFiles::flush(const std::string& path) {
  if (!staysInside(path)) return outside(path);
  std::vector<std::string> tree{path};
  // The list grows while it is walked: "a" with "b" and "c" inside becomes "a", "a/b", "a/c".
  // Plain files add nothing, because listing them gives no names.
  for (size_t at = 0; at < tree.size(); at++)
    for (const std::string& name : list(tree[at])) tree.push_back((tree[at].empty() ? "" : tree[at] + "/") + name);
  // The first pass starts the writing everywhere and ignores errors; the second waits for each
  // entry and reports them.
  for (const std::string& entry : tree) OpenFile(whole(entry), O_RDONLY, entry).startWriting();
  for (const std::string& entry : tree) {
    OpenFile file(whole(entry), O_RDONLY, entry);
    if (!file.isOpen()) return systemFailure(entry);
    if (auto flushed = file.waitForDisk(); !flushed) return flushed;
  }
  return {};
}

Result<void> DiskFiles::flushNames(const std::string& folder) {
  return staysInside(folder) ? waitForNames(whole(folder), folder) : outside(folder);
}

Result<void> DiskFiles::rename(const std::string& from, const std::string& to) {
  if (!staysInside(from)) return outside(from);
  if (!staysInside(to)) return outside(to);
  // Replaces a file that already has the new name, and does not wait for the disk.
  if (::rename(whole(from).c_str(), whole(to).c_str()) != 0) return systemFailure(from);
  return {};
}

// "saves/one" gives the folder "saves" and the name "one". Without a slash the folder is "." and
// npos + 1 wraps to 0, so the whole path is the name. "/one" gives an empty folder, which `whole`
// turns back into "/one".
static std::pair<DiskFiles, std::string> folderAndName(const std::string& path) {
  const size_t slash = path.rfind('/');
  return {DiskFiles(slash == path.npos ? "." : path.substr(0, slash)), path.substr(slash + 1)};
}

Result<std::string> readMachineFile(const std::string& path, size_t most) {
  auto [folder, name] = folderAndName(path);
  return folder.read(name, most);
}

Result<void> writeMachineFile(const std::string& path, std::string_view bytes) {
  auto [folder, name] = folderAndName(path);
  return folder.write(name, bytes);
}

}  // namespace kirvane
