/*
 * Runs the shop menu on a `mart` table that `record` makes from the server's Mart. The shelf, the
 * type and the selling prices are read from that table, while money comes from the save. Buying
 * and selling both pass through settle, which sends one MartOperation by way of Counter. That
 * refreshes the profile but not `mart`, so buy marks a sold-out bargain itself.
 */
#include "online/gen2/screens/OnlineMartMenu.h"

namespace kirvane::gen2::wire {

namespace {

constexpr const char* MART_TYPE_NAMES[] = {"standard", "herb", "bargain", "pharmacy"};  // in the order of Mart::Type

}  // namespace

// A row of what is sold or bought.
class OnlineMartMenu::Stock : public Record {
 public:
  using Record::Record;
  std::string item() const { return get("item_key"_n).text(); }
  int price() const { return get("unit_price"_n).integer(); }
  int limit() const { return get("quantity_limit"_n).integer(); }
  bool soldOut() const { return get("sold_out"_n).truthy(); }
  // Writes to the row's own table inside `mart`, where the next shelf() finds it.
  void soldOut(bool gone) { set("sold_out"_n, gone); }
  bool sellable() const { return get("sellable"_n).truthy(); }
};

Table OnlineMartMenu::record(const Mart& mart) {
  Table stock = Table::make(), sellItems = Table::make();
  for (const Mart::Stock& row : mart.stock)
    stock.append(Table::make({{"item_key"_n, row.itemKey},
                              {"unit_price"_n, row.unitPrice},
                              {"quantity_limit"_n, row.quantityLimit},
                              {"sold_out"_n, row.soldOut},
                              {"sellable"_n, row.sellable}}));
  // Marked sellable so that worth can treat both lists alike. These rows have no limit, as shelf
  // doesn't read them.
  for (const Mart::SellItem& row : mart.sellItems)
    sellItems.append(Table::make({{"item_key"_n, row.itemKey}, {"unit_price"_n, row.unitPrice}, {"sellable"_n, true}}));
  return Table::make({{"mart_type"_n, MART_TYPE_NAMES[static_cast<size_t>(mart.type)]},
                      {"stock"_n, stock},
                      {"sell_items"_n, sellItems}});
}

gen2::Mart::Type OnlineMartMenu::type() const {
  const auto found = std::ranges::find(MART_TYPE_NAMES, mart().get("mart_type"_n).text());
  // A name that isn't in the list falls back to the first type, standard.
  return static_cast<gen2::Mart::Type>(found == std::end(MART_TYPE_NAMES) ? 0 : found - MART_TYPE_NAMES);
}

std::vector<Shop::Goods> OnlineMartMenu::shelf() const {
  const int money = save().player().money();
  std::vector<Goods> shelf;
  for (const Stock& row : ListOf<Stock>(mart().get("stock"_n))) {
    // With 1000 in hand, a price of 300 and a limit of 99, at most 3 can be bought. A price of 0
    // leaves the limit alone and avoids dividing by zero.
    const int price = row.price(), most = price > 0 ? std::min(row.limit(), money / price) : row.limit();
    shelf.push_back({{row.item(), price}, most, row.soldOut()});
  }
  return shelf;
}

std::optional<int> OnlineMartMenu::worth(const std::string& item) const {
  std::optional<int> worth;
  for (const Name& list : {"stock"_n, "sell_items"_n})  // a row of the second counts before one of the first
    for (const Stock& row : ListOf<Stock>(mart().get(list)))
      if (row.item() == item && row.sellable()) worth = row.price();
  return worth;
}

void OnlineMartMenu::buy(Dialogue& then, const gen2::Mart::Offer& offer, int count) {
  // Only after a purchase that went through, and only for a bargain, whose goods are gone after
  // one sale whatever the count.
  if (settle(then, MartOperation::Action::buy, offer.item, count) && type() == gen2::Mart::BARGAIN)
    for (Stock row : ListOf<Stock>(mart().get("stock"_n)))
      if (row.item() == offer.item) row.soldOut(true);
}

void OnlineMartMenu::sell(Dialogue& then, const std::string& item, int count) {
  // The outcome isn't needed, as a sale changes no row of `mart`.
  settle(then, MartOperation::Action::sell, item, count);
}

bool OnlineMartMenu::settle(Dialogue& then, MartOperation::Action action, const std::string& item, int count) {
  const Counter counter(face());
  // On a refusal there is neither sound nor report, and buy leaves the row as it was.
  if (!counter.settle(then, MartOperation{.action = action, .itemKey = item, .quantity = count})) return false;
  play("Sfx_Transaction");
  counter.desk().report(then);
  return true;
}

}  // namespace kirvane::gen2::wire
