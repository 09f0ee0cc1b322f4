#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// Puts a name wherever a line has {RAM:wNameBuffer}, which may be nowhere.
inline std::string withNameBuffer(std::string line, std::string_view name) {
  constexpr std::string_view TOKEN = "{RAM:wNameBuffer}";
  for (size_t at = line.find(TOKEN); at != line.npos; at = line.find(TOKEN, at + name.size()))
    line.replace(at, TOKEN.size(), name);
  return line;
}

}  // namespace kirvane
