#pragma once
#include "story/PlaceScripts.h"

namespace kirvane {

// In the third edition three people each part with one of the other editions' starters. The flag is set, and the rows
// of `taken` run, before the thanks: a run that ends there has given the gift once.
struct StarterGift {
  std::string species, flag;
  std::string offer, declined, thanks;
  Table taken;
};
Table offerStarter(const StarterGift& gift);

}  // namespace kirvane
