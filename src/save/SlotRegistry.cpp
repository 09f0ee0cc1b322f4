/*
 * Keeps the list of slots, the active one and the notes about each in step with one another. Ids
 * are filtered when they are read, so an entry that could not be a file name stays stored but is
 * not reported.
 */
#include "save/SlotRegistry.h"

#include <algorithm>

#include "save/SaveScope.h"

namespace kirvane {

namespace {

constexpr Name LIST{"list"}, ACTIVE{"active"};

}  // namespace

std::vector<std::string> SlotRegistry::ids() const {
  std::vector<std::string> ids;
  for (const Value& id : ListOf<Value>(get(LIST)))
    if (SaveScope::isSlotId(id.text())) ids.push_back(id.text());
  return ids;
}

bool SlotRegistry::has(const std::string& slot) const {
  return std::ranges::count(ids(), slot) > 0;
}

std::optional<std::string> SlotRegistry::inUse() const {
  const auto listed = ids();
  if (listed.empty()) return std::nullopt;
  const std::string active = get(ACTIVE).text();
  return SaveScope::isSlotId(active) ? active : listed[0];
}

void SlotRegistry::add(const std::string& slot) {
  if (!has(slot)) ensure(LIST).append(slot);
}

void SlotRegistry::select(const std::string& slot) {
  // Added first, so that the active slot is also in the list.
  add(slot);
  set(ACTIVE, slot);
}

void SlotRegistry::drop(const std::string& slot) {
  Table list = table(LIST);
  // Goes backwards, because a removal moves the later entries down. Dropping a from a, b, a
  // removes position 3 and then 1.
  for (int position = list.length(); position >= 1; position--)
    if (list.get(position).text() == slot) list.remove(position);
  for (const Name& kind : {LABEL, CART_HASH, SEAL_BROKEN}) note(kind, slot, {});
  // Read after the removal, so the first of the remaining slots becomes active.
  if (get(ACTIVE).text() == slot) set(ACTIVE, list.get(1));
}

void SlotRegistry::note(const Name& kind, const std::string& slot, const Value& value) {
  ensure(kind).set(slot, value);
  // The last note of a kind takes its table with it, so no empty ones stay in the options.
  if (table(kind).empty()) set(kind, {});
}

}  // namespace kirvane
