/*
 * Lists the tabs, editions before panels, and settles which one shows and which edition limits the
 * lists of mods.
 */
#include "launcher/Tabs.h"

#include <algorithm>

namespace kirvane::launcher {

std::vector<std::string> Tabs::all() const {
  std::vector<std::string> ids;
  for (const EditionRecord* edition : games_.order()) ids.push_back(edition->id);
  ids.insert(ids.end(), {"mods", "find", "skins", "bug"});
  if (games_.oxaOnly()) std::erase(ids, "skins");
  return ids;
}

void Tabs::show(const std::string& id) {
  // An edition that isn't offered gives way to the first; with oxaOnly, so does any id without a
  // tab.
  const bool refused = std::ranges::count(all(), id) == 0 && (games_.oxaOnly() || GameVersion::info(id));
  shown_ = refused ? games_.order()[0]->id : id;
  if (edition()) limitTo(shown_);
}

void Tabs::limitTo(const std::string& edition) {
  scope_ = GameVersion::info(edition) ? edition : "";
}

}  // namespace kirvane::launcher
