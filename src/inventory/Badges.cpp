/*
 * Finds which badges can be won and which of them a save has: count() walks list() and asks held()
 * about each, which looks in the inventory under the key from itemFor().
 */
#include "inventory/Badges.h"

#include "core/Data.h"

namespace kirvane {

ListOf<Table> Badges::list(const Table& data) {
  if (ListOf<Table> given(Data(data).constants().get("badges"_n)); given.length() > 0) return given;
  ListOf<Table> badges(Table::make());
  for (const char* id : {"BOULDERBADGE", "TIDEBADGE", "THUNDERBADGE", "FERNBADGE", "SOULBADGE", "MINDBADGE",
                         "VOLCANOBADGE", "CLAYBADGE"})
    badges.append(Table::make({{"id"_n, id}}));
  return badges;
}

std::string Badges::itemFor(const Table& badge) {
  // A badge without an `item` is kept under its `id`, as the built-in ones are.
  return badge.get("item"_n).text(badge.get("id"_n).text());
}

bool Badges::held(const Table& save, const Table& badge) {
  return save.table("inventory"_n).get(itemFor(badge)).truthy();
}

int Badges::count(const Table& data, const Table& save) {
  int won = 0;
  for (const Table& badge : list(data)) won += held(save, badge);
  return won;
}

}  // namespace kirvane
