#include "host/FileSource.h"

#include <physfs.h>

#include <algorithm>
#include <filesystem>
#include <mutex>

#include "host/DiskFiles.h"

namespace kirvane {

namespace {

// What one entry may unpack to: a small archive must not be able to fill the memory.
constexpr size_t LARGEST_ENTRY = 512 * 1024 * 1024;

// What other people made lies here, each work in a folder of its own. One that was cloned or unpacked by hand may have
// brought links: none leads out of it, though the folder itself may be one.
constexpr std::string_view GUESTS[] = {"mods/", "skins/"};

class Folder : public FileSource {
 public:
  explicit Folder(const std::string& folder) : files_(folder) {}
  std::optional<FileInfo> info(const std::string& path) override {
    const auto found = files_.info(path);
    return found && !leadsOut(path) ? found : std::nullopt;
  }
  Result<std::string> read(const std::string& path, size_t most, size_t from) override {
    return leadsOut(path) ? Failure{"no file: " + path} : files_.read(path, most, from);
  }
  std::vector<std::string> list(const std::string& path) override {
    return leadsOut(path) ? std::vector<std::string>() : files_.list(path);
  }

 private:
  bool leadsOut(const std::string& spelled) const {
    const std::string path = std::filesystem::path(spelled).lexically_normal();
    const auto* root = std::ranges::find_if(GUESTS, [&](std::string_view each) { return path.starts_with(each); });
    const size_t end = root == std::end(GUESTS) ? path.npos : path.find('/', root->size());
    return end != path.npos && !(real(path) + "/").starts_with(real(path.substr(0, end)) + "/");
  }
  std::string real(const std::string& path) const {
    std::error_code missing;
    return std::filesystem::canonical(files_.folder() + "/" + path, missing).string();
  }

  DiskFiles files_;
};

Failure archiveFailure(const std::string& path) {
  return {path + ": " + PHYSFS_getErrorByCode(PHYSFS_getLastErrorCode())};
}

// A reader of bytes in memory for the library, whose own one is never freed.
struct BytesIo : PHYSFS_Io {
  explicit BytesIo(std::shared_ptr<const std::string> all) : PHYSFS_Io{}, bytes(std::move(all)) {
    read = [](PHYSFS_Io* io, void* into, PHYSFS_uint64 most) -> PHYSFS_sint64 {
      const size_t count = of(io).bytes->copy(static_cast<char*>(into), most, of(io).at);
      of(io).at += count;
      return count;
    };
    seek = [](PHYSFS_Io* io, PHYSFS_uint64 to) -> int { return to <= of(io).bytes->size() && (of(io).at = to, true); };
    tell = [](PHYSFS_Io* io) -> PHYSFS_sint64 { return of(io).at; };
    length = [](PHYSFS_Io* io) -> PHYSFS_sint64 { return of(io).bytes->size(); };
    duplicate = [](PHYSFS_Io* io) -> PHYSFS_Io* { return new BytesIo(of(io).bytes); };
    destroy = [](PHYSFS_Io* io) { delete &of(io); };
  }
  static BytesIo& of(PHYSFS_Io* io) { return *static_cast<BytesIo*>(io); }
  std::shared_ptr<const std::string> bytes;
  size_t at = 0;
};

// The library has one tree for the whole process and mounts a path only once, so an archive has a corner of that tree
// to itself, shared by all who have it open.
class Archive : public FileSource {
 public:
  // With its bytes it needs no path.
  static Result<std::shared_ptr<FileSource>> open(std::string path, std::unique_ptr<BytesIo> bytes = nullptr) {
    static const bool ready = PHYSFS_init("/") && (PHYSFS_permitSymbolicLinks(1), true);
    if (!ready) return archiveFailure(path);
    Corners& all = corners();
    std::lock_guard lock(all.mutex);
    if (bytes) path = "in memory " + std::to_string(all.made) + ".zip";
    if (!all.open.contains(path)) {
      const std::string name = "archive" + std::to_string(all.made++) + "/";
      if (!(bytes ? PHYSFS_mountIo(bytes.get(), path.c_str(), name.c_str(), 1)
                  : PHYSFS_mount(path.c_str(), name.c_str(), 1)))
        return archiveFailure(path);
      static_cast<void>(bytes.release());  // the library has it now
      all.open[path].name = name;
    }
    all.open[path].users++;
    return std::shared_ptr<FileSource>(new Archive(path, all.open[path].name));
  }
  ~Archive() override {
    last_.reset();
    std::lock_guard lock(corners().mutex);
    if (--corners().open[path_].users > 0) return;
    PHYSFS_unmount(path_.c_str());
    corners().open.erase(path_);
  }

  std::optional<FileInfo> info(const std::string& path) override {
    PHYSFS_Stat status;
    if (!staysInside(path) || !PHYSFS_stat((corner_ + path).c_str(), &status)) return std::nullopt;
    const int64_t modified = std::max<int64_t>(status.modtime, 0);
    if (status.filetype == PHYSFS_FILETYPE_REGULAR) return FileInfo{FileInfo::Type::file, status.filesize, modified};
    const bool folder = status.filetype == PHYSFS_FILETYPE_DIRECTORY;
    return FileInfo{folder ? FileInfo::Type::folder : FileInfo::Type::other, 0, modified};
  }

  Result<std::string> read(const std::string& path, size_t most, size_t from) override {
    const auto there = info(path);
    if (!there || there->type != FileInfo::Type::file) return Failure{"no file: " + path};
    from = std::min<size_t>(from, there->size);
    const size_t size = std::min<size_t>(there->size - from, most);
    if (size > LARGEST_ENTRY) return Failure{path + " is too large"};
    OpenFile file = takeLast(path, from);
    if (!file) file.reset(PHYSFS_openRead((corner_ + path).c_str()));
    if (!file || (PHYSFS_tell(file.get()) != static_cast<int64_t>(from) && !PHYSFS_seek(file.get(), from)))
      return archiveFailure(path);
    std::string bytes(size, 0);
    if (PHYSFS_readBytes(file.get(), bytes.data(), size) != static_cast<int64_t>(size)) return archiveFailure(path);
    if (from + size < static_cast<size_t>(there->size)) keepLast(path, std::move(file));
    return bytes;
  }

  std::vector<std::string> list(const std::string& path) override {
    std::vector<std::string> names;
    char** found = staysInside(path) ? PHYSFS_enumerateFiles((corner_ + path).c_str()) : nullptr;
    // "a//b" makes a folder without a name, which leads back to "a": a walk that entered it would never end.
    for (char** name = found; name && *name; name++)
      if (**name) names.emplace_back(*name);
    PHYSFS_freeList(found);
    return names;
  }

 private:
  struct Corner {
    std::string name;
    int users = 0;
  };
  struct Corners {
    std::mutex mutex;
    std::map<std::string, Corner> open;
    unsigned made = 0;
  };
  static Corners& corners() {
    static Corners& all = *new Corners;  // outlives the static objects that hold archives
    return all;
  }
  Archive(std::string path, std::string corner) : path_(std::move(path)), corner_(std::move(corner)) {}

  // Getting to a place inside a packed file means unpacking all before it, so whoever reads one piece by piece goes on
  // where the last piece has ended.
  struct Closer {
    void operator()(PHYSFS_File* file) const { PHYSFS_close(file); }
  };
  using OpenFile = std::unique_ptr<PHYSFS_File, Closer>;
  OpenFile takeLast(const std::string& path, size_t from) {
    const std::lock_guard lock(lastMutex_);
    const bool goesOn = last_ && lastPath_ == path && PHYSFS_tell(last_.get()) == static_cast<int64_t>(from);
    return goesOn ? std::move(last_) : nullptr;
  }
  void keepLast(const std::string& path, OpenFile file) {
    const std::lock_guard lock(lastMutex_);
    lastPath_ = path;
    last_ = std::move(file);
  }

  std::string path_, corner_;
  std::mutex lastMutex_;
  std::string lastPath_;
  OpenFile last_;
};

}  // namespace

Result<std::shared_ptr<FileSource>> FileSource::open(const std::string& folderOrArchive) {
  if (!folderOrArchive.empty() && DiskFiles(folderOrArchive).info("")) return folder(folderOrArchive);
  return Archive::open(folderOrArchive);
}

Result<std::shared_ptr<FileSource>> FileSource::archiveIn(std::string bytes) {
  return Archive::open("", std::make_unique<BytesIo>(std::make_shared<std::string>(std::move(bytes))));
}

std::shared_ptr<FileSource> FileSource::folder(const std::string& folder) {
  return std::make_shared<Folder>(folder);
}

}  // namespace kirvane
