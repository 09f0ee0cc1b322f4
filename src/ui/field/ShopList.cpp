#include "ui/field/ShopList.h"

#include <algorithm>
#include <cmath>

#include "audio/Sound.h"
#include "base/Fields.h"
#include "base/Lists.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "ui/field/ShopMenu.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// An entry of the dataset's items, which may be absent.
class Ware : public Record {
 public:
  Ware(const Game& game, const std::string& id) : Record(Data(game.data()).items().get(Value(id))), id_(id) {}
  std::string name() const { return get("name"_n).text(id_); }
  double price() const { return get("price"_n).integer(); }

 private:
  std::string id_;
};

Bag bagOf(const Game& game) {
  return Bag(game.save(), game.data());
}

std::string countText(int count) {
  return formatText("x%d", count);
}

Table rowsOfStock(const Game& game, const Table& stock) {
  Table rows = Table::make();
  for (const Value& id : ListOf<Value>(stock))
    if (const Ware ware(game, id.text()); !ware.absent())
      rows.append(ListMenuItem::make(ware.name(), moneyText(ware.price()), id));
  return rows;
}

}  // namespace

ShopList::ShopList(Game& game, const std::string& title, const Table& rows, ClerkLine greeting, Table options)
    : ListMenu(game, title, rows, with(options, {{"dialogue"_n, true}})), greeting_(greeting) {
  with(face(), {{"money"_n, boundTo(*this, &ShopList::money)}, {"onChoose"_n, boundTo(*this, &ShopList::choose)}});
  greet();
}

void ShopList::standAt(ShopMenu& counter) {
  with(face(), {{"counter"_n, counter.face()}, {"onCancel"_n, boundTo(counter, &ShopMenu::askForMore)}});
}

double ShopList::money() const {
  return game().save().get("money"_n).number();
}

void ShopList::addMoney(double amount) {
  game().save().set("money"_n, money() + amount);
}

void ShopList::greet() {
  footer(clerkSays(game(), greeting_));
}

void ShopList::refuse(ClerkLine reason) {
  close();
  if (ShopMenu* counter = objectOf<ShopMenu>(get("counter"_n))) counter->refuse(reason);
}

void ShopList::askHowMany(Deal deal, int most) {
  deal_ = std::move(deal);
  const Table options = Table::make(
      {{"max"_n, most}, {"unitPrice"_n, deal_.unitPrice}, {"onDone"_n, boundTo(*this, &ShopList::counted)}});
  game().stack().push(QuantityBox::make(game(), options));
}

void ShopList::counted(const Value& count) {
  deal_.count = count.integer();
  if (deal_.count < 1) return greet();
  footer(quote(deal_));
  game().stack().push(ChoiceBox::make(game(), boundTo(*this, &ShopList::answered)));
}

void ShopList::answered(bool yes) {
  if (yes)
    settle(deal_);
  else
    greet();
}

BuyList::BuyList(Game& game, ShopMenu& counter, const Table& stock)
    : ShopList(game, Strings::source("BUY"), rowsOfStock(game, stock), ClerkLine::buyingGreeting) {
  standAt(counter);
}

void BuyList::choose(const ListMenuItem& row) {
  const std::string id = row.value().text();
  const double price = Ware(game(), id).price();
  if (money() < price) return footer(clerkSays(game(), ClerkLine::notEnoughMoney));
  askHowMany({id, price}, Value(std::min<double>(Bag::STACK, money() / std::max(1.0, price))).integer());
}

std::string BuyList::quote(const Deal& deal) const {
  return clerkSays(game(), ClerkLine::buyPrice, {Ware(game(), deal.item).name(), deal.total()});
}

void BuyList::settle(const Deal& deal) {
  if (money() < deal.total()) return refuse(ClerkLine::notEnoughMoney);
  if (!bagOf(game()).add(deal.item, deal.count)) return refuse(ClerkLine::bagFull);
  addMoney(-deal.total());
  TextBox::show(game(), clerkSays(game(), ClerkLine::bought), boundTo<ShopList>(*this, &BuyList::greet),
                Table::make({{"preSound"_n, TextBox::soundPlayer(game(), "Purchase")}}));
}

Table SellList::rowsOfBag(const Game& game) {
  Bag bag = bagOf(game);
  Table rows = Table::make();
  for (const Value& id : bag.order())
    rows.append(ListMenuItem::make(Ware(game, id.text()).name(), countText(bag.count(id.text())), id));
  return rows;
}

SellList::SellList(Game& game, ShopMenu& counter, const Table& rows)
    : ShopList(game, Strings::source("SELL"), rows, ClerkLine::sellingGreeting) {
  standAt(counter);
  set("onSelectKey"_n, boundTo(*this, &SellList::markOrSwap));
}

void SellList::choose(const ListMenuItem& row) {
  const std::string id = row.value().text();
  const Ware ware(game(), id);
  if (ware.absent() || bagOf(game()).isKeyItem(id)) return refuse(ClerkLine::unsellable);
  askHowMany({id, std::floor(ware.price() / 2)}, bagOf(game()).count(id));
}

std::string SellList::quote(const Deal& deal) const {
  return clerkSays(game(), ClerkLine::sellPrice, {deal.total()});
}

void SellList::settle(const Deal& deal) {
  Bag bag = bagOf(game());
  addMoney(deal.total());
  Sound::play(game().data(), "Purchase");
  bag.remove(deal.item, deal.count);
  if (const int left = bag.count(deal.item); left > 0) {
    current().right(countText(left));
  } else {
    removeCurrent();
    set("swapIndex"_n, {});  // it would mark another item now, or none
  }
  greet();
}

void SellList::markOrSwap(const ListMenuItem& row) {
  if (!is("swapIndex"_n)) return set("swapIndex"_n, index());
  const Value marked = items().at(get("swapIndex"_n).integer()).value();
  Table order = bagOf(game()).order();
  if (const int from = positionIn(order, marked), to = positionIn(order, row.value()); from && to) {
    order.set(from, row.value());
    order.set(to, marked);
  }
  Sound::play(game().data(), "Swap");
  with(face(), {{"swapIndex"_n, {}}, {"items"_n, rowsOfBag(game())}});
}

}  // namespace kirvane
