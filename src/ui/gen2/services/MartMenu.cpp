#include "ui/gen2/services/MartMenu.h"

#include "core/Strings.h"
#include "inventory/Bag.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/pack/ItemCounter.h"

namespace kirvane::gen2 {

std::string MartMenu::sign(int type) {
  static constexpr const char* SIGNS[] = {Strings::source("MART"), Strings::source("HERBS"),
                                          Strings::source("BARGAINS"), Strings::source("PHARMACY")};
  return Strings::get(SIGNS[type]);
}

std::string MartMenu::clerkSays(const Dialogue& then, int type, const std::string& what, const char* own,
                                const std::vector<std::string>& values) {
  static constexpr const char* CLERKS[] = {"_Mart", "_HerbShop", "_BargainShop", "_Pharmacy"};
  return then.line(CLERKS[type] + what + "Text", own, values);
}

Value MartMenu::converse(Dialogue& then) {
  enum { BUY = 1, SELL };
  Mart mart(save(), game().data(), get("martType"_n).integer(), get("martId"_n).integer());
  const char* welcome = Strings::source("Welcome! How may I\nhelp you?");
  if (mart.type() == Mart::STANDARD) {
    const std::vector rows{Strings::get("BUY"), Strings::get("SELL"), Strings::get("QUIT")};
    for (std::string question = clerkSays(then, mart.type(), "Welcome", welcome);;) {
      const auto row = then.choose(question, rows, {0, 0, 8});
      if (row != BUY && row != SELL) break;
      row == BUY ? showShelf(then, mart) : showPack(then, mart);
      question = clerkSays(then, mart.type(), "AskMore", Strings::source("Can I do anything\nelse for you?"));
    }
  } else {
    then.say(clerkSays(then, mart.type(), "Intro", welcome));
    showShelf(then, mart);
  }
  then.say(clerkSays(then, mart.type(), "ComeAgain", Strings::source("Please come again!")));
  return {};
}

void MartMenu::showShelf(Dialogue& then, Mart& mart) {
  const std::vector<Mart::Offer> offers = mart.shelf();
  Table entries = Table::make();
  const auto restock = [&] {
    for (int row = 0; const Mart::Offer& offer : offers)
      entries.set(++row, ItemCounter::Entry::priced(offer.item, offer.price, mart.soldOut(offer)));
    return true;
  };
  restock();
  const Table options = Table::make({{"title"_n, sign(mart.type())}, {"items"_n, entries}, {"shop"_n, true}});
  then.browse(made<ItemCounter, Table>, options, [&](const Values& picked) {
    if (const size_t at = picked[0].integer() - 1; at < offers.size()) buy(then, mart, offers[at]);
    return restock();
  });
}

void MartMenu::buy(Dialogue& then, Mart& mart, const Mart::Offer& offer) {
  const std::string name = then.data().itemName(offer.item);
  int count = 1;
  if (mart.type() != Mart::BARGAIN) {
    count = then.howMany(clerkSays(then, mart.type(), "HowMany", Strings::source("How many?")), Bag::STACK, offer.price)
                .value_or(0);
    const std::string total = std::to_string(int64_t{offer.price} * count);
    if (count == 0 ||
        !then.ask(clerkSays(then, mart.type(), "FinalPrice", Strings::source("{NUM} {STRBUF}\nwill be ¥{NUM}."),
                            {std::to_string(count), name, total})))
      return;
  } else if (!mart.soldOut(offer) &&
             !then.ask(clerkSays(then, mart.type(), "FinalPrice", Strings::source("{STRBUF} costs\n¥{NUM}. Want it?"),
                                 {name, std::to_string(offer.price)}))) {
    return;
  }

  switch (mart.buy(offer, count)) {
    case Mart::Purchase::bought:
      return then.sayAfter("Sfx_Transaction",
                           clerkSays(then, mart.type(), "Thanks", Strings::source("Here you are.\nThank you!")));
    case Mart::Purchase::noMoney:
      return then.say(clerkSays(then, mart.type(), "NoMoney", Strings::source("You don't have\nenough money.")));
    case Mart::Purchase::noRoom:
      return then.say(clerkSays(then, mart.type(), "PackFull", Strings::source("You can't carry\nany more items.")));
    case Mart::Purchase::soldOut:
      return then.say(clerkSays(then, mart.type(), "SoldOut", Strings::source("That's sold out.")));
  }
}

void MartMenu::showPack(Dialogue& then, Mart& mart) {
  if (Bag(then.save(), then.game().data()).slots() == 0)
    return then.say(then.line("_SellNothingText", Strings::source("You have nothing\nto sell.")));
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}), [&](const Values& picked) {
    sell(then, mart, picked[0].text());
    return true;
  });
}

void MartMenu::sell(Dialogue& then, Mart& mart, const std::string& item) {
  const Table data = then.game().data();
  if (!Mart::buysFromPlayer(data, item))
    return then.say(then.line("_SellCannotBuyText", Strings::source("Sorry, I can't buy\nthat from you.")));
  const auto count = then.howMany(then.line("_SellHowManyText", Strings::source("How many?")),
                                  Bag(then.save(), data).count(item), Mart::sellingPrice(data, item, 2) / 2.0);
  if (!count) return;
  const std::string total = std::to_string(Mart::sellingPrice(data, item, *count));
  if (!then.ask(then.line("_SellPriceText", Strings::source("I can pay you\n¥{NUM}. OK?"), {total})) ||
      !mart.sell(item, *count))
    return;
  then.sayAfter("Sfx_Transaction", then.line("_SellBoughtText", Strings::source("Got ¥{NUM} for\n{STRBUF}."),
                                             {total, then.data().itemName(item)}));
}

}  // namespace kirvane::gen2
