/*
 * Gives mods the reading methods of a file held in memory, and lets host code take such a handle
 * or a path alike and get plain bytes from either.
 */
#include "mods/vannor/FileData.h"

#include "core/Assets.h"

namespace kirvane {

template <>
const ObjectClass& HostHandle<FileData>::type() {
  static thread_local const ObjectClass methods{
      {"getString"_n, shown(+[](const FileData& file) { return file.bytes; })},
      {"getSize"_n, shown(+[](const FileData& file) { return file.bytes.size(); })},
      {"getName"_n, shown(+[](const FileData& file) { return file.name; })}};
  return methods;
}

std::string bytesNamedBy(const Value& source) {
  // Text is a path; anything else has to be a handle.
  if (source.kind() != Kind::text) return HostHandle<FileData>::needed(source, "a path").bytes;
  return orRefuse(Assets::files().read(Assets::resolve(source.text())));
}

}  // namespace kirvane
