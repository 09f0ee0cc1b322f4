/*
 * Checks buying, selling and earning against the money and inventory of a save. Mart writes into
 * the save it is given, so each case looks for the change there as well as in the mart's answers.
 * Refused trades must leave both money and items alone.
 */
#include "inventory/Mart.h"

#include <gtest/gtest.h>

#include "base/Tables.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

// HM_CUT has no keyItem flag, yet it must be refused for sale just like KEY.
const char* const ITEMS = R"({items = {TONIC = {price = 200}, PEBBLE = {price = 25}, AIR = {price = 0},
                                       KEY = {price = 9, keyItem = true}, HM_CUT = {price = 9}}})";

TEST(Mart, SellsForMoneyAndRoomAndLeavesTheSaveAsItWasOtherwise) {
  using enum Mart::Purchase;
  const struct {
    double money;
    const char* item;
    int most, quantity;
    Mart::Purchase purchase;
    double left;
  } CASES[] = {
      {199, "TONIC", 0, 1, noMoney, 199}, {450, "TONIC", 2, 2, done, 50},
      {450, "TONIC", 2, 3, noMoney, 450}, {3'000'000'000, "PEBBLE", 99, 95, noRoom, 3'000'000'000},
      {40, "AIR", 40, 40, done, 40},      {0, "AIR", 1, 1, done, 0},
  };
  for (const auto& each : CASES) {
    SCOPED_TRACE(std::string(each.item) + " for " + std::to_string(each.money));
    Save save(literal("{inventory = {PEBBLE = 5}}"));
    save.set("money"_n, each.money);
    Mart mart(save, literal(ITEMS));
    EXPECT_EQ(mart.mostToBuy(each.item), each.most);
    const int before = save.inventory().get(Value(each.item)).integer();
    EXPECT_EQ(mart.buy(each.item, each.quantity), each.purchase);
    EXPECT_EQ(mart.money(), each.left);
    EXPECT_EQ(save.inventory().get(Value(each.item)).integer(), before + (each.purchase == done ? each.quantity : 0));
  }
}

TEST(Mart, PaysHalfOfEachRoundedDownForWhatIsNoKeyItemAndInTheBag) {
  const Save save(literal("{money = 999900, inventory = {PEBBLE = 4, KEY = 1, HM_CUT = 1, NO_SUCH = 1}}"));
  Mart mart(save, literal(ITEMS));
  for (const char* refused : {"KEY", "HM_CUT", "NO_SUCH", "TONIC"}) EXPECT_FALSE(mart.sell(refused, 1)) << refused;
  EXPECT_FALSE(mart.sell("PEBBLE", 5));
  EXPECT_EQ(mart.money(), 999900);
  EXPECT_TRUE(mart.sell("PEBBLE", 3));
  // Half of 25 is rounded down for each piece: 3 times 12 gives 36, where rounding the total would
  // give 37.
  EXPECT_EQ(mart.money(), 999936);
  EXPECT_EQ(spelled(save.inventory()), spelled(literal("{PEBBLE = 1, KEY = 1, HM_CUT = 1, NO_SUCH = 1}")));
}

TEST(Mart, EarnsWithoutALimitUnlessTheDatasetHasOne) {
  // Earning stops at the cap, but money already above it is not taken away: 700 stays 700 under a
  // cap of 500.
  for (const auto& [money, earned, constants, left] :
       std::vector<std::tuple<double, double, const char*, double>>{{999'000, 1'236, "{}", 1'000'236},
                                                                    {2'147'483'647, 1e9, "{}", 3'147'483'647},
                                                                    {700, 1'000, "{moneyCap = 500}", 700},
                                                                    {5, 1'000, "{moneyCap = 500}", 500}}) {
    Save save(literal("{}"));
    save.set("money"_n, money);
    Mart purse(save, with(literal("{}"), {{"constants"_n, literal(constants)}}));
    purse.earn(earned);
    EXPECT_EQ(purse.money(), left);
  }
}

}  // namespace
}  // namespace kirvane
