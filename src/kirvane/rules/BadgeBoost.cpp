/*
 * Picks the list of badge boosts in force and works out which of its badges a save's inventory
 * holds.
 */
#include "kirvane/rules/BadgeBoost.h"

namespace kirvane {

// Only an absent list brings in the built-in rows; one that is present but empty leaves no boosts
// at all.
ListOf<BadgeBoost> BadgeBoost::rows(const Table& ofDataset) {
  static const auto row = [](const char* badge, const char* stat) {
    return Table::make({{"badge"_n, badge}, {"stat"_n, stat}, {"num"_n, 9}, {"den"_n, 8}});
  };
  static thread_local const Table BADGE_BOOSTS =
      Table::list({row("BOULDERBADGE", "attack"), row("THUNDERBADGE", "defense"), row("SOULBADGE", "speed"),
                   row("VOLCANOBADGE", "special")});
  return ListOf<BadgeBoost>(ofDataset.absent() ? BADGE_BOOSTS : ofDataset);
}

Table BadgeBoost::heldIn(const Table& save, const Table& ofDataset) {
  Table held = Table::make();
  for (const BadgeBoost& row : rows(ofDataset))
    if (const Value badge(row.badge()); save.table("inventory"_n).get(badge).truthy()) held.set(badge, true);
  return held;
}

}  // namespace kirvane
