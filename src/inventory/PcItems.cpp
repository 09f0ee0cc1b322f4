/*
 * Moves items between the bag and the PC's table of counts. Limits are tested first: deposit()
 * looks for a place in the PC, and withdraw() lets Bag::add() decide before the PC's count goes
 * down.
 */
#include "inventory/PcItems.h"

#include <algorithm>

#include "core/FieldDefaults.h"
#include "inventory/Bag.h"

namespace kirvane {

std::vector<std::string> PcItems::order() const {
  std::vector<std::string> ids;
  for (const auto& [id, quantity] : stored().entries()) ids.push_back(id.text());
  std::ranges::sort(ids);
  return ids;
}

void PcItems::add(const std::string& id, double quantity) {
  const double now = stored().get(id).number() + quantity;
  // A count that falls to 0 becomes an empty value, because deposit() takes an absent entry for a
  // kind that needs a new place.
  save_.ensure("pcItems"_n).set(id, now > 0 ? Value(now) : Value());
}

bool PcItems::deposit(const std::string& id, int quantity) {
  const int capacity = FieldDefaults::field(data_, "pcItemCap"_n).integer(CAPACITY);
  // A kind already stored can still grow when all places are taken.
  if (stored().get(id).absent() && std::ssize(stored().entries()) >= capacity) return false;
  Bag(save_, data_).remove(id, quantity);
  add(id, quantity);
  return true;
}

bool PcItems::withdraw(const std::string& id, int quantity) {
  if (!Bag(save_, data_).add(id, quantity)) return false;
  remove(id, quantity);
  return true;
}

}  // namespace kirvane
