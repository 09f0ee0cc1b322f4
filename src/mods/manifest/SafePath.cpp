/*
 * Reduces a relative path to its plain parts or refuses it; `require` and `join` build on `safe`
 * and raise an error instead.
 */
#include "mods/manifest/SafePath.h"

#include "base/text/Ascii.h"
#include "base/text/Format.h"

namespace kirvane {

std::optional<std::string> SafePath::safe(const Value& relative) {
  const std::string path = relative.text();
  // Judged on the whole text, as the loop below would drop the empty part before a leading slash
  // and lose the sign of an absolute path.
  if (path.starts_with('/') || path.find('\\') != path.npos || path.find('\0') != path.npos) return std::nullopt;
  std::string normal;
  for (size_t start = 0; start < path.size();) {
    const size_t end = std::min(path.find('/', start), path.size());
    const std::string_view part = std::string_view(path).substr(start, end - start);
    start = end + 1;
    // Refused even where it would stay inside, as in "a/../b". By contrast "a//./b/" merely
    // shrinks to "a/b".
    if (part == "..") return std::nullopt;
    if (part.empty() || part == ".") continue;
    if (!normal.empty()) normal += '/';
    normal += part;
  }
  // Judged last, as "./C:x" names a drive only once the point is gone.
  const bool drive = normal.size() > 1 && isLetter(normal[0]) && normal[1] == ':';
  if (normal.empty() || drive) return std::nullopt;
  return normal;
}

std::string SafePath::require(const Value& relative, std::string_view what) {
  std::optional<std::string> normal = safe(relative);
  if (!normal) throw Error(formatText("%s must stay inside its root, got %q", what, relative.shown()));
  return *std::move(normal);
}

std::string SafePath::join(const std::string& root, const Value& relative, std::string_view what) {
  return root + "/" + require(relative, what);
}

}  // namespace kirvane
