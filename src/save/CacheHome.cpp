// Where the cache of this process lies, and which of its folders is being played.
#include "core/GameVersion.h"
#include "host/Files.h"
#include "save/CacheFs.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

std::optional<std::string> CacheFs::root() {
  const auto folder = portableBaseDir();
  return folder && Files::game().mount(*folder, "", Files::Order::last) ? folder : std::nullopt;
}

FileStore& CacheFs::home() {
  return root() ? persistenceFs() : Files::game();
}

Result<std::string> CacheFs::readActive(const std::string& path) {
  const CacheFs edition(GameVersion::active().cachePrefix);
  return edition.exists(path) ? edition.read(path) : Files::game().read(path);
}

DataSource CacheFs::readActiveLimited(const std::string& path, size_t maxBytes) {
  DataSource own = CacheFs(GameVersion::active().cachePrefix).readLimited(path, maxBytes);
  if (own.status != DataSource::Status::unavailable) return own;
  return DataText::readFile(Files::game(), path, maxBytes);
}

Result<Table> CacheFs::loadActive(const std::string& path) {
  const DataSource source = readActiveLimited(path);
  if (source.status != DataSource::Status::ok) return Failure{source.message};
  return DataText::read(source.text, "@" + GameVersion::active().cachePrefix + path);
}

}  // namespace kirvane
