#pragma once
#include "base/FileStore.h"

namespace kirvane {

// A real folder of the machine, by its absolute path. `write` waits for the disk and leaves the old file whole when it
// fails; `append` and `openWrite` are quicker and do neither.
class DiskFiles : public FileStore {
 public:
  enum class Readers { anyone, owner };  // of what `write` makes
  explicit DiskFiles(std::string folder, Readers readers = Readers::anyone)
      : folder_(std::move(folder)), readers_(readers) {}
  static std::string scratchName();  // for a file that is still being written; no two are the same

  std::optional<FileInfo> info(const std::string& path) override;
  bool isMissing(const std::string& path) override;
  Result<std::string> read(const std::string& path) override;
  Result<std::string> read(const std::string& path, size_t most, size_t from = 0) override;
  Result<void> write(const std::string& path, std::string_view bytes) override;
  Result<void> append(const std::string& path, std::string_view bytes) override;
  Result<void> remove(const std::string& path) override;
  Result<void> createFolder(const std::string& path) override;
  std::vector<std::string> list(const std::string& path) override;
  Result<std::unique_ptr<FileWriter>> openWrite(const std::string& path) override;
  // Waits until a file, or a folder with all below it, is on the disk. For many files far quicker than `write`.
  Result<void> flush(const std::string& path);
  Result<void> flushNames(const std::string& folder);  // the same for its list of names alone, as after a `rename`
  Result<void> rename(const std::string& from, const std::string& to);
  const std::string& folder() const { return folder_; }

 private:
  std::string whole(const std::string& path) const { return folder_ + "/" + path; }
  std::string folder_;
  Readers readers_;
};

// One file by a path that the player or a developer gave: absolute, or from the working folder.
Result<std::string> readMachineFile(const std::string& path, size_t most = SIZE_MAX);
Result<void> writeMachineFile(const std::string& path, std::string_view bytes);

}  // namespace kirvane
