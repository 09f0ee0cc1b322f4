#pragma once
#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// A mod's `cache`: what it derives once for an installation, whatever the edition and playthrough. A path that would
// leave its folder raises.
class ModCache {
 public:
  static constexpr size_t MAX_CACHE_WRITE_BYTES = 64 * 1024 * 1024;
  ModCache(const std::string& modId, FileStore& files) : root_("mod_cache/" + modId), files_(files) {}

  Values write(const Value& relative, const Value& bytes);
  Values read(const Value& relative);
  Value info(const Value& relative);
  bool exists(const Value& relative);
  Values remove(const Value& relative);

 private:
  std::string root_;
  FileStore& files_;
};

// {type, size, modtime}, as mods are told of a file; absent for none.
Table fileRecord(const std::optional<FileInfo>& info);

}  // namespace kirvane
