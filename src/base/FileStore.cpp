/*
 * Keeps files and folders as entries of one sorted map, keyed by the whole path. The root is the
 * empty path and has no entry; other folders need one before anything can be put in them.
 * Appending, writing piece by piece and plain writing all end in the same write, which does the
 * checks. Failures come back as results.
 */
#include "base/FileStore.h"

namespace kirvane {

namespace {

// Shows what was written only when it is closed, as a file on a disk may.
class MemoryWriter : public FileWriter {
 public:
  // Holds a reference, so the store must outlive its writer.
  MemoryWriter(FileStore& files, std::string path) : files_(files), path_(std::move(path)) {}
  Result<void> write(std::string_view bytes) override {
    bytes_ += bytes;
    return {};
  }
  // Replaces the whole file, with whatever was written to it since the opening.
  Result<void> close() override { return files_.write(path_, bytes_); }

 private:
  FileStore& files_;
  std::string path_, bytes_;
};

}  // namespace

bool staysInside(std::string_view path) {
  if (path.starts_with('/') || path.find('\\') != path.npos || path.find('\0') != path.npos) return false;
  if (path.size() > 1 && path[1] == ':') return false;  // a drive
  // Whole parts are compared, so "a..b" passes and "a/.." does not. For the last part find gives
  // npos, which min turns into the size; from then passes the size and the loop ends.
  for (size_t from = 0; from <= path.size();) {
    const size_t end = std::min(path.find('/', from), path.size());
    if (path.substr(from, end - from) == "..") return false;
    from = end + 1;
  }
  return true;
}

std::string parentOf(const std::string& path) {
  const size_t slash = path.rfind('/');
  return slash == path.npos ? "" : path.substr(0, slash);
}

std::optional<FileInfo> MemoryStore::info(const std::string& path) {
  if (path.empty()) return FileInfo{FileInfo::Type::folder};
  auto found = entries_.find(path);
  if (found == entries_.end()) return std::nullopt;
  const Entry& entry = found->second;
  return FileInfo{entry.folder ? FileInfo::Type::folder : FileInfo::Type::file,
                  static_cast<int64_t>(entry.bytes.size())};
}

Result<std::string> MemoryStore::read(const std::string& path) {
  auto found = entries_.find(path);
  if (found == entries_.end() || found->second.folder) return Failure{"no file: " + path};
  return found->second.bytes;
}

Result<std::string> MemoryStore::read(const std::string& path, size_t most, size_t from) {
  const auto bytes = read(path);
  if (!bytes) return bytes;
  // substr throws when it begins beyond the end. Offset 10 in 4 bytes becomes 4 and gives an empty
  // text.
  return bytes->substr(std::min(from, bytes->size()), most);
}

Result<void> MemoryStore::write(const std::string& path, std::string_view bytes) {
  if (!staysInside(path)) return Failure{"not a path inside the store: " + path};
  const auto parent = info(parentOf(path)), there = info(path);
  if (!parent || parent->type != FileInfo::Type::folder) return Failure{"no folder for " + path};
  if (there && there->type == FileInfo::Type::folder) return Failure{path + " is a folder"};
  entries_[path] = {false, std::string(bytes)};
  return {};
}

Result<void> MemoryStore::append(const std::string& path, std::string_view bytes) {
  // A missing file reads as empty and is thus created. A folder can't be read either, but write
  // refuses it.
  return write(path, read(path).valueOr("") + std::string(bytes));
}

Result<std::unique_ptr<FileWriter>> MemoryStore::openWrite(const std::string& path) {
  // Creating the empty file now reports a bad path or a missing folder before any bytes are
  // gathered. The old content is gone from here on.
  if (auto created = write(path, ""); !created) return created.failure();
  return std::unique_ptr<FileWriter>(std::make_unique<MemoryWriter>(*this, path));
}

Result<void> MemoryStore::remove(const std::string& path) {
  if (!entries_.contains(path)) return Failure{"no file: " + path};
  if (!list(path).empty()) return Failure{path + " is not empty"};
  entries_.erase(path);
  return {};
}

Result<void> MemoryStore::createFolder(const std::string& path) {
  if (!staysInside(path)) return Failure{"not a path inside the store: " + path};
  if (auto there = info(path)) {
    if (there->type == FileInfo::Type::folder) return {};
    return Failure{path + " is a file"};
  }
  // Climbs until something exists, at the latest the root. If that is a file, it fails before any
  // folder is made.
  if (auto made = createFolder(parentOf(path)); !made) return made;
  entries_[path] = {true, ""};
  return {};
}

std::vector<std::string> MemoryStore::list(const std::string& path) {
  std::vector<std::string> names;
  // Goes through the whole map; its order keeps the names sorted. For "saves", "saves/a.sav" gives
  // "a.sav".
  for (const auto& [entry, content] : entries_)
    if (parentOf(entry) == path) names.push_back(entry.substr(path.empty() ? 0 : path.size() + 1));
  return names;
}

}  // namespace kirvane
