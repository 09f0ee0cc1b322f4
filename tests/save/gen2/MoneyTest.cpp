/*
 * Checks the two purses outside the player's wallet: the mother's savings, which she spends by
 * herself, and the coin case. Her purchase is judged by the whole mom table and by where the goods
 * arrive, the PC for items or the bedroom for a doll. Purchases that cannot be made must leave the
 * savings as they were, and coin changes must stay between 0 and 9999.
 */
#include "save/gen2/CoinCase.h"
#include "save/gen2/Decorations.h"
#include "save/gen2/MomShopping.h"
#include "support/Lua.h"
#include "support/Rolls.h"

namespace kirvane::gen2 {
namespace {

// Also builds the expected tables, so both sides of a comparison are spelled from the same shape.
Save withMother(const std::string& fields) {
  return Save(literal("{ mom = { " + fields + " } }"));
}

TEST(MothersShopping, TheLadderComesFirstAndATrifleNeedsAnExactLanding) {
  // The ladder item costs 600 and moves whichItem on, while a trifle leaves whichItem alone.
  // Trigger balances go up in steps of 2300: 4600 lands on one, buys for 90 and sets the next at
  // 6900, but 4700 has passed it and only moves the trigger. At 2300 both could apply, and the
  // ladder wins.
  const struct {
    const char* before;
    std::vector<int> rolls;
    const char *after, *delivered;
  } cases[] = {
      {"savedMoney = 899", {}, "savedMoney = 899, whichItem = 0, triggerBalance = 2300", "nil"},
      {"savedMoney = 900", {}, "savedMoney = 300, whichItem = 1, triggerBalance = 2300", "{ SUPER_POTION = 1 }"},
      {"savedMoney = 2300", {}, "savedMoney = 1700, whichItem = 1, triggerBalance = 2300", "{ SUPER_POTION = 1 }"},
      {"savedMoney = 4600, whichItem = 3",
       {1},
       "savedMoney = 4510, whichItem = 3, triggerBalance = 6900",
       "{ ANTIDOTE = 1 }"},
      {"savedMoney = 4700, whichItem = 3", {}, "savedMoney = 4700, whichItem = 3, triggerBalance = 6900", "nil"},
      {"savedMoney = 4600, whichItem = 3, triggerBalance = 6900",
       {},
       "savedMoney = 4600, whichItem = 3, triggerBalance = 6900",
       "nil"},
      {"savedMoney = 230000, whichItem = 10",
       {4},
       "savedMoney = 229500, whichItem = 10, triggerBalance = 232300",
       "{ GREAT_BALL = 1 }"},
  };
  for (const auto& [before, rolls, after, delivered] : cases) {
    const Save save = withMother(before);
    const bool bought = MomShopping::tryBuy(save, {}, true, Rolls(rolls)).has_value();
    EXPECT_EQ(spelled(save.mom()), spelled(withMother(after).mom())) << before;
    EXPECT_EQ(spelled(save.pcItems()), spelled(literal(delivered))) << before;
    EXPECT_EQ(bought, !save.pcItems().absent()) << before;
  }
}

TEST(MothersShopping, ADollGoesToTheBedroomAndSheSaysSo) {
  const Save save = withMother("savedMoney = 5000000, whichItem = 9");
  const auto purchase = MomShopping::tryBuy(save, {}, true, Rolls{});
  ASSERT_TRUE(purchase);
  // Savings are capped at 999999 before the price is taken, which leaves 977199.
  EXPECT_EQ(purchase->saved, 999999 - 22800);
  EXPECT_TRUE(Decorations({}).owns(EventFlags(save), 26));
  EXPECT_THAT(MomShopping::pages(*purchase).back(), testing::HasSubstr("room"));
  EXPECT_THAT(MomShopping::pages({MomShopping::ITEMS_1[0], false}).back(), testing::HasSubstr("PC"));
}

TEST(MothersShopping, NothingIsBoughtWithoutASignalOrRoomInThePc) {
  const Save unheard = withMother("savedMoney = 4700");
  EXPECT_FALSE(MomShopping::tryBuy(unheard, {}, false));
  // Without the signal not even the trigger balance is filled in.
  EXPECT_FALSE(unheard.mom().triggerBalance());
  EXPECT_FALSE(MomShopping::tryBuy(Save(Table::make()), {}, true));

  // With two stacks of at most 99, 100 REPEL fill the PC and 99 leave a stack free. 98
  // SUPER_POTION take one more in their own stack, but 99 would need a third.
  const Table twoStacks = literal("{ gen2Field = { pcItemCap = 2 } }");
  for (const auto& [stored, fits] : {std::pair{"{ REPEL = 100 }", false},
                                     {"{ REPEL = 99 }", true},
                                     {"{ REPEL = 1, SUPER_POTION = 98 }", true},
                                     {"{ REPEL = 1, SUPER_POTION = 99 }", false}}) {
    Save save = withMother("savedMoney = 900");
    save.set("pcItems"_n, literal(stored));
    EXPECT_EQ(MomShopping::tryBuy(save, twoStacks, true).has_value(), fits) << stored;
    // A purchase that does not fit costs nothing and keeps its place on the ladder.
    EXPECT_EQ(std::pair(save.mom().savedMoney(), save.mom().whichItem()), fits ? std::pair(300, 1) : std::pair(900, 0));
  }
}

TEST(Coins, StayWithinTheCase) {
  using Change = CoinCase::Change;
  const auto holding = [](int coins) {
    return Save(literal("{ player = { coins = " + std::to_string(coins) + " } }"));
  };
  EXPECT_EQ(CoinCase::giveCoins(holding(9990), 5), (Change{9995, false}));
  // When giving, the flag is set as soon as the case is full, even if no coin is lost: 9990 and 9
  // make exactly 9999.
  EXPECT_EQ(CoinCase::giveCoins(holding(9990), 9), (Change{9999, true}));
  // A plain sum would overflow int here, so the limit has to be applied without it.
  EXPECT_EQ(CoinCase::giveCoins(holding(9990), INT32_MAX), (Change{9999, true}));
  EXPECT_EQ(CoinCase::takeCoins(holding(30), 30), (Change{0, false}));
  // When taking, the flag tells of a shortfall; taking exactly what is held does not set it.
  EXPECT_EQ(CoinCase::takeCoins(holding(30), 50), (Change{0, true}));
  EXPECT_EQ(CoinCase::checkCoins(holding(50), 49), 0);
  EXPECT_EQ(CoinCase::checkCoins(holding(50), 50), 1);
  EXPECT_EQ(CoinCase::checkCoins(holding(50), 51), 2);
  EXPECT_TRUE(CoinCase::canAfford(holding(50), 50) && !CoinCase::canAfford(holding(50), 51));

  const Save nobody(Table::make());
  // Without a player nothing is given, and no player table is created on the way.
  EXPECT_EQ(CoinCase::giveCoins(nobody, 20000), Change());
  EXPECT_EQ(CoinCase::takeCoins(nobody, 1), Change());
  EXPECT_TRUE(nobody.empty());
}

}  // namespace
}  // namespace kirvane::gen2
