/*
 * Plays the city's scenes, from lifts, coins and prizes to drinks, guards and the hideout, and
 * checks the lines said together with the money, coins, items and flags left behind. A scene with
 * a menu goes through openList, which presses A until a list is up, then pickRow, then playOn for
 * the rest of the talk. Coins and money are set through own() just before the purchase they are
 * meant for. Within a test the save carries over from step to step, so many checks depend on the
 * ones before them.
 */
#include "core/GameVersion.h"
#include "story/StoryTest.h"
#include "support/TestSession.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using enum Direction;

class BigCity : public StoryTest {
 public:
  BigCity() { addMonster("KINDLORN", 30); }
  Save own() const { return Save(save()); }

  void standAt(const std::string& map, Cell cell) {
    enter(map, cell);
    world.player().face(up);
  }
  // Presses A until a list is up, and gives its rows.
  std::vector<std::string> openList() {
    // Presses nothing if a list is already on top, and gives no rows if none comes up within 1000
    // presses.
    for (int presses = 0; presses < 1000 && !objectOf<ListMenu>(stack().top()); presses++) press(Button::a);
    std::vector<std::string> labels;
    if (const ListMenu* list = objectOf<ListMenu>(stack().top()))
      for (const ListMenuItem& item : list->items()) labels.push_back(item.label());
    return labels;
  }
  void pickRow(int row) {
    // Sets the cursor directly, counting from 1, so no arrow presses are needed.
    stack().top().set("index"_n, row);
    press(Button::a);
  }
  // Reads the car's second exit from the live map, where a ride changes it.
  std::string exitOfCar() {
    return lua("return ow.map.def.warps[2].destMap .. ' ' .. ow.map.def.warps[2].destWarp").text();
  }
};

TEST_F(BigCity, ALiftLeadsBackUntilItIsRidden) {
  standAt("TESSOCH_STORE_3F", {1, 1});
  stepTo(up);
  ASSERT_EQ(world.map().id(), "TESSOCH_STORE_ELEVATOR");
  EXPECT_EQ(exitOfCar(), "TESSOCH_STORE_3F 1");
  // These four moves lead from the car's door to its panel.
  for (const Direction way : {up, right, right, up}) stepTo(way);

  EXPECT_THAT(openList(), ElementsAre("1F", "2F", "3F", "4F", "5F"));
  // Closing the list must leave the exit where the player came from. Picking row 1 then changes it
  // to 1F.
  press(Button::b);
  playOn();
  EXPECT_EQ(exitOfCar(), "TESSOCH_STORE_3F 1");
  openList();
  pickRow(1);
  playOn();
  EXPECT_EQ(exitOfCar(), "TESSOCH_STORE_1F 4");
}

// Accepted or not, the exit stays at 3F: picking a floor online only sends the request, and the
// refusal alone is put into words.
TEST_F(BigCity, OnlineALiftAsksTheServerForTheFloor) {
  standAt("TESSOCH_STORE_3F", {1, 1});
  stepTo(up);
  for (const Direction way : {up, right, right, up}) stepTo(way);
  TestSession server(*this);
  for (const bool accepts : {true, false}) {
    server.accepts = accepts;
    openList();
    pickRow(1);
    EXPECT_EQ(playOn(), accepts ? "" : "The elevator route is busy. Please try again.");
    EXPECT_EQ(server.sent(), "move elevator 0 TESSOCH_STORE_1F");
    EXPECT_EQ(exitOfCar(), "TESSOCH_STORE_3F 1");
  }
}

TEST_F(BigCity, ALiftSortsItsFloorsByNumberAndTheVillainsOneNeedsItsKey) {
  // B10F is there to tell sorting by number from sorting by letters, which would put it before
  // B2F. Its two exits to the lift must still give one row.
  lua("game.data.maps.HIDEOUT_B10F = { warps = { { destMap = 'HIDEOUT_ELEVATOR' }, { destMap = 'HIDEOUT_ELEVATOR' } } "
      "}");
  standAt("HIDEOUT_ELEVATOR", {3, 1});
  // The lift is entered without coming from a floor, so this is the exit it has by itself.
  EXPECT_EQ(exitOfCar(), "HIDEOUT_B1F 3");
  EXPECT_THAT(pressA(), HasSubstr("crank"));
  hand("ELEVATOR_KEY");
  EXPECT_THAT(openList(), ElementsAre("B1F", "B2F", "B4F", "B10F"));
}

// Each case but the last fails at one check and would fail at later ones too, or only just: 9990
// coins are reported as full even with no money, and 999 is one short of the price. With 9989
// coins the sale goes through and ends at 9999.
TEST_F(BigCity, TheSellerChecksTheCaseItsFullnessAndTheMoneyInThisOrder) {
  struct Case {
    bool hasCase;
    int money, coins;
    const char* said;
    int moneyAfter, coinsAfter;
  };
  enter("TESSOCH_GAME_HALL", {4, 7});
  for (const Case& c : {Case{false, 0, 0, "need a COIN CASE", 0, 0}, Case{true, 0, 9990, "is full", 0, 9990},
                        Case{true, 999, 0, "dear", 999, 0}, Case{true, 1000, 9989, "Here you are", 0, 9999}}) {
    if (c.hasCase && !held("COIN_CASE")) hand("COIN_CASE");
    own().money(c.money);
    own().coins(c.coins);
    EXPECT_THAT(talkTo("GAME_HALL_COIN_SELLER"), HasSubstr(c.said));
    EXPECT_EQ(std::pair(own().money(), own().coins()), std::pair(c.moneyAfter, c.coinsAfter));
  }
}

TEST_F(BigCity, AGuestGivesCoinsOnceAndOnlyWhereTheyFit) {
  enter("TESSOCH_GAME_HALL", {4, 7});
  EXPECT_THAT(talkTo("GAME_HALL_GENTLEMAN"), HasSubstr("no COIN CASE"));
  hand("COIN_CASE");
  // A gift refused for lack of room must not count as given, since the same gentleman has to pay
  // out once the coins are back at 0.
  own().coins(9990);
  EXPECT_THAT(talkTo("GAME_HALL_GENTLEMAN"), HasSubstr("charity"));
  own().coins(0);
  // The gentleman is asked again at the end, and that talk must add nothing to the 50.
  for (const char* guest :
       {"GAME_HALL_GENTLEMAN", "GAME_HALL_OFF_DUTY_CLERK", "GAME_HALL_ANGLER", "GAME_HALL_GENTLEMAN"})
    talkTo(guest);
  EXPECT_EQ(own().coins(), 50);
}

TEST_F(BigCity, TheStairsOpenBehindTheGuardsPosterAndAreWalledUpInANewGame) {
  const Cell stairs{17, 4};
  enter("TESSOCH_GAME_HALL", {10, 5});
  EXPECT_FALSE(world.map().isWalkableCell(stairs));
  EXPECT_THAT(world.face().get("luckySlot"_n).integer(), testing::AllOf(testing::Ge(1), testing::Le(24)));
  EXPECT_THAT(talkTo("GAME_HALL_POSTER_GUARD"), HasSubstr("the boss"));
  EXPECT_FALSE(present("GAME_HALL_POSTER_GUARD"));

  // Clearing the toggles alone must not bring the guard back, so his absence has to follow from
  // the flags as well.
  lua("game.save.objectToggles = {}");
  standAt("TESSOCH_GAME_HALL", {9, 6});
  EXPECT_FALSE(present("GAME_HALL_POSTER_GUARD"));
  stepTo(up);
  pressA();
  EXPECT_TRUE(world.map().isWalkableCell(stairs));

  // The map was opened a moment ago, and with the flags gone entering it must close the stairs
  // again.
  lua("game.save.flags = {}");
  enter("TESSOCH_GAME_HALL", {10, 5});
  EXPECT_FALSE(world.map().isWalkableCell(stairs));
}

TEST_F(BigCity, APrizeIsPaidForOnlyOnceItHasFoundRoom) {
  // The windows stand two columns apart, so window 3 is used from (6, 1). The first row is the one
  // bought.
  const auto buy = [&](int window, const char* answer) {
    standAt("TESSOCH_PRIZE_ROOM", {2 * window, 1});
    openList();
    pickRow(1);
    return playOn(answer);
  };
  standAt("TESSOCH_PRIZE_ROOM", {2, 1});
  EXPECT_THAT(pressA(), HasSubstr("required"));
  hand("COIN_CASE");
  // Covers one purchase at window 3. Neither the full bag nor the "n" may touch the 3300, and
  // after the purchase too little is left for window 1.
  own().coins(3300);
  fillBag();
  EXPECT_THAT(buy(3, "y"), HasSubstr("no room"));
  emptyBag();
  EXPECT_THAT(buy(3, "n"), HasSubstr("Just looking"));
  EXPECT_EQ(own().coins(), 3300);
  buy(3, "y");
  EXPECT_EQ(held("TM_LONG_LEAP"), 1);
  EXPECT_THAT(buy(1, "y"), HasSubstr("more coins"));

  // With the KINDLORN these five make a party of six, so the prize goes to a box and the 180 coins
  // are spent.
  for (int more = 0; more < 5; more++) addMonster("NIBBIN", 2);
  own().coins(180);
  EXPECT_THAT(buy(1, "y"), HasSubstr("BOX"));
  EXPECT_EQ(own().coins(), 0);

  // With party and boxes both full the same 180 coins must stay.
  fillPartyAndBoxes();
  own().coins(180);
  EXPECT_THAT(buy(1, "y"), HasSubstr("no room"));
  EXPECT_EQ(own().coins(), 180);
}

TEST_F(BigCity, EachEditionHasItsOwnPrizes) {
  hand("COIN_CASE");
  for (const auto& [edition, first] :
       {std::pair{"oxa", "PONDRIL L9"}, {"tulm", "PONDRIL L6"}, {"corsel", "PONDRIL L15"}}) {
    standAt("TESSOCH_PRIZE_ROOM", {2, 1});
    // Set after entering the room, so the prizes have to be looked up when the list opens. Row 4
    // is the way out and must end the talk without a word.
    GameVersion::set(edition);
    EXPECT_THAT(openList(), ElementsAre(first, testing::_, testing::_, "NO THANKS"));
    pickRow(4);
    EXPECT_THAT(playOn(), IsEmpty());
  }
}

TEST_F(BigCity, TheVendingMachineSellsUntilItIsLeft) {
  standAt("TESSOCH_STORE_ROOF", {5, 4});
  own().money(550);
  // Row 3 and one of row 1 use up the 550. Row 2 and the second try at row 1 cannot be paid for,
  // and the list must come up again after each.
  for (const int row : {3, 2, 1, 1}) {
    openList();
    pickRow(row);
  }
  openList();
  press(Button::b);
  playOn();
  EXPECT_EQ(own().money(), 0);
  EXPECT_THAT((std::array{held("FRESH_WATER"), held("SODA_POP"), held("LEMONADE")}), ElementsAre(1, 0, 1));
}

TEST_F(BigCity, TheThirstyGirlsMachineFitsWhereTheLastDrinkWas) {
  enter("TESSOCH_STORE_ROOF", {5, 4});
  // Two drinks share one slot. Giving the first leaves that slot taken, so nothing fits; giving
  // the last one frees it for the machine.
  hand("SODA_POP", 2);
  fillBag();
  EXPECT_THAT(talkTo("STORE_ROOF_GIRL"), HasSubstr("no room"));
  EXPECT_THAT(talkTo("STORE_ROOF_GIRL"), HasSubstr("HOT COALS"));
  EXPECT_EQ(held("TM_HOT_COALS"), 1);
  emptyBag();
  hand("SODA_POP");
  EXPECT_THAT(talkTo("STORE_ROOF_GIRL"), HasSubstr("had that one"));
  // A drink she has already had is not taken from the player.
  EXPECT_EQ(held("SODA_POP"), 1);
}

TEST_F(BigCity, TheKeyDropsAtTheSecondTalkAndTheLensOnlyAfterAWin) {
  // The first talk holds the fight, and the ball appears only after the second.
  enter("HIDEOUT_B4F", {13, 7});
  talkTo("HIDEOUT_KEY_GRUNT");
  EXPECT_FALSE(present("HIDEOUT_KEY_BALL"));
  talkTo("HIDEOUT_KEY_GRUNT");
  EXPECT_TRUE(present("HIDEOUT_KEY_BALL"));

  battleResult = "lose";
  talkTo("HIDEOUT_MORDECK");
  enter("HIDEOUT_B4F", {25, 4});
  EXPECT_FALSE(present("HIDEOUT_LENS_BALL"));
  battleResult = "win";
  EXPECT_THAT(talkTo("HIDEOUT_MORDECK"), HasSubstr("buying a city"));
  // Looks at the last fight only, as the grunt's and the lost one come before it.
  EXPECT_EQ(battles.back(), "OPP_MORDECK 1");
  EXPECT_FALSE(present("HIDEOUT_MORDECK"));
  EXPECT_TRUE(present("HIDEOUT_LENS_BALL"));
}

// The step left from column 5 sets off the guard, who brings the player back to column 5 at the
// counter's row: from row 10 up to 7, or from 6 up to 3. Starting at 7 there is no way to go.
TEST_F(BigCity, TheGuardsOfTheCyclingRoadCallPedestriansToTheirCounters) {
  struct Case {
    const char* gate;
    int row, top;
  };
  for (const Case& c : {Case{"MEADOW_GATE_1F", 10, 7}, Case{"MEADOW_GATE_1F", 7, 7}, Case{"CYCLING_GATE_1F", 6, 3}}) {
    enter(c.gate, {5, c.row});
    stepTo(left);
    EXPECT_EQ(world.player().cell(), (Cell{5, c.top})) << c.gate;
  }
  hand("BICYCLE");
  EXPECT_THAT(stepTo(left), IsEmpty());
}

TEST_F(BigCity, TheChiefFightsAChampionOnce) {
  enter("TESSOCH_CHIEFS_HOUSE", {3, 2});
  talkTo("TESSOCH_CHIEF");
  EXPECT_THAT(battles, IsEmpty());
  setFlags({"EVENT_CHAMPION_TULM_BEATEN"});
  EXPECT_THAT(talkTo("TESSOCH_CHIEF"), HasSubstr("last penny"));
  talkTo("TESSOCH_CHIEF");
  EXPECT_THAT(battles, ElementsAre("OPP_CHIEF 1"));
}

TEST_F(BigCity, TheDiplomaTakesEveryKindOfTheCartridgeButOne) {
  enter("TESSOCH_MANSION_3F", {2, 4});
  // The 63 kinds are made-up names, so it is their number that counts. NIBBIN makes it 64.
  lua("game.save.voskdex = { seen = {}, owned = {} } for kind = 1, 63 do game.save.voskdex.owned['KIND' .. kind] = "
      "true end");
  EXPECT_THAT(talkTo("MANSION_DESIGNER"), HasSubstr("Come back at 64."));
  lua("game.save.voskdex.owned.NIBBIN = true");
  EXPECT_THAT(talkTo("MANSION_DESIGNER"), testing::EndsWith("Here!"));
  EXPECT_THAT(talkTo("MANSION_ARTIST"), HasSubstr("four colours"));
}

}  // namespace
}  // namespace kirvane
