#include "save/CacheFs.h"

namespace kirvane {

Result<std::string> CacheFs::place(const std::string& path) const {
  if (path.empty() || !staysInside(path)) return Failure{"not a path inside the cache: " + path};
  return folder_ + path;
}

Result<void> CacheFs::createParent(const std::string& whole) const {
  const std::string parent = parentOf(whole);
  if (parent.empty() || files_->createFolder(parent)) return {};
  const auto there = files_->info(parent);
  const bool file = there && there->type == FileInfo::Type::file;
  return Failure{"could not create " + parent + ": " + (file ? "a file already exists there" : "unknown reason")};
}

Result<void> CacheFs::write(const std::string& path, std::string_view bytes) const {
  const auto whole = place(path);
  if (!whole) return whole.failure();
  if (auto made = createParent(*whole); !made) return made;
  return files_->write(*whole, bytes);
}

Result<void> CacheFs::writeUnflushed(const std::string& path, std::string_view bytes) const {
  const auto file = openWrite(path);
  if (!file) return file.failure();
  if (auto written = (*file)->write(bytes); !written) return written;
  return (*file)->close();
}

Result<std::unique_ptr<FileWriter>> CacheFs::openWrite(const std::string& path) const {
  const auto whole = place(path);
  if (!whole) return whole.failure();
  if (auto made = createParent(*whole); !made) return made.failure();
  return files_->openWrite(*whole);
}

Result<std::string> CacheFs::read(const std::string& path) const {
  const auto whole = place(path);
  return whole ? files_->read(*whole) : whole;
}

DataSource CacheFs::readLimited(const std::string& path, size_t maxBytes) const {
  const auto whole = place(path);
  if (!whole) return {DataSource::Status::readError, "", whole.message()};
  return DataText::readFile(*files_, *whole, maxBytes);
}

Result<void> CacheFs::remove(const std::string& path) const {
  const auto whole = place(path);
  if (!whole) return whole.failure();
  // Tried without asking first: a link that leads nowhere looks as if it were not there.
  auto removed = files_->remove(*whole);
  return removed || files_->info(*whole) ? removed : Result<void>();
}

Result<void> CacheFs::removeTree(const std::string& path) const {
  // Tried first, so that a link goes by itself and what it leads to stays.
  if (auto removed = remove(path); removed || !place(path)) return removed;
  for (const std::string& name : files_->list(folder_ + path))
    if (auto removed = removeTree(path + "/" + name); !removed) return removed;
  return remove(path);
}

bool CacheFs::exists(const std::string& path) const {
  const auto whole = place(path);
  const auto there = whole ? files_->info(*whole) : std::nullopt;
  return there && there->type == FileInfo::Type::file;
}

}  // namespace kirvane
