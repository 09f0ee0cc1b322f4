#pragma once
#include "base/Value.h"

namespace kirvane {

// The one grammar of the relative paths that mods supply. It holds before any join, whatever keeps the files.
class SafePath {
 public:
  // Without empty and "." parts. Nothing for what is no text, is absolute, names a drive, holds a backslash or a zero
  // byte, climbs, or names no file.
  static std::optional<std::string> safe(const Value& relative);
  // The same, but an unsafe path raises Error. `what` names the path's role in the message.
  static std::string require(const Value& relative, std::string_view what);
  static std::string join(const std::string& root, const Value& relative, std::string_view what = "path");
};

}  // namespace kirvane
