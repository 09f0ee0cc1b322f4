#include "ui/field/ShopMenu.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "ui/field/ShopList.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

Table shopEntries(bool buysToo) {
  Table rows = Table::list({MenuItem::make(Strings::get("BUY"), {}, true)});
  if (buysToo) rows.append(MenuItem::make(Strings::get("SELL"), {}, true));
  rows.append(MenuItem::make(Strings::get("QUIT")));
  return rows;
}

Table shopCorner(bool buysToo) {
  Table options = Table::make();
  TileBox{0, 0, 8, buysToo ? 8 : 6}.writeTo(options);
  return options;
}

}  // namespace

ShopMenu::ShopMenu(Game& game, const Table& stock, const Value& onQuit, bool buysToo)
    : Menu(game, shopEntries(buysToo), shopCorner(buysToo)) {
  items().at(1).set("onSelect"_n, boundTo(*this, &ShopMenu::buy));
  if (buysToo) items().at(2).set("onSelect"_n, boundTo(*this, &ShopMenu::sell));
  items().at(items().length()).set("onSelect"_n, boundTo(*this, &ShopMenu::quit));
  with(face(), {{"stock"_n, stock},
                {"onQuit"_n, onQuit},
                {"onCancel"_n, boundTo(*this, &ShopMenu::quit)},
                {"footer"_n, clerkSays(game, ClerkLine::greeting)}});
}

void ShopMenu::buy() {
  game().stack().push(Held<BuyList>::make(game(), *this, Table(get("stock"_n))));
}

void ShopMenu::sell() {
  const Table rows = SellList::rowsOfBag(game());
  if (rows.length() > 0)
    game().stack().push(Held<SellList>::make(game(), *this, rows));
  else
    Dialogue::run(game(), face(), [this](Dialogue& then) { refuse(then, ClerkLine::nothingToSell); });
}

void ShopMenu::quit() {
  TextBox::show(game(), clerkSays(game(), ClerkLine::thankYou), get("onQuit"_n));
}

void ShopMenu::askForMore() {
  set("footer"_n, clerkSays(game(), ClerkLine::anythingElse));
}

void ShopMenu::refuse(Dialogue& then, ClerkLine reason) {
  then.say(clerkSays(game(), reason));
  askForMore();
}

void ShopMenu::draw() {
  drawMoneyBox(BoxPen(game()), game().save().get("money"_n).number());
  drawFooterBox(labelText(get("footer"_n)));
  Menu::draw();
}

}  // namespace kirvane
