#include "import/KnownNames.h"

#include <sstream>

#include "core/NamesAt.h"

namespace kirvane {

std::string KnownNames::fileOf(const EditionRecord& edition) {
  return "tools/names/" + edition.id + ".txt";
}

std::vector<std::string> KnownNames::missingIn(const Table& manifest, const std::string& list) {
  std::vector<std::string> missing;
  std::set<std::string> there;
  std::string kind;
  bool told = false;
  std::istringstream lines(list);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string first;
    if (!(words >> first) || first == "#") continue;
    if (first[0] == '[') {  // [constants.itemOrder items]
      there = namesAt(manifest, std::string_view(first).substr(1));
      std::getline(words >> std::ws, kind, ']');
      told = false;
    } else if (!there.contains(first)) {
      if (!std::exchange(told, true)) missing.push_back(kind + " ");
      missing.back() += (missing.back().ends_with(' ') ? "" : ", ") + first;
    }
  }
  return missing;
}

}  // namespace kirvane
