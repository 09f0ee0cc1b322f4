#include "online/menus/OnlineShopMenu.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "inventory/Mart.h"
#include "online/menus/MenuAuthority.h"
#include "ui/field/ClerkLines.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Menu.h"

namespace kirvane::online {

namespace {

// One list of a shop that a server keeps: what the player agrees to is sent, and the answer shows itself.
class DealList : public ListMenu {
 protected:
  DealList(Game& game, const std::string& title, const Table& rows, ClerkLine greeting, const Table& options)
      : ListMenu(game, title, rows, with(options, {{"dialogue"_n, true}})), greeting_(greeting) {
    with(face(), {{"money"_n, boundTo(*this, &DealList::money)}, {"onChoose"_n, boundTo(*this, &DealList::choose)}});
    greet();
  }
  virtual void deal(Dialogue& then, MenuAuthority& authority, const std::string& item) = 0;
  // What is still unsettled can only be asked for once more, in the same words.
  virtual void repeat(MenuAuthority& authority, const MenuAuthority::Deal& deal, const std::string& item) = 0;

  std::string nameOf(const std::string& item) const { return Data(game().data()).itemName(item); }
  double money() const { return Save(game().save()).money(); }
  void greet() { footer(clerkSays(game(), greeting_)); }
  void tellBusy() { footer(Strings::get("The shop is still\nprocessing.")); }

  // Nothing once the player has thought better of it.
  std::optional<int> agree(Dialogue& then, int most, int unitPrice, ClerkLine offer, Values about) {
    const std::optional<int> count = then.howMany("", std::min(most, Bag::STACK), unitPrice);
    if (count) {
      about.push_back(1.0 * unitPrice * *count);
      footer(clerkSays(game(), offer, about));
      if (then.yesOrNo()) return count;
    }
    greet();
    return std::nullopt;
  }

 private:
  void choose(const ListMenuItem& row) {
    MenuAuthority* authority = MenuAuthority::of(game());
    if (!authority) return;
    const std::string item = row.value().text();
    if (const auto unsettled = authority->unsettledDeal()) return repeat(*authority, *unsettled, item);
    Dialogue::run(game(), face(), [this, authority, item](Dialogue& then) { deal(then, *authority, item); });
  }

  ClerkLine greeting_;
};

class OnlineBuyList : public DealList {
 public:
  OnlineBuyList(Game& game, const Table& stock)
      : DealList(game, Strings::source("BUY"), rowsOf(game, stock), ClerkLine::buyingGreeting,
                 Table::make({{"pageJump"_n, true}, {"keyRepeat"_n, true}})) {}

  void update(double seconds) override {
    const MenuAuthority* authority = MenuAuthority::of(game());
    const bool isAwaited = authority && authority->unsettledDeal();
    if (std::exchange(isAwaited_, isAwaited) && !isAwaited) greet();
    DealList::update(seconds);
  }

 private:
  static Table rowsOf(const Game& game, const Table& stock) {
    const Table data = game.data();
    Table rows = Table::make();
    for (const Value id : ListOf<Value>(stock))
      if (const int price = Mart::price(data, id.text()); price > 0)
        rows.append(ListMenuItem::make(Data(data).itemName(id.text()), moneyText(price), id));
    return rows;
  }

  void repeat(MenuAuthority& authority, const MenuAuthority::Deal& deal, const std::string& item) override {
    const bool isSame = !deal.isSale && deal.item == item;
    isSame&& authority.sendShopPurchase(item, deal.quantity) ? tellSent() : tellBusy();
  }

  void deal(Dialogue& then, MenuAuthority& authority, const std::string& item) override {
    const int price = Mart::price(game().data(), item);
    if (money() < price) return footer(clerkSays(game(), ClerkLine::notEnoughMoney));
    const int most = static_cast<int>(std::min<double>(money() / price, Bag::STACK));
    const auto count = agree(then, most, price, ClerkLine::buyPrice, {nameOf(item)});
    if (count && authority.sendShopPurchase(item, *count)) tellSent();
  }

  void tellSent() { footer(Strings::get("Contacting the\nQuenvik shop...")); }

  bool isAwaited_ = false;
};

// What has been sent ends the list: the next one shows the bag as the server's answer leaves it.
class OnlineSellList : public DealList {
 public:
  explicit OnlineSellList(Game& game)
      : DealList(game, Strings::source("SELL"), rowsOf(game), ClerkLine::sellingGreeting, Table::make()) {}

 private:
  static Table rowsOf(const Game& game) {
    Bag bag(game.save(), game.data());
    Table rows = Table::make();
    for (const Value& id : bag.order())
      rows.append(
          ListMenuItem::make(Data(game.data()).itemName(id.text()), "x" + std::to_string(bag.count(id.text())), id));
    return rows;
  }

  void repeat(MenuAuthority& authority, const MenuAuthority::Deal& deal, const std::string& item) override {
    const bool isSame = deal.isSale && deal.item == item;
    isSame&& authority.sendShopSale(item, deal.quantity) ? close() : tellBusy();
  }

  void deal(Dialogue& then, MenuAuthority& authority, const std::string& item) override {
    const Table data = game().data();
    const int has = Bag(game().save(), data).count(item);
    if (!Mart::buysFromPlayer(data, item)) return footer(clerkSays(game(), ClerkLine::unsellable));
    if (has < 1) return removeCurrent();
    const auto count = agree(then, has, Mart::sellingPrice(data, item), ClerkLine::sellPrice, {});
    if (count && authority.sendShopSale(item, *count)) close();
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
