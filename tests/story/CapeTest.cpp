// The cape city and what lies around it.
#include "kirvane/Growth.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "story/StoryTest.h"
#include "story/cape/BikeShopWindow.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

struct CapeTest : StoryTest {
  CapeTest() { addMonster("KINDLET", 20); }
};

TEST_F(CapeTest, TheRivalWaitsAtTheBridgeUntilHeIsBeaten) {
  // Leaves out what the world does after a battle, so that what follows a defeat here comes from
  // the scene itself.
  lua("function ow:afterBattle() end");
  for (const int x : {20, 21})
    for (const char* result : {"lose", "win"}) {
      // Each round starts without flags, or the win on the first cell would keep the rival from
      // showing up on the second.
      lua("game.save.flags = {}");
      battles.clear();
      battleResult = result;
      enter("MERROW_CITY", {x, 7});
      const std::string said = stepTo(up);
      EXPECT_THAT(battles, ElementsAre("OPP_TULM1 7"));
      // He is gone after either result, but only a win makes him speak of TAVISH and sets the
      // flag.
      EXPECT_EQ(said.find("TAVISH") != said.npos, battleResult == "win");
      EXPECT_EQ(flag("EVENT_MERROW_TULM_BEATEN"), battleResult == "win");
      EXPECT_FALSE(present("MERROW_TULM"));
    }
  // The last round was a win and its flag still stands, so the bridge is free.
  enter("MERROW_CITY", {20, 7});
  EXPECT_EQ(stepTo(up), "");
}

TEST_F(CapeTest, TheThiefKeepsTheMachineWhileTheBagIsFullAndThenMovesTheGuard) {
  fillBag();
  enter("MERROW_CITY", {29, 7});
  stepTo(right);
  EXPECT_THAT(battles, ElementsAre("OPP_CORVAX 5"));
  // The battle is won, but with no room for the machine both the thief and the guard stay.
  EXPECT_TRUE(present("MERROW_THIEF") && present("MERROW_GUARD_2"));
  // Stepping off and back on must not start the battle again.
  stepTo(left);
  EXPECT_EQ(stepTo(right), "");
  emptyBag();
  talkTo("MERROW_THIEF");
  // Still the one battle from before: this talk just hands over the machine.
  EXPECT_EQ(battles.size(), 1u);
  EXPECT_EQ(held("TM_DIG"), 1);
  EXPECT_TRUE(!present("MERROW_THIEF") && !present("MERROW_GUARD_2") && present("MERROW_GUARD_1"));
}

TEST_F(CapeTest, TheCavesGuardLeavesForAChampion) {
  enter("MERROW_CITY", {5, 5});
  EXPECT_TRUE(present("MERROW_CAVE_GUARD"));
  setFlags({"EVENT_CHAMPION_TULM_BEATEN"});
  // Entered again after the flag is set, since the test looks at the map as it is found on
  // arrival.
  enter("MERROW_CITY", {5, 5});
  EXPECT_FALSE(present("MERROW_CAVE_GUARD"));
}

TEST_F(CapeTest, TheRecruiterPaysOnceAndFightsUntilHeHasLost) {
  lua("function ow:afterBattle() end");
  // Starts below the recruiter and steps into his view, giving back what was said.
  const auto cross = [&] {
    enter("BRIDGE_ROAD", {10, 16});
    return stepTo(up);
  };
  fillBag();
  // The prize comes before the battle, so a full bag stops the scene before anyone fights.
  EXPECT_THAT(cross(), HasSubstr("no room"));
  EXPECT_THAT(battles, IsEmpty());
  emptyBag();
  battleResult = "lose";
  EXPECT_THAT(cross(), AllOf(HasSubstr("GOLD PEBBLE"), HasSubstr("Join us"), Not(HasSubstr("Two years"))));
  // After a defeat the crossing stays quiet, with the recruiter unbeaten; talking to him starts
  // the second battle.
  EXPECT_EQ(cross(), "");
  battleResult = "win";
  EXPECT_THAT(talkTo("BRIDGE_ROAD_RECRUITER"), testing::StartsWith("Two years"));
  talkTo("BRIDGE_ROAD_RECRUITER");
  // One lost and one won. The talk after the win adds neither a battle nor a second pebble.
  EXPECT_EQ(battles.size(), 2u);
  EXPECT_EQ(held("GOLD_PEBBLE"), 1);
}

TEST_F(CapeTest, TheInventorIsLeftInHisMachineAndThenLetOut) {
  enter("TAVISHS_HOUSE", {6, 4}, down);
  const Entity monster = world.npcByIndex(1);
  EXPECT_THAT(pressA("n"), HasSubstr("Oh, do!"));
  // Saying no changes the words but not the outcome: the monster still goes to its place at 6,2.
  EXPECT_EQ(monster.cell(), (Cell{6, 2}));
  // Leaving halfway undoes the visit. The machine gives just its idle text until the monster has
  // been spoken to again.
  enter("CAPE_ROAD", {23, 5});
  enter("TAVISHS_HOUSE", {1, 5}, up);
  EXPECT_THAT(pressA(), HasSubstr("MAYBE"));
  talkTo("TAVISH_MONSTER");
  pressA();
  EXPECT_TRUE(flag("EVENT_MET_KEEPER"));
  EXPECT_EQ(world.npcByIndex(2).cell(), (Cell{4, 4}));

  // With a full bag no ticket changes hands, and the guard in MERROW_CITY stays until it does.
  fillBag();
  talkTo("TAVISH_RESTORED");
  enter("MERROW_CITY", {20, 12});
  EXPECT_TRUE(present("MERROW_GUARD_2"));
  emptyBag();
  enter("TAVISHS_HOUSE", {2, 6});
  // The second talk must not give a second ticket.
  for (int talks = 0; talks < 2; talks++) talkTo("TAVISH_RESTORED");
  EXPECT_EQ(held("SHIP_TICKET"), 1);
  enter("MERROW_CITY", {20, 12});
  EXPECT_FALSE(present("MERROW_GUARD_2"));

  enter("CAPE_ROAD", {23, 5});
  enter("BRIDGE_ROAD", {10, 12});
  EXPECT_FALSE(present("BRIDGE_ROAD_RECRUITER"));
  enter("TAVISHS_HOUSE", {1, 5}, up);
  EXPECT_TRUE(present("TAVISH_AT_EASE") && world.npcs().length() == 1);
  // Confirms its way through what the machine shows, then backs out with b; both loops are bounded
  // so that a stuck menu fails the test instead of hanging it.
  for (int presses = 0; presses < 300; presses++) press(Button::a);
  for (int presses = 0; presses < 900 && !isIdle(); presses++) press(Button::b);
  EXPECT_TRUE(isIdle() && Save(save()).seen().get("NUBBET"_n).truthy());
}

TEST_F(CapeTest, ATicketWithoutTheFlagsBringsTheInventorBack) {
  // The ticket flag stands alone here, without those that normally come before it. Entering the
  // house has to fill in the missing one and show the restored inventor, not the monster.
  setFlags({"EVENT_GOT_SHIP_TICKET"});
  enter("TAVISHS_HOUSE", {2, 6});
  EXPECT_TRUE(present("TAVISH_RESTORED") && !present("TAVISH_MONSTER") && flag("EVENT_MET_KEEPER_RESTORED"));
}

TEST_F(CapeTest, NoMoneyBuysTheBicycleButTheVoucherDoes) {
  Save(save()).money(999999);
  enter("MERROW_BIKE_SHOP", {6, 4}, up);
  EXPECT_THAT(pressA(), AllOf(HasSubstr("pocket money"), HasSubstr("inherited")));
  // Presses on until the shop window itself is on top, so its footer can be read.
  for (int presses = 0; presses < 500 && !objectOf<BikeShopWindow>(stack().top()); presses++) press(Button::a);
  EXPECT_EQ(lua("return table.concat(game.stack:top().footer, ' ')").text(), "Shall I wrap it, or will you ride?");
  // Moves to the second row, whose answer must differ from the refusal of the first.
  press(Button::down);
  EXPECT_THAT(pressA(), Not(HasSubstr("pocket money")));

  hand("BIKE_VOUCHER");
  fillBag();
  pressA();
  // The difference checks both counts at once: voucher kept and no bicycle is 1 - 0, while having
  // both or neither would give 0.
  EXPECT_EQ(held("BIKE_VOUCHER") - held("BICYCLE"), 1);
  emptyBag();
  lua("game.save.flags = {}");
  pressA();
  EXPECT_EQ(held("BICYCLE") - held("BIKE_VOUCHER"), 1);
  EXPECT_THAT(pressA(), HasSubstr("How does she ride"));
}

TEST_F(CapeTest, EveryGateTurnsThePlayerBackUntilOneGuardHasHadTheCheapestDrink) {
  struct Case {
    const char* gate;
    Cell from;
    Direction way;
  };
  const Case gates[] = {{"OSTMERE_NORTH_GATE", {4, 2}, down},
                        {"OSTMERE_SOUTH_GATE", {3, 3}, up},
                        {"OSTMERE_WEST_GATE", {2, 4}, right},
                        {"OSTMERE_EAST_GATE", {3, 3}, left}};
  for (const Case& c : gates) {
    enter(c.gate, c.from);
    // Without a drink the guard speaks and the player ends up on the cell he came from.
    EXPECT_THAT(stepTo(c.way), HasSubstr("until my break")) << c.gate;
    EXPECT_EQ(world.player().cell(), c.from) << c.gate;
  }
  hand("LEMONADE");
  hand("SODA_POP", 2);
  for (const Case& c : gates) {
    enter(c.gate, c.from);
    // The array decays to a pointer to its first element, so this expects words at the first gate
    // and silence at the other three.
    EXPECT_EQ(stepTo(c.way).empty(), &c != gates);
    EXPECT_EQ(world.player().cell(), c.from.toward(c.way)) << c.gate;
  }
  EXPECT_THAT(talkTo("OSTMERE_EAST_GUARD"), HasSubstr("Still on my break"));
  // One SODA_POP of two is gone and the LEMONADE is untouched: a single drink, the cheaper one,
  // opened all four gates.
  EXPECT_TRUE(held("LEMONADE") == 1 && held("SODA_POP") == 1);
}

TEST_F(CapeTest, TheBadgeExplainerAsksAgainAfterEachBadge) {
  enter("MERROW_BADGE_HOUSE", {5, 2}, down);
  // Gives back the list as soon as it is on top, without a press if it already is, and null when
  // 900 presses do not bring it up.
  const auto untilTheList = [&] {
    for (int presses = 0; presses < 900 && !objectOf<ListMenu>(stack().top()); presses++) press(Button::a);
    return objectOf<ListMenu>(stack().top());
  };
  ASSERT_TRUE(untilTheList());
  press(Button::down);
  press(Button::a);
  EXPECT_THAT(lua("return game.stack:top().pages[1][1]").text(), HasSubstr("Traded"));
  // The list is taken down while the explanation shows, not left lying beneath it.
  EXPECT_EQ(stack().count(), 2);
  ASSERT_TRUE(untilTheList());
  // The list comes back with its cursor on the entry chosen before; the index counts from zero.
  EXPECT_EQ(untilTheList()->index(), 1);
  press(Button::b);
  EXPECT_THAT(playOn(), HasSubstr("always in"));
}

TEST_F(CapeTest, TheFourthAndSeventhDecoysAreGrownOnes) {
  enter("POWER_PLANT", {4, 14});
  for (const char* decoy : {"POWER_PLANT_DECOY_2", "POWER_PLANT_DECOY_3"}) talkTo(decoy);
  // Neighbouring decoys differ in both species and level, so a mix-up between them would show
  // here.
  EXPECT_THAT(battles, ElementsAre("FUSELET 40", "FUSEBOLD 43"));
  EXPECT_TRUE(flag("EVENT_POWER_PLANT_DECOY_3_BEATEN") && !present("POWER_PLANT_DECOY_3"));
}

struct DayCareTest : StoryTest {
  DayCareTest() {
    addMonster("PECKIT", 10);
    enter("DAY_CARE", {2, 4}, up);
  }
  // A second monster is needed because the last one cannot be left. The result refers to the
  // record in the save, so later changes to the boarder can be read through it.
  Monster board() {
    addMonster("KINDLET", 20);
    EXPECT_THAT(pressA(), HasSubstr("Which is it"));
    return Monster(save().table("daycare"_n).get("mon"_n));
  }
  // Nobody walks: one step is worth one point of experience, so the counter is set to the points
  // still missing for the level.
  void walkUntilLevel(const Monster& boarder, int level) {
    save().table("daycare"_n).set("steps"_n, Growth(data(), boarder.speciesIn(data())).expFor(level) - boarder.exp());
  }
};

TEST_F(DayCareTest, TheFeeCountsFromTheLevelThatWasLeftHoweverOftenOneAsks) {
  EXPECT_THAT(pressA(), HasSubstr("only one"));
  const Monster boarder = board();
  const int hpBefore = boarder.maxHp();
  EXPECT_EQ(Save(save()).party().length(), 1);
  // The fee is 100 plus 100 for each level gained: none gained costs 100, three from 10 to 13 cost
  // 400.
  EXPECT_THAT(pressA("n"), AllOf(HasSubstr("PECKIT has barely"), HasSubstr("¥100.")));
  walkUntilLevel(boarder, 13);
  // Worked out before the boarder is fetched, because the stored record is removed then.
  const Value exp = lua("return game.save.daycare.mon.exp + game.save.daycare.steps");
  EXPECT_THAT(pressA("n"), AllOf(HasSubstr("3 levels"), HasSubstr("¥400.")));
  Save(save()).money(399);
  EXPECT_THAT(pressA(), HasSubstr("a little short"));
  // Asking must leave the stored level alone, or the next fee would be counted from 13 instead of
  // 10.
  EXPECT_EQ(boarder.level(), 10);

  Save(save()).money(400);
  pressA();
  // The same record returns, placed behind the KINDLET that stayed, and the boarding entry is
  // cleared.
  EXPECT_TRUE(Save(save()).party().at(2).is(boarder) && save().get("daycare"_n).absent());
  EXPECT_EQ(std::tuple(boarder.level(), boarder.exp(), Save(save()).money()), std::tuple(13, exp.integer(), 0));
  EXPECT_TRUE(boarder.hp() == boarder.maxHp() && boarder.maxHp() > hpBefore);
}

TEST_F(DayCareTest, AFullPartyLeavesTheBoarderAndTheMoney) {
  board();
  // Five more and the KINDLET make a party of six, which leaves no place for the boarder.
  for (int more = 0; more < 5; more++) addMonster("NIBBIN", 3);
  EXPECT_THAT(pressA(), HasSubstr("six with you"));
  EXPECT_FALSE(save().get("daycare"_n).absent());
}

TEST_F(DayCareTest, NobodyComesBackWeakerThanAModsCurveOrCapMadeThem) {
  // Level 40 with 1000 points and level 120 with 9000000 are pairs that working out the level
  // again, or capping it, could lower. Both must come back exactly as they went in.
  for (const auto& [level, exp] : {std::pair(40, 1000), std::pair(120, 9000000)}) {
    Monster boarder = Kirvane::make(data(), "NIBBIN", 5);
    boarder.level(level);
    boarder.exp(exp);
    save().set("daycare"_n, Table::make({{"mon"_n, boarder}, {"steps"_n, 0}}));
    pressA();
    EXPECT_TRUE(save().get("daycare"_n).absent());
    EXPECT_EQ(std::pair(boarder.level(), boarder.exp()), std::pair(level, exp));
  }
}

}  // namespace
}  // namespace kirvane
