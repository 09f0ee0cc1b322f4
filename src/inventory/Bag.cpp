/*
 * Keeps two parts of a save in step: the inventory, with the counts by id, and `bagOrder`, with
 * the sequence of rows. What is held is read from the inventory; order() mends the list from it
 * before move() rearranges the list or add() appends to it. add() tests stack and room before it
 * writes, and remove() takes a used-up kind out of both.
 */
#include "inventory/Bag.h"

#include <algorithm>
#include <set>

#include "base/Tables.h"
#include "core/Data.h"

namespace kirvane {

namespace {

constexpr int USUAL_CAPACITY = 20;
constexpr std::pair<std::string_view, int> CAPACITIES[] = {{"BALL", 12}, {"KEY_ITEM", 25}, {"TM_HM", 57}};

}  // namespace

Table Bag::item(const std::string& id) const {
  return Data(data_).items().table(id);
}

bool Bag::isKeyItem(const std::string& id) const {
  return item(id).get("keyItem"_n).truthy() || id.starts_with("HM_");
}

std::string Bag::pocketOf(const std::string& id) const {
  return item(id).get("pocket"_n).text(MAIN_POCKET);
}

int Bag::capacity(std::string_view pocket) const {
  for (const auto& [name, kinds] : CAPACITIES)
    if (name == pocket) return kinds;
  // A size below 1 falls back to 20, and the upper bound keeps the conversion to int in range.
  const double size = pocket == MAIN_POCKET ? Data(data_).constants().get("bagSize"_n).number() : 0;
  return size >= 1 ? static_cast<int>(std::min(size, 1e9)) : USUAL_CAPACITY;
}

std::vector<std::string> Bag::heldIds() const {
  std::vector<std::string> ids;
  for (const auto& [id, quantity] : inventory().entries())
    if (id.kind() == Kind::text && quantity.truthy() && !isBadge(id.text())) ids.push_back(id.text());
  return ids;
}

int Bag::slots(std::string_view pocket) const {
  const auto inPocket = [&](const std::string& id) { return pocket.empty() || pocketOf(id) == pocket; };
  return static_cast<int>(std::ranges::count_if(heldIds(), inPocket));
}

ListOf<Value> Bag::order() {
  ListOf<Value> order(save_.ensure("bagOrder"_n));
  std::set<std::string> listed;
  // Going backwards keeps the positions still to come valid after a removal. Of an id listed
  // twice, the later row stays.
  for (int position = order.length(); position >= 1; position--)
    if (const std::string id = order.at(position).text(); !has(id) || !listed.insert(id).second) order.remove(position);
  // Sorted by index, then by id; items without an index come last.
  std::set<std::pair<int, std::string>> missing;
  for (const std::string& id : heldIds())
    if (!listed.contains(id)) missing.emplace(item(id).get("index"_n).integer(INT32_MAX), id);
  for (const auto& [index, id] : missing) order.append(id);
  return order;
}

bool Bag::move(const std::string& id, std::string_view pocket, int toIndex) {
  ListOf<Value> all = order();
  std::vector<int> positions;
  std::vector<std::string> rows;
  for (int position = 1; position <= all.length(); position++) {
    if (pocketOf(all.at(position).text()) != pocket) continue;
    positions.push_back(position);
    rows.push_back(all.at(position).text());
  }
  const auto from = std::ranges::find(rows, id);
  if (from == rows.end()) return false;
  const int to = std::clamp(toIndex, 1, static_cast<int>(rows.size())) - 1;
  if (to == from - rows.begin()) return false;
  rows.erase(from);
  rows.insert(rows.begin() + to, id);
  // The rows go back into the positions their pocket had, so other pockets keep theirs: with A, B,
  // C at 1, 3, 4, moving C to row 1 gives C, A, B at 1, 3, 4.
  for (size_t row = 0; row < rows.size(); row++) all.set(positions[row], rows[row]);
  return true;
}

bool Bag::add(const std::string& id, int quantity) {
  if (quantity < 1) return false;
  const double total = static_cast<double>(count(id)) + quantity;
  if (!isBadge(id) && total > STACK) return false;
  if (!isBadge(id) && !has(id)) {
    const std::string pocket = pocketOf(id);
    if (slots(pocket) >= capacity(pocket)) return false;
    // Must come before the inventory is set: afterwards order() would list the new id itself, and
    // this would add a second row.
    order().append(id);
  }
  save_.ensure("inventory"_n).set(id, total);
  return true;
}

void Bag::remove(const std::string& id, int quantity) {
  if (quantity < 1 || !has(id)) return;
  if (count(id) > quantity) return inventory().set(id, count(id) - quantity);
  inventory().set(id, {});
  removeFrom(save_.table("bagOrder"_n), id);
}

}  // namespace kirvane
