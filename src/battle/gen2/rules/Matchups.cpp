/*
 * Keeps the type chart as a list of rows and answers how strongly a move's type strikes a
 * defender's types. The rows sit behind a shared pointer to constant data, so copying a Matchups
 * is cheap and the filtered charts are built as new lists, which leaves the chart they come from
 * unchanged.
 */
#include "battle/gen2/rules/Matchups.h"

#include <algorithm>

#include "base/Tables.h"

namespace kirvane::gen2 {

constexpr int HIGHEST_MULTIPLIER = 10'000;

TypeIds typeIds(const Table& list) {
  TypeIds ids;
  for (int at = 1, count = list.length(); at <= count; at++) ids.push_back(list.get(at).text());
  return ids;
}

Matchups::Matchups(const Table& rows) {
  std::vector<Row> read;
  // A missing multiplier counts as neutral. The clamp also keeps the product in `multiplier`
  // within an int, since neither factor passes 10,000.
  for (const Table& row : recordsOf(rows))
    read.push_back({row.get("attacker"_n).text(), row.get("defender"_n).text(),
                    std::clamp(row.get("multiplier"_n).integer(NEUTRAL), 0, HIGHEST_MULTIPLIER)});
  rows_ = std::make_shared<const std::vector<Row>>(std::move(read));
}

std::vector<int> Matchups::factors(std::string_view moveType, const TypeIds& defender) const {
  std::vector<int> found;
  for (const Row& row : *rows_)
    if (row.attacker == moveType && std::ranges::count(defender, row.defender)) found.push_back(row.multiplier);
  return found;
}

int Matchups::multiplier(std::string_view moveType, const TypeIds& defender) const {
  int product = NEUTRAL;
  // Dividing after each factor drops fractions: 20 and 20 give 40, but 5 and 5 give 5 and then 2,
  // not 2.5.
  for (const int factor : factors(moveType, defender))
    product = std::min(product * factor / NEUTRAL, HIGHEST_MULTIPLIER);
  return product;
}

template <class Drop>
Matchups Matchups::dropping(Drop drop) const {
  std::vector<Row> kept = *rows_;
  std::erase_if(kept, drop);
  Matchups fewer;
  fewer.rows_ = std::make_shared<const std::vector<Row>>(std::move(kept));
  return fewer;
}

Matchups Matchups::without(const Matchups& pairs) const {
  // A row goes when `pairs` names the same two types, whatever multiplier it has there.
  return dropping([&](const Row& row) { return !pairs.factors(row.attacker, {row.defender}).empty(); });
}

Matchups Matchups::withoutImmunities() const {
  return dropping([](const Row& row) { return row.multiplier == 0; });
}

Table Matchups::list() const {
  return listFrom(*rows_, [](const Row& row) {
    return Table::make({{"attacker"_n, row.attacker}, {"defender"_n, row.defender}, {"multiplier"_n, row.multiplier}});
  });
}

}  // namespace kirvane::gen2
