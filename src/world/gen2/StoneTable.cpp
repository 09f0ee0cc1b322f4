/*
 * Keeps up to four entries and, when polled, starts the script of a boulder that has come to rest
 * on its warp. The rows of boulders found lying are remembered, so one that stays there doesn't
 * start its script at each poll; it has to leave the warp first.
 */
#include "world/gen2/StoneTable.h"

#include "base/Tables.h"
#include "world/gen2/People.h"
#include "world/gen2/Scripts.h"

namespace kirvane::gen2 {

void StoneTable::write(const Table& entry) {
  constexpr size_t SLOTS = 4;
  // An absent entry or a fifth one is ignored without notice.
  if (!entry.absent() && entries_.size() < SLOTS) entries_.push_back(entry);
}

// Takes out the first entry of this type only; a second one stays.
bool StoneTable::remove(int type) {
  const auto found = std::ranges::find_if(entries_, [&](const Table& entry) { return entry.get("type"_n).is(type); });
  if (found == entries_.end()) return false;
  entries_.erase(found);
  return true;
}

void StoneTable::clear() {
  entries_.clear();
  told_.clear();
}

bool StoneTable::poll() {
  for (const Table& entry : entries_)
    for (const MapEvent& row : ListOf<MapEvent>(entry.get("rows"_n))) {
      const int object = row.get("object"_n).integer();
      const Npc boulder = world_.people().objectEntity(object);
      const bool lies = isListed(world_.npcs(), boulder) && !boulder.moving() &&
                        row.get("warp"_n).is(world_.map().warpAt(boulder.cell()));
      // The row is taken out here and put back below if its boulder still lies there, so it stands
      // in the list at most once, and a boulder that has left is forgotten.
      const bool told = std::erase_if(told_, [&](const Table& other) { return other.is(row); }) > 0;
      if (lies) told_.push_back(row);
      if (!lies || told) continue;
      // Set before the start, so that the script finds its boulder as the one last talked to. Rows
      // after this one wait for the next poll.
      world_.scripts().state().lastTalked(object);
      return world_.scripts().start(row.script());
    }
  return false;
}

}  // namespace kirvane::gen2
