#pragma once
#include <functional>
#include <mutex>

#include "host/DiskFiles.h"

namespace kirvane {

class FileSource;

// The files the game sees as one tree: the read-only package first, then the save folder, then whatever is mounted.
// Writing goes to the save folder. Any thread may use it once it is open.
class Files : public FileStore {
 public:
  static Files& game();

  // The save folder is made on the first write; the identity names it. OSTREVAN_IDENTITY and the like are the caller's.
  Result<void> open(const std::string& identity, const std::string& package);
  Result<void> openAt(const std::string& saveFolder, const std::string& package);  // by absolute paths
  void close();
  bool isOpen() const;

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

  std::string saveFolder() const;                      // absolute paths, without a slash at the end
  std::string packageSource() const;                   // the package's folder or archive
  std::string packageFolder() const;                   // the folder that holds the package
  std::string whereIs(const std::string& path) const;  // the mounted folder or archive a file lies in; empty when none

  enum class Order { first, last };  // which one wins when names clash
  // A folder or ZIP archive of the machine. Mounting it twice is a success and adds nothing.
  Result<void> mount(const std::string& folderOrArchive, const std::string& at, Order order);
  // One that is open already, such as an archive in memory; its name then stands for the path.
  Result<void> mount(const std::string& name, std::shared_ptr<FileSource> source, const std::string& at, Order order);
  Result<void> unmount(const std::string& folderOrArchive);
  bool mounted(const std::string& folderOrArchive) const;
  // Shows a folder of the tree at another place as well, as "oxa/data" at "data"; it wins over what lies there.
  Result<void> mountWithin(const std::string& folder, const std::string& at);
  Result<void> unmountWithin(const std::string& folder, const std::string& at);
  // A rule that names, for some paths, another one to be read in their place when it is there. Any thread may ask it.
  using Preference = std::function<std::optional<std::string>(const std::string& path)>;
  void prefer(Preference preference);

 private:
  struct Tree;
  Files();
  ~Files() override;
  // A change makes a new tree, so that no reader holds up another while it waits for the disk.
  std::shared_ptr<const Tree> tree() const;
  template <class Change>
  Result<void> change(Change change);
  Result<DiskFiles> writable() const;
  mutable std::mutex mutex_;
  std::shared_ptr<const Tree> tree_;
};

}  // namespace kirvane
