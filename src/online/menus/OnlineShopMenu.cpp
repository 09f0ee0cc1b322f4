/*
 * Builds the menu of a shop whose deals are made by the server. Choosing an item calls the list's
 * deal(), which looks for an unsettled deal first, then agrees on a count with the player and
 * sends it. Neither bag nor money is changed here. The buying list stays open and watches in
 * update() for the deal to be settled, while the selling list closes as soon as something is sent.
 */
#include "online/menus/OnlineShopMenu.h"

#include "core/Data.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/Mart.h"
#include "online/menus/MenuAuthority.h"
#include "ui/field/ShopList.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Menu.h"

namespace kirvane::online {

namespace {

using DealKind = bool (MenuAuthority::*)(const std::string& item, int quantity);
// Pointers to members, so that sendDeal() can look up the session and then make either kind of
// deal on it.
constexpr DealKind BUY = &MenuAuthority::sendShopPurchase, SELL = &MenuAuthority::sendShopSale;

// The session may have ended while the player was asked. The answer shows itself.
bool sendDeal(const Game& game, DealKind deal, const std::string& item, int quantity) {
  MenuAuthority* authority = MenuAuthority::of(game);
  return authority && (authority->*deal)(item, quantity);
}

// In both lists, what is still unsettled can only be asked for once more, in the same words.
class OnlineBuyList : public ShopList {
 public:
  OnlineBuyList(Game& game, const Table& stock)
      : ShopList(game, Strings::source("BUY"), rowsOf(game, stock), ClerkLine::buyingGreeting,
                 Table::make({{"pageJump"_n, true}, {"keyRepeat"_n, true}})) {}

  // Greets once, at the step where the wait ends: exchange stores the new state and returns the
  // old one, so true then false greets, and false then false doesn't. A session that has ended
  // counts as nothing awaited, and so ends the wait too.
  void update(double seconds) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    const bool isAwaited = authority && authority->unsettledDeal();
    if (std::exchange(isAwaited_, isAwaited) && !isAwaited) greet();
    ShopList::update(seconds);
  }

 private:
  static Table rowsOf(const Game& game, const Table& stock) {
    const Table data = game.data();
    Table rows = Table::make();
    // An item without a price above zero gets no row. The id is kept as the row's value beside the
    // name and price that are shown.
    for (const Value id : ListOf<Value>(stock))
      if (const int price = Mart::price(data, id.text()); price > 0)
        rows.append(ListMenuItem::make(Data(data).itemName(id.text()), moneyText(price), id));
    return rows;
  }

  void deal(Dialogue& then, const std::string& item) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    if (!authority) return;
    // While a deal is open, no count is asked for. If 5 of an item are unsettled, choosing that
    // item sends 5 again, and choosing another only shows that the shop is busy.
    if (const auto open = authority->unsettledDeal())
      tell(!open->isSale && open->item == item && sendDeal(game(), BUY, item, open->quantity));
    else if (const auto count = agreeToBuy(then, item); count && sendDeal(game(), BUY, item, *count))
      tell(true);
  }

  void tell(bool isSent) {
    // Set here and not left to update(): if the answer came first, update() would see no wait that
    // ended, and the footer would keep its text. The |= keeps an earlier wait alive when this call
    // sent nothing.
    isAwaited_ |= isSent;  // the answer may be here before the next step
    footer(isSent ? Strings::get("Contacting the\nQuenvik shop...") : Strings::get("The shop is still\nprocessing."));
  }

  bool isAwaited_ = false;
};

// What has been sent ends the list: the next one shows the bag as the server's answer leaves it.
class OnlineSellList : public ShopList {
 public:
  explicit OnlineSellList(Game& game)
      : ShopList(game, Strings::source("SELL"), SellList::rowsOfBag(game), ClerkLine::sellingGreeting) {}

 private:
  void deal(Dialogue& then, const std::string& item) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    if (!authority) return;
    if (const auto open = authority->unsettledDeal()) {
      // Only the same sale, with the count it had, may go out again. It closes the list just as a
      // new sale does.
      if (open->isSale && open->item == item && sendDeal(game(), SELL, item, open->quantity)) return close();
      return footer(Strings::get("The shop is still\nprocessing."));
    }
    // Asked before the count, so that an item the shop won't take gets the clerk's line and no
    // question.
    if (!Mart::buysFromPlayer(game().data(), item)) return footer(clerkSays(game(), ClerkLine::unsellable));
    const int has = Bag(game().save(), game().data()).count(item);
    // The rows were made when the list opened, and the bag may have changed since. A row whose
    // item is gone is taken out.
    if (has < 1) return removeCurrent();
    // One sale covers at most a full stack, even if the bag holds more. When the player declines
    // or the deal can't be sent, the list stays open.
    if (const auto count = agreeToSell(then, item, std::min(has, Bag::STACK));
        count && sendDeal(game(), SELL, item, *count))
      close();
  }
};

}  // namespace

Table onlineShopMenu(Game& game, const Table& stock, const Value& onQuit, bool buysToo) {
  if (!MenuAuthority::of(game)) throw Error("online shop requires an admitted authority");
  if (stock.absent()) throw Error("online shop stock is missing");
  Table rows = Table::make();
  // The lists are made when their row is chosen, so the selling list shows the bag as it is then.
  const auto buy = [&game, stock] { game.stack().push(Held<OnlineBuyList>::make(game, stock)); };
  rows.append(MenuItem::make(Strings::get("BUY"), action(buy), true));
  const auto sell = [&game] { game.stack().push(Held<OnlineSellList>::make(game)); };
  if (buysToo) rows.append(MenuItem::make(Strings::get("SELL"), action(sell), true));
  rows.append(MenuItem::make(Strings::get("QUIT"), onQuit));
  // Leaving with B does the same as QUIT.
  Table options = Table::make({{"onCancel"_n, onQuit}});
  // Two cells for each row and two more: three rows need 8, and without SELL two rows need 6.
  TileBox{0, 0, 8, buysToo ? 8 : 6}.writeTo(options);
  return Held<Menu>::make(game, rows, options).face();
}

}  // namespace kirvane::online
