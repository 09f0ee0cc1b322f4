#pragma once
#include <array>

#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The sixteen badges, each region's in the order of their bits. A save holds true under a badge's id or its number.
struct Badges {
  static constexpr std::array NEVRA_BADGE_ORDER{"KITEBADGE", "HONEYBADGE", "LOOMBADGE", "LANTERNBADGE",
                                                "OARBADGE",  "ANVILBADGE", "RIMEBADGE", "CRESTBADGE"};
  static constexpr std::array AMBREL_BADGE_ORDER{"BOULDERBADGE", "TIDEBADGE", "THUNDERBADGE", "FERNBADGE",
                                                 "SOULBADGE",    "MINDBADGE", "VOLCANOBADGE", "CLAYBADGE"};

  // By its number from 1.
  static bool hasNevra(const Save& save, int number) { return has(save, false, NEVRA_BADGE_ORDER.at(number - 1)); }
  static bool hasAmbrel(const Save& save, int number) { return has(save, true, AMBREL_BADGE_ORDER.at(number - 1)); }

  static bool has(const Save& save, bool ambrel, std::string_view badge) {
    const Table held = ambrel ? save.player().ambrelBadges() : save.player().badges();
    if (held.get(Value(badge)).truthy()) return true;
    const auto& order = ambrel ? AMBREL_BADGE_ORDER : NEVRA_BADGE_ORDER;
    for (size_t at = 0; at < order.size(); at++)
      if (order[at] == badge) return held.get(static_cast<int>(at) + 1).isTrue();
    return false;
  }
};

}  // namespace kirvane::gen2
