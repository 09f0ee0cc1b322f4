/*
 * Stores items in the PC as one count per id, while room is measured in stacks of 99. Moves in
 * either direction first check that the source has enough, then let the receiving side accept or
 * refuse, and only then take from the source, so a refusal changes neither.
 */
#include "inventory/gen2/PcItems.h"

#include <algorithm>

#include "core/gen2/Data.h"
#include "inventory/Bag.h"

namespace kirvane::gen2 {

namespace {

int64_t stacksFor(int64_t count) {
  // Rounds up: 99 gives 1 and 100 gives 2. Nothing, or a count below 0, takes no place.
  return (std::max<int64_t>(count, 0) + Bag::STACK - 1) / Bag::STACK;
}

}  // namespace

std::vector<std::string> PcItems::order() const {
  std::vector<std::string> items;
  for (const auto& [item, stored] : save_.pcItems().entries())
    if (item.kind() == Kind::text && stored.integer() > 0) items.push_back(item.text());
  std::ranges::sort(items, {}, [records = Data(data_).items()](const std::string& item) {
    // Items without an index come last; the id settles ties.
    return std::pair(records.table(Value(item)).get("index"_n).integer(std::numeric_limits<int>::max()), item);
  });
  return items;
}

bool PcItems::add(const std::string& item, int quantity) {
  Table stored = save_.block("pcItems"_n);
  const int64_t held = count(item);
  // Only the growth is counted here, as the loop below adds what is already stored, this item
  // included: going from 90 to 110 adds one stack, from 10 to 20 none.
  int64_t stacks = stacksFor(held + quantity) - stacksFor(held);
  for (const auto& [id, each] : stored.entries()) stacks += stacksFor(each.integer());
  if (stacks > Data(data_).field().get("pcItemCap"_n).integer(PC_ITEM_CAPACITY)) return false;
  stored.set(item, held + quantity);
  return true;
}

void PcItems::remove(const std::string& item, int quantity) {
  // Taking as much as there is, or more, leaves an empty value instead of 0.
  save_.block("pcItems"_n).set(item, count(item) > quantity ? Value(count(item) - quantity) : Value());
}

bool PcItems::deposit(const std::string& item, int quantity) {
  Bag bag(save_, data_);
  if (bag.count(item) < quantity || !add(item, quantity)) return false;
  bag.remove(item, quantity);
  return true;
}

bool PcItems::withdraw(const std::string& item, int quantity) {
  if (count(item) < quantity || !Bag(save_, data_).add(item, quantity)) return false;
  remove(item, quantity);
  return true;
}

}  // namespace kirvane::gen2
