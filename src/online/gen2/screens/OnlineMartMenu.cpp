#include "online/gen2/screens/OnlineMartMenu.h"

#include "core/Strings.h"
#include "inventory/Bag.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/pack/ItemCounter.h"
#include "ui/gen2/services/MartMenu.h"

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
  for (const Mart::SellItem& row : mart.sellItems)
    sellItems.append(Table::make({{"item_key"_n, row.itemKey}, {"unit_price"_n, row.unitPrice}, {"sellable"_n, true}}));
  return Table::make({{"mart_type"_n, MART_TYPE_NAMES[static_cast<size_t>(mart.type)]},
                      {"sell_enabled"_n, mart.sellEnabled()},
                      {"stock"_n, stock},
                      {"sell_items"_n, sellItems}});
}

int OnlineMartMenu::type() const {
  const auto found = std::ranges::find(MART_TYPE_NAMES, mart().get("mart_type"_n).text());
  return found == std::end(MART_TYPE_NAMES) ? 0 : found - MART_TYPE_NAMES;
}

std::string OnlineMartMenu::clerkSays(const Dialogue& then, const std::string& what, const char* own,
                                      const std::vector<std::string>& values) const {
  return MartMenu::clerkSays(then, type(), what, own, values);
}

Value OnlineMartMenu::converse(Dialogue& then) {
  enum { BUY = 1, SELL };
  const char* welcome = Strings::source("Welcome! How may I\nhelp you?");
  if (mart().get("sell_enabled"_n).truthy()) {
    const std::vector rows{Strings::get("BUY"), Strings::get("SELL"), Strings::get("QUIT")};
    for (std::string question = clerkSays(then, "Welcome", welcome);;) {
      const auto row = then.choose(question, rows, {0, 0, 8});
      if (row != BUY && row != SELL) break;
      row == BUY ? showShelf(then) : showPack(then);
      question = clerkSays(then, "AskMore", Strings::source("Can I do anything\nelse for you?"));
    }
  } else {
    then.say(clerkSays(then, "Intro", welcome));
    showShelf(then);
  }
  then.say(clerkSays(then, "ComeAgain", Strings::source("Please come again!")));
  return {};
}

void OnlineMartMenu::showShelf(Dialogue& then) {
  const ListOf<Stock> stock(mart().get("stock"_n));
  Table entries = Table::make();
  const auto restock = [&] {
    for (int row = 1; row <= stock.length(); row++)
      entries.set(row,
                  ItemCounter::Entry::priced(stock.at(row).item(), stock.at(row).price(), stock.at(row).soldOut()));
    return true;
  };
  restock();
  const Table options = Table::make({{"title"_n, MartMenu::sign(type())}, {"items"_n, entries}, {"shop"_n, true}});
  then.browse(made<ItemCounter, Table>, options, [&](const Values& picked) {
    if (const Stock goods = stock.at(picked[0].integer()); !goods.absent()) buy(then, goods);
    return restock();
  });
}

void OnlineMartMenu::buy(Dialogue& then, Stock goods) {
  if (goods.soldOut()) return then.say(clerkSays(then, "SoldOut", Strings::source("That's sold out.")));
  const int money = save().player().money(), price = goods.price();
  const int most = price > 0 ? std::min(goods.limit(), money / price) : goods.limit();
  if (most < 1) return then.say(clerkSays(then, "NoMoney", Strings::source("You don't have\nenough money.")));

  const std::string name = then.data().itemName(goods.item());
  const bool isBargain = type() == static_cast<int>(Mart::Type::bargain);
  int count = 1;
  if (!isBargain) {
    count = then.howMany(clerkSays(then, "HowMany", Strings::source("How many?")), most, price).value_or(0);
    const std::string total = std::to_string(int64_t{price} * count);
    if (count == 0 || !then.ask(clerkSays(then, "FinalPrice", Strings::source("{NUM} {STRBUF}\nwill be ¥{NUM}."),
                                          {std::to_string(count), name, total})))
      return;
  } else if (!then.ask(clerkSays(then, "FinalPrice", Strings::source("{STRBUF} costs\n¥{NUM}. Want it?"),
                                 {name, std::to_string(price)}))) {
    return;
  }
  const MartOperation deal{.action = MartOperation::Action::buy, .itemKey = goods.item(), .quantity = count};
  if (!counter().settle(then, deal)) return;
  if (isBargain) goods.soldOut(true);
  play("Sfx_Transaction");
  counter().desk().report(then);
}

void OnlineMartMenu::showPack(Dialogue& then) {
  if (Bag(save(), game().data()).slots() == 0)
    return then.say(then.line("_SellNothingText", Strings::source("You have nothing\nto sell.")));
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}), [&](const Values& picked) {
    sell(then, picked[0].text());
    return true;
  });
}

void OnlineMartMenu::sell(Dialogue& then, const std::string& item) {
  Stock goods;
  for (const Name& list : {"stock"_n, "sell_items"_n})  // a row of the second counts before one of the first
    for (const Stock& row : ListOf<Stock>(mart().get(list)))
      if (row.item() == item && row.sellable()) goods = row;
  if (goods.absent())
    return then.say(then.line("_SellCannotBuyText", Strings::source("Sorry, I can't buy\nthat from you.")));

  const auto count = then.howMany(then.line("_SellHowManyText", Strings::source("How many?")),
                                  Bag(save(), game().data()).count(item), goods.price() / 2.0);
  if (!count) return;
  const std::string total = std::to_string(int64_t{goods.price()} * *count / 2);
  if (!then.ask(then.line("_SellPriceText", Strings::source("I can pay you\n¥{NUM}. OK?"), {total}))) return;
  const MartOperation deal{.action = MartOperation::Action::sell, .itemKey = item, .quantity = *count};
  if (!counter().settle(then, deal)) return;
  play("Sfx_Transaction");
  counter().desk().report(then);
}

}  // namespace kirvane::gen2::wire
