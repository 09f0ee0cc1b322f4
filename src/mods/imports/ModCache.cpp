/*
 * Keeps a mod's derived files in one folder of the file store. Each call that takes a path turns
 * it into a full one through SafePath::join before it touches a file, and `exists` is built on
 * `info`.
 */
#include "mods/imports/ModCache.h"

#include "mods/manifest/SafePath.h"
#include "mods/services/Lend.h"

namespace kirvane {

Table fileRecord(const std::optional<FileInfo>& info) {
  constexpr const char* TYPE_NAMES[] = {"file", "directory", "other"};
  if (!info) return {};
  // The type's number is the index, so the names must keep the order of FileInfo::Type. A time of
  // zero counts as unknown and is left nil.
  return Table::make({{"type"_n, TYPE_NAMES[static_cast<int>(info->type)]},
                      {"size"_n, info->size},
                      {"modtime"_n, info->modified ? Value(info->modified) : Value()}});
}

Values ModCache::write(const Value& relative, const Value& bytes) {
  if (bytes.kind() != Kind::text) return nothingBecause("mod.cache:write expects a byte string");
  const std::string body = bytes.text();
  if (body.size() > MAX_CACHE_WRITE_BYTES)
    return nothingBecause("mod.cache:write payload exceeds 64 MiB; split generated data into smaller files");
  const std::string path = SafePath::join(root_, relative, "mod.cache:write");
  if (!files_.createFolder(parentOf(path))) return nothingBecause("could not create cache directory");
  return trueOrFalse(files_.write(path, body));
}

Values ModCache::read(const Value& relative) {
  const auto bytes = files_.read(SafePath::join(root_, relative, "mod.cache:read"));
  return bytes ? Values{*bytes} : nothingBecause(bytes.message());
}

Value ModCache::info(const Value& relative) {
  return fileRecord(files_.info(SafePath::join(root_, relative, "mod.cache:info")));
}

// Only a file counts: a folder gives false, as does a missing path.
bool ModCache::exists(const Value& relative) {
  return Table(info(relative)).get("type"_n).is("file");
}

Values ModCache::remove(const Value& relative) {
  const std::string path = SafePath::join(root_, relative, "mod.cache:delete");
  // Folders are refused here; a missing path still goes on to the store's `remove`.
  if (const auto there = files_.info(path); there && there->type == FileInfo::Type::folder)
    return falseBecause(path + " is a folder");
  return trueOrFalse(files_.remove(path));
}

}  // namespace kirvane
