/*
 * Swaps items between the bag and a monster, in an order that leaves both as they were when the
 * bag refuses.
 */
#include "inventory/gen2/Holding.h"

#include "inventory/Bag.h"

namespace kirvane::gen2 {

bool Holding::give(const Save& save, const Table& data, Monster monster, const std::string& item) {
  Bag bag(save, data);
  const auto held = monster.item();
  if (bag.count(item) < 1) return false;
  if (held == item) return true;

  // The last of its kind leaves its place to the other.
  const bool makesRoom = held && bag.count(item) == 1 && !bag.has(*held) && bag.pocketOf(item) == bag.pocketOf(*held) &&
                         bag.slots(bag.pocketOf(item)) <= bag.capacity(bag.pocketOf(item));
  if (makesRoom) bag.remove(item);
  if (held && !bag.add(*held)) return false;
  if (!makesRoom) bag.remove(item);
  monster.item(item);
  return true;
}

bool Holding::take(const Save& save, const Table& data, Monster monster) {
  if (!monster.item() || !Bag(save, data).add(*monster.item())) return false;
  monster.item(std::nullopt);
  return true;
}

}  // namespace kirvane::gen2
