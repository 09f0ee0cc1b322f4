/*
 * Plays the scenes of BRACKWELL and CORRIE through button presses and checks where people end up,
 * what is said and what it costs. The usual course is to enter a map at a cell and facing, step or
 * press a button, then compare the spoken text, the position and the save. The save lasts through
 * a test, so later steps build on the flags, money and items left by earlier ones.
 */
#include "kirvane/Save.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::ElementsAre;
using testing::HasSubstr;

struct BrackwellTest : StoryTest {
  // Plays on a step at a time. Neither of the two may ever stand in a wall, or on the other.
  void followCarefully(int guideIndex) {
    // The limit ends a scene that hangs. A failed ASSERT leaves this helper but not the test that
    // called it.
    for (int i = 0; i < 6000 && !isIdle(); i++) {
      // When the top of the stack has labels, a choice is open and b answers it; anything else is
      // moved on with a.
      press(lua("return game.stack:top().labels").absent() ? Button::a : Button::b);
      const Cell player = world.player().cell(), guide = world.npcByIndex(guideIndex).cell();
      ASSERT_TRUE(world.map().isWalkableCell(player) && world.map().isWalkableCell(guide)) << where();
      ASSERT_NE(player, guide) << where();
    }
  }
  int money() const { return Save(save()).money(); }
};

TEST_F(BrackwellTest, WhoeverLeavesWithoutTheBadgeIsWalkedToTheGym) {
  for (const Cell cell : {Cell{35, 17}, {36, 17}, {37, 18}, {37, 19}}) {
    enter("BRACKWELL_CITY", cell, right);
    // Entering puts the player on the cell without a step, so the end of a step is reported by
    // hand.
    lua("ow:onStepComplete()");
    followCarefully(5);
    EXPECT_EQ(where(), "BRACKWELL_CITY 11,18 right");
    EXPECT_EQ(world.npcByIndex(5).cell(), (Cell{35, 16}));
  }
  // The guide stands at 35,16. Spoken to from the left he leads the way at once, from the right he
  // just points.
  enter("BRACKWELL_CITY", {34, 16}, right);
  pressA();
  EXPECT_EQ(where(), "BRACKWELL_CITY 11,18 right");
  enter("BRACKWELL_CITY", {36, 16}, left);
  EXPECT_THAT(pressA(), testing::EndsWith("This way!"));

  setFlags({"EVENT_ROWDEN_BEATEN"});
  enter("BRACKWELL_CITY", {36, 18}, right);
  // This step lands on 37,18, one of the cells that set off the walk above; with the flag set
  // nothing happens.
  EXPECT_EQ(stepTo(right), "");
}

TEST_F(BrackwellTest, WhoeverHasNotSeenTheMuseumIsWalkedThereFromAnySide) {
  for (const Direction side : DIRECTIONS) {
    // The player stands next to the guide and faces him: for left that is 26,17, looking right.
    const Cell guide{27, 17}, beside = guide.toward(side);
    enter("BRACKWELL_CITY", beside, beside.directionTo(guide));
    press(Button::a);
    followCarefully(3);
    EXPECT_EQ(where(), "BRACKWELL_CITY 14,8 up");
    EXPECT_EQ(world.npcByIndex(3).cell(), guide);
  }
}

TEST_F(BrackwellTest, TheRopeHoldsUntilATicketIsPaid) {
  struct Case {
    int money;
    const char *answer, *says, *stands;
  };
  // The ticket costs 50, so 49 is one short. The paid case has to come last, because the checks
  // after the loop need the money spent and the way open.
  for (const Case& c :
       {Case{50, "n", "Another time", "10,5"}, Case{49, "y", "a button", "10,5"}, Case{50, "y", "thank you", "10,4"}}) {
    Save(save()).money(c.money);
    enter("BRACKWELL_MUSEUM", {10, 5}, up);
    EXPECT_THAT(stepTo(up, c.answer), HasSubstr(c.says));
    EXPECT_THAT(where(), HasSubstr(c.stands));
  }
  EXPECT_EQ(money(), 0);
  EXPECT_EQ(stepTo(left), "");
  // From this side the clerk is met at the counter, where the talk is about something else than
  // the ticket.
  enter("BRACKWELL_MUSEUM", {13, 4}, left);
  EXPECT_THAT(pressA("n"), HasSubstr("Tree sap"));
}

TEST_F(BrackwellTest, TheBonesAreShownFromBelowOnly) {
  enter("BRACKWELL_MUSEUM", {2, 4}, up);
  EXPECT_THAT(pressA(), HasSubstr("PLUMERON"));
  // The cell ahead of the next position is solid, so the bones are looked at from 2,7.
  EXPECT_FALSE(world.map().isWalkableCell({2, 6}));
  enter("BRACKWELL_MUSEUM", {2, 7}, up);
  EXPECT_THAT(pressA(), HasSubstr("SCUTTLOR"));
  EXPECT_THAT(talkTo("MUSEUM_CLERK"), HasSubstr("Round to the counter"));
}

TEST_F(BrackwellTest, NoButtonCutsTheSingerShort) {
  enter("BRACKWELL_VOSKCENTER", {4, 4}, up);
  press(Button::a);
  // Lets the text run out without a press, so that the count below starts at the song.
  for (int i = 0; i < 1000 && lua("return game.stack:top().done").isFalse(); i++) step();
  int presses = 0;
  for (; presses < 1000 && !isIdle(); presses++) press(Button::b);
  // If b could skip the song, a few presses would bring the game back to idle.
  EXPECT_GT(presses, 30);
  EXPECT_TRUE(isIdle());
  EXPECT_TRUE(lua("return ow.bramblitBrennockSleepScene").absent());
}

TEST_F(BrackwellTest, TheFishCostsNothingUnlessItIsHandedOver) {
  enter("CORRIE_VOSKCENTER", {8, 4}, right);
  // One short of the price of 500.
  Save(save()).money(499);
  EXPECT_THAT(pressA(), HasSubstr("credit"));
  Save(save()).money(500);
  EXPECT_THAT(pressA("n"), HasSubstr("another one"));
  // The answers are used in order: yes to the purchase, no to the question that follows.
  EXPECT_THAT(pressA("yn"), HasSubstr("FINNOCK joins"));
  EXPECT_THAT(pressA(), HasSubstr("No refunds"));
  EXPECT_EQ(money(), 0);
  EXPECT_EQ(Save(save()).party().length(), 1);
}

TEST_F(BrackwellTest, TheCollectorFightsFirstAndThenTakesTheOtherFossil) {
  struct Case {
    Cell from;
    const char* fossil;
    Cell collectorEnds;
  };
  addMonster("KINDLET", 15);
  for (const Case& c : {Case{{12, 7}, "SHELL_FOSSIL", {13, 7}}, Case{{13, 7}, "FROND_FOSSIL", {12, 7}}}) {
    // Takes back what the first round left in the save, or the second would find no trainer to
    // fight and no fossils.
    lua("game.save.flags, game.save.objectToggles, game.save.defeatedTrainers = {}, {}, {}");
    battles.clear();
    enter("CORRIE_DEEPS", {13, 9}, up);
    stepTo(up);
    EXPECT_EQ(battles.size(), 1);
    enter("CORRIE_DEEPS", c.from, up);
    // Neither refusing nor a full bag may use up the choice; the third attempt gets the fossil.
    pressA("n");
    fillBag();
    EXPECT_THAT(pressA(), HasSubstr("Make room"));
    emptyBag();
    EXPECT_THAT(pressA(), HasSubstr("the nice one"));
    EXPECT_EQ(held(c.fossil), 1);
    EXPECT_FALSE(present("CORRIE_SHELL_FOSSIL") || present("CORRIE_FROND_FOSSIL"));
    // The collector goes to the cell below the other fossil: the player takes one from 12,7, he
    // ends at 13,7, and the reverse.
    EXPECT_EQ(world.npcByIndex(1).cell(), c.collectorEnds);
    EXPECT_THAT(talkTo("CORRIE_DEEPS_FOSSIL_TRAINER"), HasSubstr("EMBERHOLM"));
    EXPECT_EQ(battles.size(), 1);
  }
}

}  // namespace
}  // namespace kirvane
