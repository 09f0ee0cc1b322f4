/*
 * Plays through the shop's menu with strings of buttons and compares footers, rows, money, bag and
 * reported sounds. A test calls open() first, which fills the save and puts a new menu on the
 * stack; press() then walks on from wherever the last press ended, read() closes a text box and
 * told() empties the record of sounds. The list lies at place 2 of the stack, with quantity and
 * question above it.
 */
#include "ui/field/ShopMenu.h"

#include "base/Tables.h"
#include "support/Lua.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

// Goes after the A or B that settles a question, since the answer is acted on only while these are
// played.
const std::string ANSWER(15, '.');

class Shop : public WidgetTest {
 protected:
  Shop() {
    game.data().set("items"_n, record(R"(TONIC = {name = 'TONIC', price = 200}, PEBBLE = {name = 'PEBBLE', price = 25},
        AIR = {name = 'AIR', price = 0}, KEY = {name = 'KEY', price = 9, keyItem = true}, HM_CUT = {price = 9})"));
    cartridgeTexts = game.data().table("text"_n);
    game.data().set("text"_n, Table::make());
  }
  void open(double money, const std::string& inventory = "", const std::string& order = "") {
    with(game.save(), {{"money"_n, money}, {"inventory"_n, record(inventory)}, {"bagOrder"_n, record(order)}});
    game.stack().init();
    Screens::push(game, "ShopMenu", {record("'TONIC', 'NO_SUCH', 'PEBBLE', 'AIR'"), teller("quit")});
  }
  // Reads the text box on top to its end.
  std::string read() {
    // The line is read after the press that closes the box, so `face` has to stay in scope until
    // then.
    const Table face = top();
    const TextBox* box = objectOf<TextBox>(face);
    if (!box) return "no text box";
    game.step();
    hear(5);
    game.stepUntil([&] { return box->done(); });
    press("A");
    return box->currentLine();
  }
  std::string footer() { return top().get("footer"_n).text(); }
  double money() { return game.save().get("money"_n).number(); }
  std::string rows() {
    std::string all;
    for (const ListMenuItem& row : objectOf<ListMenu>(top())->items()) all += row.label() + " " + *row.right() + ";";
    return all;
  }

  Table cartridgeTexts;
};

TEST_F(Shop, OffersAsManyAsTheMoneyBuys) {
  struct Case {
    int money;
    std::string buttons;
    int most;
  };
  // One press down from a quantity of 1 wraps round to the most: 450 / 200 gives 2, and 3000 / 25
  // = 120 is held to 99. A price of 0 counts like 1, so 40 buys 40, and without money the most is
  // still 1.
  for (const Case& c :
       {Case{450, "", 2}, Case{200, "", 1}, Case{3000, "d", 99}, Case{0, "dd", 1}, Case{40, "dd", 40}}) {
    SCOPED_TRACE(c.money);
    open(c.money);
    press("A" + c.buttons + "Ad");
    EXPECT_EQ(top().get("qty"_n).integer(), c.most);
  }
  open(199);
  press("AA");
  EXPECT_EQ(rows(), "TONIC ¥200;PEBBLE ¥25;AIR ¥0;");
  EXPECT_EQ(footer(), "You don't have\nenough money.");
}

TEST_F(Shop, SellsToThePlayerOnlyAfterAYes) {
  open(450);
  // The first round goes from the menu to the quantity and leaves it with B. The second starts in
  // the list, so its second A brings up the question and B says no.
  for (const std::string& backOut : std::vector<std::string>{"AAB", "AAB" + ANSWER}) {
    press(backOut);
    EXPECT_EQ(footer(), "Take your time.");
    EXPECT_EQ(money(), 450);
  }
  press("AuA");
  EXPECT_EQ(game.stack().at(2).get("footer"_n).text(), "TONIC?\nThat will be\n¥400. OK?");
  told();
  press("A" + ANSWER);
  EXPECT_EQ(read(), "Thank you!");
  EXPECT_EQ(told(), "Press_AB, Purchase, Press_AB");
  EXPECT_EQ(money(), 50);
  EXPECT_EQ(spelled(game.save().get("inventory"_n)), spelled(record("TONIC = 2")));
  EXPECT_EQ(footer(), "Take your time.");
  press("B");
  EXPECT_EQ(footer(), "Is there anything\nelse I can do?");
}

TEST_F(Shop, ARefusalEndsTheListAndCostsNothing) {
  struct Case {
    std::string inventory, buttons, lastLine;
  };
  // The bag order stays empty in these cases, yet what the inventory holds can still be picked for
  // sale.
  for (const Case& c : {Case{"TONIC = 99", "AAAA" + ANSWER, "any more items."}, Case{"", "dA", "anything to sell."},
                        Case{"KEY = 1", "dAA", "price on that."}, Case{"HM_CUT = 1", "dAA", "price on that."},
                        Case{"NO_SUCH = 1", "dAA", "price on that."}}) {
    SCOPED_TRACE(c.inventory);
    open(1000, c.inventory);
    press(c.buttons);
    EXPECT_EQ(read(), c.lastLine);
    EXPECT_EQ(game.stack().count(), 1);
    EXPECT_EQ(footer(), "Is there anything\nelse I can do?");
    EXPECT_EQ(money(), 1000);
    EXPECT_EQ(spelled(game.save().get("inventory"_n)), spelled(record(c.inventory)));
  }

  // The money drops after the yes is pressed but before it is acted on, so the price has to be
  // compared again at that moment.
  open(1000);
  press("AAAA");
  game.save().set("money"_n, 10);
  press(ANSWER);
  EXPECT_EQ(read(), "enough money.");
  EXPECT_EQ(money(), 10);
}

TEST_F(Shop, PaysHalfOfEachUnitRoundedDown) {
  // Half of 25 is rounded down to 12 before it is multiplied: three bring 36, where half of 75
  // would bring 37. AIR then adds 0 and the last PEBBLE 12, which makes 1048.
  open(1000, "PEBBLE = 4, AIR = 1", "'PEBBLE', 'AIR'");
  press("dAAuuA");
  EXPECT_EQ(game.stack().at(2).get("footer"_n).text(), "I can pay you\n¥36 for that.");
  told();
  press("A" + ANSWER);
  EXPECT_EQ(told(), "Press_AB, Purchase");
  EXPECT_EQ(rows(), "PEBBLE x1;AIR x1;");
  EXPECT_EQ(footer(), "What would you\nlike to sell?");
  press("dAAA" + ANSWER + "AAA" + ANSWER);
  EXPECT_EQ(rows(), "");
  EXPECT_EQ(money(), 1048);
}

TEST_F(Shop, SelectReordersTheBagAndASoldOutRowDropsTheMark) {
  open(0, "TONIC = 1, PEBBLE = 2, AIR = 3", "'TONIC', 'PEBBLE', 'AIR'");
  press("dA");
  told();
  press("sdds");
  EXPECT_EQ(told(), "Swap");
  EXPECT_EQ(rows(), "AIR x3;PEBBLE x2;TONIC x1;");
  EXPECT_EQ(spelled(game.save().get("bagOrder"_n)), spelled(record("'AIR', 'PEBBLE', 'TONIC'")));

  // Marks PEBBLE, then sells all three AIR, as down from 1 wraps to 3. The last Select marks row 1
  // anew; had the old mark outlived the sale, it would swap instead.
  press("usuAdAA" + ANSWER + "s");
  EXPECT_EQ(rows(), "PEBBLE x2;TONIC x1;");
  EXPECT_EQ(top().get("swapIndex"_n).integer(), 1);
}

TEST_F(Shop, SaysGoodbyeBeforeItHandsBackAndIsFreedWithItsCallbacks) {
  for (const char* buttons : {"uA", "ABB"}) {
    open(0);
    // Weak values don't keep the menu alive, so an entry that is gone proves that nothing else
    // held it.
    game.lua("kept = setmetatable({game.stack:top()}, {__mode = 'v'})");
    press(buttons);
    told();
    EXPECT_EQ(read(), "Thank you!");
    EXPECT_EQ(told(), "Press_AB, quit @0");
    for (int i = 0; i < 3; i++) collectAllGarbage();
    EXPECT_TRUE(game.lua("return kept[1]").absent());
  }
}

TEST_F(Shop, LooksAsItShouldAndSpeaksInTheCartridgesWords) {
  game.data().set("text"_n, cartridgeTexts);
  open(3000, "PEBBLE = 12, KEY = 1", "'PEBBLE', 'KEY'");
  std::vector<PixelData> pictures{frame()};
  for (const std::string& buttons : std::vector<std::string>{"AAuu", "A", "B" + ANSWER + "BdAsd"}) {
    press(buttons);
    pictures.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/shop"));
}

}  // namespace
}  // namespace kirvane
