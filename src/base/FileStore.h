#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Result.h"

namespace kirvane {

struct FileInfo {
  enum class Type { file, folder, other };
  Type type = Type::file;
  int64_t size = 0;
  int64_t modified = 0;  // seconds since 1970; 0 where the place does not know
};

// A file that is written piece by piece. What `close` answers counts: a full disk may show only there.
class FileWriter {
 public:
  virtual ~FileWriter() = default;
  virtual Result<void> write(std::string_view bytes) = 0;
  virtual Result<void> close() = 0;
};

// A place that keeps files: the save folder, a portable game folder, or a map in memory in tests. Paths are relative
// to its root, with "/" between their parts; one that would leave the root is refused.
class FileStore {
 public:
  virtual ~FileStore() = default;
  virtual std::optional<FileInfo> info(const std::string& path) = 0;
  // For whoever would write over something or give it up. What can't be looked at now, as on a drive that is away, has
  // no `info` either, but may be there.
  virtual bool isMissing(const std::string& path) { return !info(path); }
  virtual Result<std::string> read(const std::string& path) = 0;
  // So many bytes at most, beginning at this offset; none beyond the end.
  virtual Result<std::string> read(const std::string& path, size_t most, size_t from = 0) = 0;
  // Creates or replaces the whole file. Success means that the bytes are on the disk.
  virtual Result<void> write(const std::string& path, std::string_view bytes) = 0;
  virtual Result<void> append(const std::string& path, std::string_view bytes) = 0;
  virtual Result<std::unique_ptr<FileWriter>> openWrite(const std::string& path) = 0;
  virtual Result<void> remove(const std::string& path) = 0;            // a file or an empty folder
  virtual Result<void> createFolder(const std::string& path) = 0;      // with its missing parents
  virtual std::vector<std::string> list(const std::string& path) = 0;  // names, sorted
};

// False for an absolute path, a drive, a backslash, a zero byte or a ".." among its parts. The root is the empty path.
bool staysInside(std::string_view path);
std::string parentOf(const std::string& path);  // all before the last "/"; empty without one

// The files of a test, or of a run that must leave nothing behind.
class MemoryStore : public FileStore {
 public:
  std::optional<FileInfo> info(const std::string& path) override;
  Result<std::string> read(const std::string& path) override;
  Result<std::string> read(const std::string& path, size_t most, size_t from = 0) override;
  Result<void> write(const std::string& path, std::string_view bytes) override;
  Result<void> append(const std::string& path, std::string_view bytes) override;
  Result<std::unique_ptr<FileWriter>> openWrite(const std::string& path) override;
  Result<void> remove(const std::string& path) override;
  Result<void> createFolder(const std::string& path) override;
  std::vector<std::string> list(const std::string& path) override;

 private:
  struct Entry {
    bool folder = false;
    std::string bytes;
  };
  std::map<std::string, Entry> entries_;
};

}  // namespace kirvane
