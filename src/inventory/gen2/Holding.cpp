#include "inventory/gen2/Holding.h"

#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"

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

Result<std::string> Holding::keep(const Save& save, const Table& data, const Monster& monster) {
  if (!monster.item()) return std::string();
  if (Mail::monHoldsMail(monster)) return Failure{Strings::get("Please remove the\nMAIL first.")};
  const std::string item = Data(data).itemName(*monster.item());
  if (!take(save, data, monster)) return Failure{Strings::get("The PACK has no\nroom for its\v%s.", item)};
  return Strings::get("Took %s\nfrom %s.", item, Mon::displayName(monster));
}

}  // namespace kirvane::gen2
