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

class OnlineBuyList : public ShopList {
 public:
  OnlineBuyList(Game& game, const Table& stock)
      : ShopList(game, Strings::source("BUY"), rowsOf(game, stock), ClerkLine::buyingGreeting,
                 Table::make({{"pageJump"_n, true}, {"keyRepeat"_n, true}})) {}

 private:
  // Deals are settled in boxes over the list.
  void update(double dt) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    const bool awaits = authority && authority->unsettledDeal();
    if (std::exchange(awaited_, awaits) && !awaits) greet();
    ShopList::update(dt);
  }

  static Table rowsOf(const Game& game, const Table& stock) {
    Table rows = Table::make();
    for (const Value id : ListOf<Value>(stock))
      if (const int price = Mart::price(game.data(), id.text()); price > 0)
        rows.append(ListMenuItem::make(Data(game.data()).itemName(id.text()), moneyText(price), id));
    return rows;
  }

  void deal(Dialogue& then, const std::string& item) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    if (!authority) return;
    if (const auto unsettled = authority->unsettledDeal())
      return tell(!unsettled->isSale && unsettled->item == item && send(item, unsettled->quantity));
    const auto count = agreeToBuy(then, item);
    if (count && send(item, *count)) tell(true);
  }

  bool send(const std::string& item, int count) const {
    MenuAuthority* authority = MenuAuthority::of(game());
    return authority && authority->sendShopPurchase(item, count);
  }

  void tell(bool sent) {
    footer(sent ? Strings::get("Contacting the\nQuenvik shop...") : Strings::get("The shop is still\nprocessing."));
  }

  bool awaited_ = false;
};

class OnlineSellList : public ShopList {
 public:
  explicit OnlineSellList(Game& game)
      : ShopList(game, Strings::source("SELL"), SellList::rowsOfBag(game), ClerkLine::sellingGreeting) {}

 private:
  // What has been sent ends the list: the next one shows the bag as the server's answer leaves it.
  void deal(Dialogue& then, const std::string& item) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    if (!authority) return;
    if (const auto unsettled = authority->unsettledDeal()) {
      if (unsettled->isSale && unsettled->item == item && send(item, unsettled->quantity)) return close();
      return footer(Strings::get("The shop is still\nprocessing."));
    }
    if (!Mart::buysFromPlayer(game().data(), item)) return footer(clerkSays(game(), ClerkLine::unsellable));
    const int held = Bag(game().save(), game().data()).count(item);
    if (held < 1) return removeCurrent();
    const auto count = agreeToSell(then, item, std::min(held, Bag::STACK));
    if (count && send(item, *count)) close();
  }

  bool send(const std::string& item, int count) const {
    MenuAuthority* authority = MenuAuthority::of(game());
    return authority && authority->sendShopSale(item, count);
  }
};

}  // namespace

Table onlineShopMenu(Game& game, const Table& stock, const Value& onQuit, bool buysToo) {
  if (!MenuAuthority::of(game)) throw Error("online shop requires an admitted authority");
  if (stock.absent()) throw Error("online shop stock is missing");
  Table rows = Table::make();
  const auto buy = [&game, stock] { game.stack().push(Held<OnlineBuyList>::make(game, stock)); };
  rows.append(MenuItem::make(Strings::get("BUY"), action(buy), true));
  const auto sell = [&game] { game.stack().push(Held<OnlineSellList>::make(game)); };
  if (buysToo) rows.append(MenuItem::make(Strings::get("SELL"), action(sell), true));
  rows.append(MenuItem::make(Strings::get("QUIT"), onQuit));
  Table options = Table::make({{"onCancel"_n, onQuit}});
  TileBox{0, 0, 8, buysToo ? 8 : 6}.writeTo(options);
  return Menu::make(game, rows, options).face();
}

}  // namespace kirvane::online
