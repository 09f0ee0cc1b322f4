/*
 * Builds lists of species ids for the catalogue, ordered and filtered by what the save has seen or
 * caught. Every list starts from speciesByNumber, which settles the order of species that the
 * cartridge's own lists leave out. list then rearranges and trims it, and search narrows the
 * result of list, so both share one order. The chosen order is kept in the save by name.
 */
#include "ui/gen2/dex/Catalogue.h"

#include <algorithm>
#include <limits>
#include <set>

#include "base/Tables.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

constexpr Name LAST_ORDER{"lastDexMode"};

// The table of species has keys that are none.
std::vector<std::string> speciesByNumber(const Table& data) {
  std::vector<std::pair<int, std::string>> numbered;
  // Species without any number get the largest int and so sort last; equal numbers fall back on
  // the id.
  for (const auto& [id, record] : Data(data).species().entries())
    if (const Species species(record); species.name() && !id.is("UNUSED"))
      numbered.emplace_back(Catalogue::numberOf(species).value_or(std::numeric_limits<int>::max()), id.text());
  std::ranges::sort(numbered);
  std::vector<std::string> ids;
  for (const auto& [number, id] : numbered) ids.push_back(id);
  return ids;
}

std::vector<std::string> inOrderOf(const Table& listed, std::vector<std::string> rest) {
  std::vector<std::string> ids;
  // Erasing from `rest` as it goes drops ids that are not species and lets a repeated one in only
  // once. What remains keeps its order and goes behind.
  for (const Value& id : ListOf<Value>(listed))
    if (std::erase(rest, id.text()) > 0) ids.push_back(id.text());
  ids.insert(ids.end(), rest.begin(), rest.end());
  return ids;
}

}  // namespace

// The cartridge's species have the same number as their index. A mod's need no index.
std::optional<int> Catalogue::numberOf(const Species& species) {
  const Value number = species.get("dex"_n);
  return number.kind() == Kind::number ? number.integer() : species.index();
}

Catalogue::Order Catalogue::orderOf(const Save& save) {
  // A missing or unknown name falls back on the regional order.
  const auto found = std::ranges::find(Save::DEX_MODES, save.get(LAST_ORDER).text());
  return found == Save::DEX_MODES.end() ? Order::regional : Order(found - Save::DEX_MODES.begin());
}

void Catalogue::keepOrder(Save save, Order order) {
  save.set(LAST_ORDER, Save::DEX_MODES[static_cast<int>(order)]);
}

std::vector<std::string> Catalogue::list(const Table& data, const Save& save, Order order) {
  const Table orders = data.table("gen2Voskdex"_n);
  const auto unseen = [&](const std::string& id) { return !save.seen().get(Value(id)).truthy(); };
  std::vector<std::string> ids = speciesByNumber(data);
  if (order != Order::byNumber)
    ids = inOrderOf(orders.table(order == Order::byName ? "alphabeticalOrder"_n : "newOrder"_n), ids);
  // With A, B, C and D listed and only A and C seen, the list by name is A, C. The other orders
  // cut just the unseen tail, leaving A, B, C, so B still holds its place as a gap.
  if (order == Order::byName) std::erase_if(ids, unseen);
  while (!ids.empty() && unseen(ids.back())) ids.pop_back();
  return ids;
}

std::vector<std::string> Catalogue::search(const Table& data, const Save& save, const std::string& type,
                                           const std::string& otherType) {
  std::vector<std::string> ids = list(data, save, orderOf(save));
  std::erase_if(ids, [&](const std::string& id) {
    const auto has = [&](const std::string& one) {
      return one.empty() || isListed(Species::of(data, id).types(), one);
    };
    return !save.caught().get(Value(id)).truthy() || !has(type) || !has(otherType);
  });
  return ids;
}

std::vector<std::string> Catalogue::types(const Table& data) {
  // The set both drops repeats and sorts.
  std::set<std::string> found;
  for (const std::string& id : speciesByNumber(data))
    for (const Value& type : Species::of(data, id).types()) found.insert(type.text());
  return {found.begin(), found.end()};
}

}  // namespace kirvane::gen2
