/*
 * The lists of a shop, for buying and for selling. `ShopList` turns a chosen row into a `Dialogue`
 * and calls `deal`, which agrees on a count and a price through `agree` and then trades through
 * `Mart`. `CounterList` ties a list to the `ShopMenu` it came from, which speaks the refusals
 * after the list has closed. After a completed deal the list stays open and greets again.
 */
#include "ui/field/ShopList.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/Mart.h"
#include "kirvane/Item.h"
#include "ui/field/ShopMenu.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/Lettering.h"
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

ShopList::ShopList(Game& game, const std::string& title, const Table& rows, ClerkLine greeting, const Table& options)
    : ListMenu(game, title, rows, with(options, {{"dialogue"_n, true}})), greeting_(greeting) {
  // `money` is bound as a function, not stored as a number, so it gives the save's present amount
  // whenever it is called.
  with(face(), {{"money"_n, boundTo(*this, &ShopList::money)}, {"onChoose"_n, boundTo(*this, &ShopList::choose)}});
  greet();
}

double ShopList::money() const {
  return martOf(game()).money();
}

void ShopList::greet() {
  footer(clerkSays(game(), greeting_));
}

void ShopList::choose(const ListMenuItem& row) {
  Dialogue::run(game(), face(), [this, item = row.value().text()](Dialogue& then) { deal(then, item); });
}

// The offer is filled with `about` and the total.
std::optional<int> ShopList::agree(Dialogue& then, int most, int unitPrice, ClerkLine offer, Values about) {
  const std::optional<int> count = then.howMany("", most, unitPrice);
  if (count) {
    // Multiplied as a double, so a high price times a large count cannot overflow an int. The
    // total goes last, after the item's name if there is one, as the wording expects.
    about.push_back(1.0 * unitPrice * *count);
    footer(clerkSays(game(), offer, about));
    if (then.yesOrNo()) return count;
  }
  // Reached both when no count was chosen and when the offer was declined.
  greet();
  return std::nullopt;
}

std::optional<int> ShopList::agreeToBuy(Dialogue& then, const std::string& item) {
  const Table data = game().data();
  // A most of 0 skips the question and leaves the refusal in the footer, with the list still open.
  if (const int most = martOf(game()).mostToBuy(item))
    return agree(then, most, Mart::price(data, item), ClerkLine::buyPrice, {Data(data).itemName(item)});
  footer(clerkSays(game(), ClerkLine::notEnoughMoney));
  return std::nullopt;
}

std::optional<int> ShopList::agreeToSell(Dialogue& then, const std::string& item, int most) {
  return agree(then, most, Mart::sellingPrice(game().data(), item), ClerkLine::sellPrice, {});
}

CounterList::CounterList(Game& game, ShopMenu& counter, const std::string& title, const Table& rows, ClerkLine greeting)
    : ShopList(game, title, rows, greeting) {
  with(face(), {{"counter"_n, counter.face()}, {"onCancel"_n, boundTo(counter, &ShopMenu::askForMore)}});
}

// Closes the list first, then finds the menu again through the `counter` field; if that holds no
// `ShopMenu`, nothing is said.
void CounterList::refuse(Dialogue& then, ClerkLine reason) {
  close();
  if (ShopMenu* counter = objectOf<ShopMenu>(get("counter"_n))) counter->refuse(then, reason);
}

BuyList::BuyList(Game& game, ShopMenu& counter, const Table& stock)
    : CounterList(game, counter, Strings::source("BUY"), rowsOfStock(game, stock), ClerkLine::buyingGreeting) {}

void BuyList::deal(Dialogue& then, const std::string& item) {
  const std::optional<int> count = agreeToBuy(then, item);
  if (!count) return;
  // The purchase can still fail after the player agreed, for lack of money or of room, and both
  // end the list through `refuse`.
  const Mart::Purchase purchase = martOf(game()).buy(item, *count);
  if (purchase == Mart::Purchase::noMoney) return refuse(then, ClerkLine::notEnoughMoney);
  if (purchase == Mart::Purchase::noRoom) return refuse(then, ClerkLine::bagFull);
  then.say(clerkSays(game(), ClerkLine::bought),
           Table::make({{"preSound"_n, TextBox::soundPlayer(game(), "Purchase")}}));
  greet();
}

Table SellList::rowsOfBag(const Game& game) {
  Bag bag = bagOf(game);
  Table rows = Table::make();
  for (const Value& id : bag.order())
    rows.append(ListMenuItem::make(Data(game.data()).itemName(id.text()), countText(bag.count(id.text())), id));
  return rows;
}

SellList::SellList(Game& game, ShopMenu& counter, const Table& rows)
    : CounterList(game, counter, Strings::source("SELL"), rows, ClerkLine::sellingGreeting) {
  set("onSelectKey"_n, boundTo(*this, &SellList::markOrSwap));
}

void SellList::deal(Dialogue& then, const std::string& item) {
  // Checked before a count is asked for; this refusal also closes the list.
  if (!Mart::buysFromPlayer(game().data(), item)) return refuse(then, ClerkLine::unsellable);
  const std::optional<int> count = agreeToSell(then, item, bagOf(game()).count(item));
  if (!count) return;
  if (martOf(game()).sell(item, *count)) then.play("Purchase");
  // Built again even if the sale failed, so the rows match the bag either way. A change in length
  // means that an item has sold out.
  const Table rows = rowsOfBag(game());
  if (rows.length() != items().length()) set("swapIndex"_n, {});  // it would mark another item now, or none
  // Keeps the cursor on a row: if it stood on the fifth and four are left, it moves to 4. An empty
  // list gives 1.
  with(face(), {{"items"_n, rows}, {"index"_n, std::clamp(index(), 1, std::max(1, rows.length()))}});
  greet();
}

// The first press marks a row, the second swaps it with the one under the cursor.
void SellList::markOrSwap(const ListMenuItem& row) {
  if (!is("swapIndex"_n)) return set("swapIndex"_n, index());
  const Value marked = items().at(get("swapIndex"_n).integer()).value();
  Table order = bagOf(game()).order();
  // Both items are looked up by id in the bag's order, where 0 means not found. If either is gone,
  // nothing is swapped, but the mark is cleared all the same.
  if (const int from = positionIn(order, marked), to = positionIn(order, row.value()); from && to) {
    order.set(from, row.value());
    order.set(to, marked);
  }
  Sound::play(game().data(), "Swap");
  with(face(), {{"swapIndex"_n, {}}, {"items"_n, rowsOfBag(game())}});
}

}  // namespace kirvane
