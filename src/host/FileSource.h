#pragma once
#include "base/FileStore.h"

namespace kirvane {

// A folder or a ZIP archive of the machine, to read from: what can be mounted. Any thread may use it. A link
// in an archive is listed, but is neither file nor folder.
class FileSource {
 public:
  static Result<std::shared_ptr<FileSource>> open(const std::string& folderOrArchive);
  static std::shared_ptr<FileSource> folder(const std::string& folder);  // it need not be there yet
  static Result<std::shared_ptr<FileSource>> archiveIn(std::string bytes);
  virtual ~FileSource() = default;
  virtual std::optional<FileInfo> info(const std::string& path) = 0;
  virtual Result<std::string> read(const std::string& path, size_t most, size_t from) = 0;
  virtual std::vector<std::string> list(const std::string& path) = 0;
};

}  // namespace kirvane
