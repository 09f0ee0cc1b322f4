/*
 * Narrows the known editions to those this run offers, in the order of GameVersion::all(), and
 * answers an id that isn't offered with the first of them.
 */
#include "launcher/ProductGames.h"

#include <algorithm>

#include "base/text/WordList.h"
#include "host/Environment.h"

namespace kirvane {

ProductGames::ProductGames() : oxaOnly_(environmentSwitch("QUENVIK_VARDEL_OXA_ONLY")) {
  const std::string allowed = oxaOnly_ ? "oxa" : environment("QUENVIK_VARDEL_ALLOWED_GAMES").value_or("");
  for (const EditionRecord& edition : GameVersion::all()) {
    const bool mayBeNamed = edition.id == "oxa" || edition.id == "orvo";
    // Just oxa and orvo can be picked by name: "orvo" gives one edition, and a list with neither
    // leaves order_ empty until oxa is put in below.
    if (allowed.empty() || (mayBeNamed && listsWord(allowed, edition.id))) order_.push_back(&edition);
  }
  if (order_.empty()) order_.push_back(GameVersion::info("oxa"));
}

bool ProductGames::offers(const EditionRecord* edition) const {
  return std::ranges::count(order_, edition) > 0;
}

const EditionRecord& ProductGames::productVersion(std::string_view id) const {
  const EditionRecord* edition = GameVersion::info(id);
  return offers(edition) ? *edition : *order_[0];
}

}  // namespace kirvane
