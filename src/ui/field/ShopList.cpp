#include "ui/field/ShopList.h"

#include "audio/Sound.h"
#include "base/Fields.h"
#include "base/Lists.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/Mart.h"
#include "kirvane/Item.h"
#include "ui/field/ShopMenu.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

Mart martOf(const Game& game) {
  return Mart(Save(game.save()), game.data());
}

Bag bagOf(const Game& game) {
  return Bag(game.save(), game.data());
}

std::string countText(int count) {
  return formatText("x%d", count);
}

Table rowsOfStock(const Game& game, const Table& stock) {
  Table rows = Table::make();
  for (const Value& id : ListOf<Value>(stock))
    if (const Item item = Item::of(game.data(), id.text()); !item.absent())
      rows.append(ListMenuItem::make(Data(game.data()).itemName(id.text()), moneyText(item.price()), id));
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
  return martOf(game()).money();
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
  const int most = martOf(game()).mostToBuy(id);
  if (most == 0) return footer(clerkSays(game(), ClerkLine::notEnoughMoney));
  askHowMany({id, Mart::price(game().data(), id)}, most);
}

std::string BuyList::quote(const Deal& deal) const {
  return clerkSays(game(), ClerkLine::buyPrice, {Data(game().data()).itemName(deal.item), deal.total()});
}

void BuyList::settle(const Deal& deal) {
  const Mart::Purchase purchase = martOf(game()).buy(deal.item, deal.count);
  if (purchase == Mart::Purchase::noMoney) return refuse(ClerkLine::notEnoughMoney);
  if (purchase == Mart::Purchase::noRoom) return refuse(ClerkLine::bagFull);
  TextBox::show(game(), clerkSays(game(), ClerkLine::bought), boundTo<ShopList>(*this, &BuyList::greet),
                Table::make({{"preSound"_n, TextBox::soundPlayer(game(), "Purchase")}}));
}

Table SellList::rowsOfBag(const Game& game) {
  Bag bag = bagOf(game);
  Table rows = Table::make();
  for (const Value& id : bag.order())
    rows.append(ListMenuItem::make(Data(game.data()).itemName(id.text()), countText(bag.count(id.text())), id));
  return rows;
}

SellList::SellList(Game& game, ShopMenu& counter, const Table& rows)
    : ShopList(game, Strings::source("SELL"), rows, ClerkLine::sellingGreeting) {
  standAt(counter);
  set("onSelectKey"_n, boundTo(*this, &SellList::markOrSwap));
}

void SellList::choose(const ListMenuItem& row) {
  const std::string id = row.value().text();
  if (!Mart::buysFromPlayer(game().data(), id)) return refuse(ClerkLine::unsellable);
  askHowMany({id, Mart::sellingPrice(game().data(), id)}, bagOf(game()).count(id));
}

std::string SellList::quote(const Deal& deal) const {
  return clerkSays(game(), ClerkLine::sellPrice, {deal.total()});
}

void SellList::settle(const Deal& deal) {
  if (martOf(game()).sell(deal.item, deal.count)) Sound::play(game().data(), "Purchase");
  if (const int left = bagOf(game()).count(deal.item); left > 0) {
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
