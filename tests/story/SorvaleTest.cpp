/*
 * Plays scripted scenes on the default edition's maps. Each test places the player with `enter`,
 * shapes the save with flags, items or Lua, then steps, talks or presses A, and checks the words,
 * the final cell, the battles and the bag. The save lasts through the whole test while the map is
 * entered afresh, so the order of the steps is part of what is tested: a scene is often refused
 * first, by a full bag or a missing badge, and then tried again once the obstacle is gone.
 */
#include "kirvane/Save.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::ElementsAre;
using testing::HasSubstr;

using SorvaleTest = StoryTest;

// With a full bag the player is still led from the door to 7,5, but the parcel is not given and
// its flag stays clear. Once there is room one talk hands it over; after that neither another talk
// nor a new arrival gives a second.
TEST_F(SorvaleTest, TheClerkCallsThePlayerOverUntilTheParcelIsInTheBag) {
  setFlags({"EVENT_HAS_PARTNER"});
  fillBag();
  enter("SORVALE_MART", {8, 7}, up);
  EXPECT_THAT(playOn(), HasSubstr("WISKET mud"));
  EXPECT_EQ(where(), "SORVALE_MART 7,5 left");
  EXPECT_FALSE(flag("EVENT_PARCEL_PICKED_UP"));
  enter("SORVALE_MART", {7, 5}, left);
  EXPECT_EQ(playOn(), "") << "the game went on from a save inside";
  emptyBag();
  talkTo("SORVALE_MART_CLERK");
  EXPECT_THAT(talkTo("SORVALE_MART_CLERK"), HasSubstr("PARCEL first"));
  enter("SORVALE_MART", {8, 7}, up);
  EXPECT_EQ(playOn(), "");
  EXPECT_EQ(held("TOBRINS_PARCEL"), 1);
}

// Without the catalogue flag the step up is undone and the player is left on 19,10, facing down.
// With it the way is free, and the lesson, a battle with a level 5 NIBBIN, begins on the answer
// 'n' and not on 'y'.
TEST_F(SorvaleTest, TheOldManBarsTheRoadUntilThereIsACatalogue) {
  addMonster("KINDLET", 5);
  enter("SORVALE_CITY", {19, 10}, up);
  EXPECT_THAT(stepTo(up), HasSubstr("Zzz"));
  EXPECT_EQ(where(), "SORVALE_CITY 19,10 down");
  setFlags({"EVENT_HAS_VOSKDEX"});
  enter("SORVALE_CITY", {19, 10}, up);
  EXPECT_EQ(stepTo(up), "");
  EXPECT_FALSE(present("SORVALE_OLD_MAN_ASLEEP"));
  talkTo("SORVALE_OLD_MAN", "y");
  EXPECT_THAT(battles, testing::IsEmpty());
  EXPECT_THAT(talkTo("SORVALE_OLD_MAN", "n"), HasSubstr("Tire it out"));
  EXPECT_THAT(battles, ElementsAre("NIBBIN 5"));
}

// Six badges are one too few: the step to the door at column 32 ends two rows lower, on 32,10. The
// seventh lets the step pass in silence and changes what the gambler says.
TEST_F(SorvaleTest, TheGymsDoorSendsThePlayerOverTheLedgeWithoutSevenBadges) {
  for (const char* badge : {"BOULDERBADGE", "TIDEBADGE", "THUNDERBADGE", "FERNBADGE", "SOULBADGE", "MINDBADGE"})
    hand(badge);
  enter("SORVALE_CITY", {31, 8}, right);
  EXPECT_THAT(stepTo(right), HasSubstr("locked"));
  EXPECT_EQ(where(), "SORVALE_CITY 32,10 down");
  EXPECT_THAT(talkTo("SORVALE_GAMBLER"), HasSubstr("due a win"));
  hand("VOLCANOBADGE");
  enter("SORVALE_CITY", {31, 8}, right);
  EXPECT_EQ(stepTo(right), "");
  EXPECT_THAT(talkTo("SORVALE_GAMBLER"), HasSubstr("leader is back"));
}

TEST_F(SorvaleTest, TheSisterGivesHerMapOnceAndThenGetsUp) {
  enter("TULMS_HOUSE", {5, 4});
  EXPECT_THAT(talkTo("TULMS_HOUSE_SISTER_SITTING"), HasSubstr("slippers"));
  setFlags({"EVENT_HAS_VOSKDEX"});
  fillBag();
  talkTo("TULMS_HOUSE_SISTER_SITTING");
  // A refused gift must leave the map lying in the house, or it could not be had later.
  EXPECT_TRUE(present("TULMS_HOUSE_TOWN_MAP") && held("TOWN_MAP") == 0);
  emptyBag();
  EXPECT_THAT(talkTo("TULMS_HOUSE_SISTER_SITTING"), HasSubstr("the TOWN MAP"));
  EXPECT_THAT(talkTo("TULMS_HOUSE_SISTER_SITTING"), HasSubstr("blot"));
  // The change from the sitting to the walking sister is looked for after leaving the house and
  // coming back.
  enter("WISKET_TOWN", {20, 12});
  enter("TULMS_HOUSE", {5, 4});
  EXPECT_TRUE(present("TULMS_HOUSE_SISTER_WALKING") && !present("TULMS_HOUSE_TOWN_MAP"));
  EXPECT_EQ(held("TOWN_MAP"), 1);
}

// The cases share one save and run in order, so an empty `flags` means "as the last case left it".
// The loss in the second case makes him come back in the third; the win there silences the fourth,
// until EVENT_MORDECK_BEATEN brings the later battle. Rows 4 and 5 are both tried.
TEST_F(SorvaleTest, TheRivalWaitsOnTheWestRoadBeforeTheFirstBadgeAndAfterTheLast) {
  struct Case {
    const char *flags, *result;
    int row;
    std::vector<std::string> fought;
    std::string tempo = "";  // of his theme as he leaves
  };
  addMonster("KINDLET", 9);
  // Reports the tempo of each cue instead of playing it. A cue without one is told as "nil", while
  // an empty result means that no music was asked for.
  lua("game.data.commands = {play_music = function(_, _, cue) tell(cue.tempo) end}");
  for (const Case& c : {Case{"", "win", 4, {}}, Case{"EVENT_HAS_VOSKDEX", "lose", 4, {"OPP_TULM1 4"}},
                        Case{"", "win", 5, {"OPP_TULM1 4"}, "nil"}, Case{"", "win", 5, {}},
                        Case{"EVENT_MORDECK_BEATEN", "win", 4, {"OPP_TULM2 10"}, "100"}, Case{"", "win", 4, {}}}) {
    if (*c.flags) setFlags({c.flags});
    battles.clear();
    battleResult = c.result;
    enter("WEST_ROAD", {30, c.row}, left);
    stepTo(left);
    EXPECT_EQ(battles, c.fought);
    EXPECT_EQ(told(), c.tempo);
    EXPECT_FALSE(present("WEST_ROAD_EARLY_TULM") || present("WEST_ROAD_LATE_TULM"));
  }
}

TEST_F(SorvaleTest, TheBlackboardKeepsItsCursorUntilTheReadingEnds) {
  enter("SORVALE_SCHOOL", {3, 1}, up);
  // Presses A until the top of the stack has a `selection`, that is, until the board's menu is up,
  // and gathers the first line of each box on the way. The limit of 2000 ends the loop if the menu
  // does not come.
  const auto untilTheBoard = [&] {
    std::string said;
    for (int i = 0; i < 2000 && lua("return game.stack:top().selection").absent(); i++) {
      said += lua("local top = game.stack:top() return top.pages and top.pages[1][1] or ''").text();
      press(Button::a);
    }
    return said;
  };
  untilTheBoard();
  for (const Button button : {Button::up, Button::right, Button::down, Button::a}) press(button);
  EXPECT_THAT(untilTheBoard(), HasSubstr("Frozen"));
  // After a topic has been read the cursor is still on entry 5. Two steps further down A closes
  // the board, and the next opening starts at 1 again.
  EXPECT_EQ(lua("return game.stack:top():selection()").integer(), 5);
  for (const Button button : {Button::down, Button::down, Button::a}) press(button);
  EXPECT_TRUE(isIdle());
  untilTheBoard();
  EXPECT_EQ(lua("return game.stack:top():selection()").integer(), 1);
  press(Button::b);
  EXPECT_TRUE(isIdle());
}

TEST_F(SorvaleTest, TheNotebookAsksBeforeItsFirstFourPages) {
  enter("SORVALE_SCHOOL", {3, 3}, down);
  EXPECT_THAT(pressA("n"), testing::EndsWith("Turn the page?"));
  // Three answers are enough for four pages, as the last page is not followed by a question.
  EXPECT_THAT(pressA("yyy"), testing::EndsWith("snoop.” GIRL: I can see you, you know."));
}

TEST_F(SorvaleTest, TheAideCountsOwnedSpeciesOnly) {
  enter("FERN_GATE", {5, 5});
  // Nine made-up species are owned and a tenth is merely seen, so the aide must count 9. Once S10
  // is owned too he counts 10.
  lua("for at = 1, 9 do game.save.voskdex.owned['S' .. at] = true end game.save.voskdex.seen.S10 = true");
  EXPECT_THAT(talkTo("FERN_GATE_AIDE", "n"), HasSubstr("Come back with 10."));
  EXPECT_THAT(talkTo("FERN_GATE_AIDE"), HasSubstr("I make it 9, and I was told 10."));
  lua("game.save.voskdex.owned.S10 = true");
  fillBag();
  EXPECT_THAT(talkTo("FERN_GATE_AIDE"), HasSubstr("HM05 won't fit"));
  emptyBag();
  EXPECT_THAT(talkTo("FERN_GATE_AIDE"), HasSubstr("10 kinds!"));
  EXPECT_THAT(talkTo("FERN_GATE_AIDE"), HasSubstr("teaches FLASH"));
  EXPECT_EQ(held("HM_FLASH"), 1);
}

}  // namespace
}  // namespace kirvane
