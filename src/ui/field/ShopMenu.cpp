/*
 * Runs the shop counter. The constructor ties the three rows to buying, selling and quitting, and
 * keeps the stock, the quit callback and the clerk's line on the menu's face, where drawing and
 * the handlers read them back. Buying and selling push a list over the counter and hand it this
 * menu, so that the list can have the clerk refuse or ask for more.
 */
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

Table shopEntries() {
  return Table::list({MenuItem::make(Strings::get("BUY"), {}, true), MenuItem::make(Strings::get("SELL"), {}, true),
                      MenuItem::make(Strings::get("QUIT"))});
}

Table shopCorner() {
  Table options = Table::make();
  TileBox{0, 0, 8, 8}.writeTo(options);
  return options;
}

}  // namespace

ShopMenu::ShopMenu(Game& game, const Table& stock, const Value& onQuit) : Menu(game, shopEntries(), shopCorner()) {
  // Rows count from 1, hence the increment before use. The order of the members must match that of
  // shopEntries.
  int row = 0;
  for (const auto choice : {&ShopMenu::buy, &ShopMenu::sell, &ShopMenu::quit})
    items().at(++row).set("onSelect"_n, boundTo(*this, choice));
  with(face(), {{"stock"_n, stock},
                {"onQuit"_n, onQuit},
                {"onCancel"_n, boundTo(*this, &ShopMenu::quit)},
                {"footer"_n, clerkSays(game, ClerkLine::greeting)}});
}

void ShopMenu::buy() {
  game().stack().push(Held<BuyList>::make(game(), *this, Table(get("stock"_n))));
}

void ShopMenu::sell() {
  // Built before anything is pushed: with no rows the clerk refuses here, and no list opens.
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
