#pragma once
#include "core/Strings.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What the professor says of the player's catalogue, in his lab and on the PC. Texts are translated where they are
// shown.
struct CatalogueRating {
  int max;  // species owned
  const char *sfx, *text;

  static constexpr const char* COMPLETION = Strings::source("Your VOSKDEX now\nstands like this:");
  static constexpr const char* COUNTS = Strings::source("%d KIRVANE seen\n%d KIRVANE owned\n\nPROF.TOBRIN's\nrating:");
  static std::pair<int, int> dexCounts(const Save& save);  // seen, owned
  static const CatalogueRating& findTobrinRating(int owned);
};

}  // namespace kirvane::gen2
