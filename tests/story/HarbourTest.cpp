// The harbour city, its gym and its ship.
#include "core/Data.h"
#include "kirvane/Save.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::ElementsAre;
using testing::HasSubstr;

struct HarbourTest : StoryTest {
  HarbourTest() { addMonster("KINDLET", 20); }

  // Steps off the ship and returns any text shown. The player ends on the dock at 14,2 or, once
  // the captain's gift makes the ship sail, in the city at 18,29.
  std::string goAshore() {
    enter("SS_CORVELLE_CORRIDOR", {15, 0}, up);
    return stepTo(up);
  }
  // Reads the blocks from the game data rather than the save, so a change made for one save would
  // remain until something puts the blocks back.
  std::string dockBlocks() { return lua("return table.concat(game.data.maps.DUNHAVEN_DOCK.blocks, ' ')").text(); }
  // The 15 bins stand in five columns of three, two cells apart, numbered down each column. Bin 7
  // gives column 2 and row 1, so the player is placed at 5,10.
  std::string search(int can) {
    world.player().place({1 + can / 3 * 2, 8 + can % 3 * 2});
    return pressA();
  }
  // A lock without a bin yields -1, which matches no bin and also fails the check for an even
  // number.
  int hiddenIn(const Name& lock) { return save().table("trashPuzzle"_n).get(lock).integer(-1); }
};

TEST_F(HarbourTest, TheSailorLetsOnlyATicketPassAndOnlyWhileTheShipIsThere) {
  struct Case {
    const char *change, *says, *ends;
  };
  for (const Case& c :
       {Case{"", "no ticket", "18,29"}, Case{"game.save.inventory.SHIP_TICKET = 1", "Mind the gap", "18,30"},
        Case{"game.save.flags.EVENT_SHIP_HAS_SAILED = true", "She's sailed", "18,29"}}) {
    // Changes add up over the cases: in the third the player still holds the ticket, so the sailed
    // ship must outweigh it.
    lua(c.change);
    enter("DUNHAVEN_CITY", {18, 29});
    EXPECT_THAT(stepTo(down), HasSubstr(c.says));
    EXPECT_THAT(where(), HasSubstr(c.ends));
  }
  // Coming back up from the pier crosses the sailor's cell without being stopped, even though the
  // ship has sailed.
  enter("DUNHAVEN_CITY", {18, 31});
  EXPECT_EQ(stepTo(up), "");
}

TEST_F(HarbourTest, TheRivalOnDeckComesToEitherCell) {
  for (const int x : {36, 37}) {
    lua("game.save.flags = {}");
    enter("SS_CORVELLE_2F", {x, 10});
    EXPECT_EQ(stepTo(up), "");
    EXPECT_THAT(stepTo(up), HasSubstr("CUT master"));
    // The rival stops in a different place for each column, so from 36 the player looks up at him
    // and from 37 to the left.
    EXPECT_EQ(world.player().facing(), x == 36 ? up : left);
    EXPECT_FALSE(present("SS_CORVELLE_TULM"));
  }
  EXPECT_THAT(battles, ElementsAre("OPP_TULM2 1", "OPP_TULM2 1"));
}

TEST_F(HarbourTest, EachGiftWaitsForRoomAndComesOnce) {
  struct Case {
    const char *map, *giver, *item;
  };
  for (const Case& c : {Case{"SS_CORVELLE_CAPTAINS_CABIN", "SS_CORVELLE_CAPTAIN", "HM_CUT"},
                        Case{"DUNHAVEN_FAN_CLUB", "FAN_CLUB_CHAIRMAN", "BIKE_VOUCHER"},
                        Case{"DUNHAVEN_ROD_HOUSE", "DUNHAVEN_ROD_GIVER", "OLD_ROD"},
                        Case{"FENMARK_ROD_HOUSE", "FENMARK_ANGLER", "GOOD_ROD"},
                        Case{"PIER_ROAD_ROD_HOUSE", "PIER_ROAD_ANGLERS_BROTHER", "SUPER_ROD"}}) {
    enter(c.map, {2, 5});
    fillBag();
    talkTo(c.giver);
    talkTo(c.giver, "n");
    EXPECT_EQ(held(c.item), 0) << c.item;
    emptyBag();
    EXPECT_THAT(talkTo(c.giver), HasSubstr(Data(data()).itemName(c.item)));
    talkTo(c.giver);
    EXPECT_EQ(held(c.item), 1) << c.item;
  }
}

TEST_F(HarbourTest, TheShipSailsBehindTheCaptainsGiftAndIsBackForANewGame) {
  const std::string moored = dockBlocks();
  goAshore();
  EXPECT_EQ(where(), "DUNHAVEN_DOCK 14,2 up");
  setFlags({"EVENT_GOT_HM_CUT"});
  // Having the gift and standing on the dock is not enough; the ship sails only when the player
  // comes ashore from it.
  enter("DUNHAVEN_DOCK", {14, 0});
  EXPECT_FALSE(flag("EVENT_SHIP_HAS_SAILED"));
  goAshore();
  EXPECT_EQ(where(), "DUNHAVEN_CITY 18,29 up");
  EXPECT_NE(dockBlocks(), moored);

  lua("game.save.flags = {}");
  // Entering the dock with cleared flags must restore the blocks that the departure changed.
  enter("DUNHAVEN_DOCK", {14, 0});
  EXPECT_EQ(dockBlocks(), moored);
}

TEST_F(HarbourTest, OnlyAModsTrueLetsThePlayerStayOnTheEmptyDock) {
  setFlags({"EVENT_SHIP_HAS_SAILED"});
  hooks->wrap("map.occupancy_allowed",
              lua("return function(next, _, asked) tell(asked.reason .. asked.x) return answer end"));
  // In Lua 1 is truthy but not equal to true, and it must not count as permission. The hook never
  // calls next, so its answer alone decides.
  for (const auto& [answer, ends] :
       {std::pair("1", "DUNHAVEN_CITY 18,29 up"), std::pair("true", "DUNHAVEN_DOCK 14,0 down")}) {
    lua(std::string("answer = ") + answer);
    enter("DUNHAVEN_DOCK", {14, 0});
    playOn();
    EXPECT_EQ(where(), ends);
    EXPECT_EQ(told(), "ss_corvelle_departed14");
  }
  EXPECT_TRUE(world.map().isWaterCell({14, 4}));
}

TEST_F(HarbourTest, TwoBinsSideBySideOpenTheGymsDoorForThatSaveAlone) {
  enter("DUNHAVEN_CITY", {18, 12});
  enter("DUNHAVEN_GYM", {4, 14}, up);
  // One past the right bin, wrapped from 14 to 0, is sure to be wrong.
  EXPECT_THAT(search((hiddenIn("first"_n) + 1) % 15), HasSubstr("No switch"));
  // Five rounds press the first bin again in place of the second, which shuts the lock and picks
  // bins anew; the sixth presses the right one.
  for (int round = 0; round < 6; round++) {
    const int first = hiddenIn("first"_n);
    EXPECT_EQ(first % 2, 0);
    search(first);
    const int second = hiddenIn("second"_n);
    // Turns bin numbers into column and row, where side by side means one step. Bins 4 and 7
    // become 1,1 and 2,1.
    EXPECT_EQ((Cell{first / 3, first % 3}.stepsTo({second / 3, second % 3})), 1);
    EXPECT_FALSE(world.map().isWalkableCell({4, 4}));
    EXPECT_THAT(search(round < 5 ? first : second), HasSubstr(round < 5 ? "has shut" : "rumbles open"));
  }
  EXPECT_TRUE(world.map().isWalkableCell({4, 4}));
  // The door must follow the flag in both directions on entry, or one save's open door would show
  // up in another.
  for (const bool opened : {false, true}) {
    save().table("flags"_n).set("EVENT_DUNHAVEN_SECOND_LOCK_OPEN"_n, opened);
    enter("DUNHAVEN_GYM", {4, 14});
    EXPECT_EQ(world.map().isWalkableCell({4, 4}), opened);
  }
}

TEST_F(HarbourTest, TheFansAnswerEachOtherInTurn) {
  enter("DUNHAVEN_FAN_CLUB", {2, 6});
  // What a fan says depends on who spoke before: OWL answers LAMB with porridge, but talks of the
  // crossword when asked twice. The order of the pairs is therefore the test.
  for (const auto& [fan, says] :
       {std::pair("LAMB", "softest"), std::pair("OWL", "porridge"), std::pair("OWL", "crossword"),
        std::pair("LAMB", "knit"), std::pair("LAMB", "softest")})
    EXPECT_THAT(talkTo(std::string("FAN_CLUB_") + fan + "_FAN"), HasSubstr(says));
}

}  // namespace
}  // namespace kirvane
