/*
 * Shop leads the whole talk, from the greeting through shelf or pack to the farewell, and leaves
 * stock, worth and settlement to the class that derives from it. A purchase goes from showShelf to
 * propose to buy, a sale from showPack to bidFor to sell. MartMenu fills those gaps with a Mart
 * built on the save, and turns its results into lines.
 */
#include "ui/gen2/services/MartMenu.h"

#include "core/Strings.h"
#include "inventory/Bag.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/pack/ItemCounter.h"

namespace kirvane::gen2 {

std::string Shop::clerkSays(const Dialogue& then, const std::string& what, const char* own,
                            const std::vector<std::string>& values) const {
  // The order must follow the values of Mart::Type, as must that of SIGNS in showShelf. The parts
  // join into a label: the second type with "Intro" gives "_HerbShopIntroText".
  static constexpr const char* CLERKS[] = {"_Mart", "_HerbShop", "_BargainShop", "_Pharmacy"};
  return then.line(CLERKS[type()] + what + "Text", own, values);
}

Value Shop::converse(Dialogue& then) {
  enum { BUY = 1, SELL };
  const char* welcome = Strings::source("Welcome! How may I\nhelp you?");
  if (type() == Mart::STANDARD) {
    const std::vector rows{Strings::get("BUY"), Strings::get("SELL"), Strings::get("QUIT")};
    for (std::string question = clerkSays(then, "Welcome", welcome);;) {
      const auto row = then.choose(question, rows, {0, 0, 8});
      // Rows count from 1, so QUIT is 3. That and an empty answer after B both leave the loop.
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

void Shop::showShelf(Dialogue& then) {
  static constexpr const char* SIGNS[] = {Strings::source("MART"), Strings::source("HERBS"),
                                          Strings::source("BARGAINS"), Strings::source("PHARMACY")};
  std::vector<Goods> goods;
  Table entries = Table::make();
  // Refills the list and the entries together, so that row n on the screen stays goods[n - 1]. It
  // runs again after each pick, because a purchase may have sold something out.
  const auto restock = [&] {
    goods = shelf();
    for (int row = 0; const auto& [offer, most, soldOut] : goods)
      entries.set(++row, ItemCounter::Entry::priced(offer.item, offer.price, soldOut));
    return true;
  };
  restock();
  const Table options = Table::make({{"title"_n, Strings::get(SIGNS[type()])}, {"items"_n, entries}, {"shop"_n, true}});
  then.browse(made<ItemCounter, Table>, options, [&](const Values& picked) {
    // As a size_t, a row of 0 less 1 becomes a huge number, so one comparison turns away rows at
    // both ends.
    if (const size_t at = picked[0].integer() - 1; at < goods.size()) propose(then, goods[at]);
    return restock();
  });
}

void Shop::propose(Dialogue& then, const Goods& goods) {
  const auto& [item, price] = goods.offer;
  // Sold out is told before lack of money, and both before any question about count or price.
  if (goods.soldOut) return then.say(clerkSays(then, "SoldOut", Strings::source("That's sold out.")));
  if (goods.most < 1) return refuseCredit(then);
  const std::string name = then.data().itemName(item);
  int count = 1;
  // A bargain is sold one at a time, so `count` stays 1 and only the price is asked. Elsewhere
  // leaving the counter gives 0, which ends the offer without the price question.
  if (type() != Mart::BARGAIN) {
    count = then.howMany(clerkSays(then, "HowMany", Strings::source("How many?")), goods.most, price).value_or(0);
    // Widened before multiplying, so that a high price times a large count does not overflow an
    // int.
    const std::string total = std::to_string(int64_t{price} * count);
    if (count == 0 || !then.ask(clerkSays(then, "FinalPrice", Strings::source("{NUM} {STRBUF}\nwill be ¥{NUM}."),
                                          {std::to_string(count), name, total})))
      return;
  } else if (!then.ask(clerkSays(then, "FinalPrice", Strings::source("{STRBUF} costs\n¥{NUM}. Want it?"),
                                 {name, std::to_string(price)}))) {
    return;
  }
  buy(then, goods.offer, count);
}

void Shop::refuseCredit(Dialogue& then) const {
  then.say(clerkSays(then, "NoMoney", Strings::source("You don't have\nenough money.")));
}

void Shop::showPack(Dialogue& then) {
  if (Bag(save(), game().data()).slots() == 0)
    return then.say(then.line("_SellNothingText", Strings::source("You have nothing\nto sell.")));
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}), [&](const Values& picked) {
    bidFor(then, picked[0].text());
    return true;
  });
}

void Shop::bidFor(Dialogue& then, const std::string& item) {
  const auto worth = this->worth(item);
  if (!worth) return then.say(then.line("_SellCannotBuyText", Strings::source("Sorry, I can't buy\nthat from you.")));
  // The count offered is limited to what the bag holds, and online also to one stack.
  const int has = Bag(save(), game().data()).count(item);
  // By its name, since the box with the count may lie on its row.
  const auto count =
      then.howMany(then.line("_SellHowManyText", Strings::source("How many?"), {then.data().itemName(item)}),
                   game().online() ? std::min(has, Bag::STACK) : has, *worth / 2.0);
  if (!count) return;
  const std::string total = std::to_string(Mart::sellingPrice(*worth, *count));
  if (then.ask(then.line("_SellPriceText", Strings::source("I can pay you\n¥{NUM}. OK?"), {total})))
    sell(then, item, *count);
}

MartMenu::MartMenu(Game& game, const Table& options)
    : Shop(game, options), mart_(save(), game.data(), get("martType"_n).integer(), get("martId"_n).integer()) {}

std::vector<Shop::Goods> MartMenu::shelf() const {
  std::vector<Goods> shelf;
  // Each offer may be asked for up to a full stack whatever the wallet holds, so too little money
  // shows only when buy is tried.
  for (const Mart::Offer& offer : mart_.shelf()) shelf.push_back({offer, Bag::STACK, mart_.soldOut(offer)});
  return shelf;
}

void MartMenu::buy(Dialogue& then, const Mart::Offer& offer, int count) {
  // Mart decides and settles in one call; each result has its own line, and only a completed
  // purchase plays the transaction sound.
  switch (mart_.buy(offer, count)) {
    case Mart::Purchase::bought:
      return then.sayAfter("Sfx_Transaction", clerkSays(then, "Thanks", Strings::source("Here you are.\nThank you!")));
    case Mart::Purchase::noMoney:
      return refuseCredit(then);
    case Mart::Purchase::noRoom:
      return then.say(clerkSays(then, "PackFull", Strings::source("You can't carry\nany more items.")));
  }
}

void MartMenu::sell(Dialogue& then, const std::string& item, int count) {
  // `worth` is read without a test here, which relies on bidFor having turned away items the shop
  // does not take.
  const std::string total = std::to_string(Mart::sellingPrice(*worth(item), count));
  if (mart_.sell(item, count))
    then.sayAfter("Sfx_Transaction", then.line("_SellBoughtText", Strings::source("Got ¥{NUM} for\n{STRBUF}."),
                                               {total, then.data().itemName(item)}));
}

}  // namespace kirvane::gen2
