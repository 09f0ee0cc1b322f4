/*
 * Plays the opening scenes as the "corsel" edition has them: the meeting with the professor, the
 * rival's choice, the parcel, the old man's lesson and the singer. Each test sets up flags, party
 * and toggles as the story would have left them, then acts and checks words, places and battles.
 * Some write whole save tables through Lua, so that a second case starts clean.
 */
#include "kirvane/Save.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::ElementsAre;
using testing::HasSubstr;

struct ThirdEditionHome : StoryTest {
  ThirdEditionHome() : StoryTest("corsel") {}
  int rivalStarter() const { return save().get("rivalStarter"_n).integer(); }
};

TEST_F(ThirdEditionHome, TheProfessorCatchesTheMascotBeforeHeLeadsTheWay) {
  enter("WISKET_TOWN", {11, 2}, up);
  // The first step up must be silent; the scene starts with the second and ends in the lab.
  EXPECT_EQ(stepTo(up), "");
  EXPECT_THAT(stepTo(up), testing::ContainsRegex("one piece.*glove.*Follow me.*One KIRVANE"));
  EXPECT_THAT(battles, ElementsAre("BRAMBLIT 5"));
  EXPECT_EQ(where(), "TOBRINS_LAB 5,3 up");
}

// The player starts from two sides of the ball and is found on a different cell for each. The
// rival's starter is 1 until the battle in the lab, then 2 after a win and 3 after a loss. The
// follower must be missing before that battle and there after it.
TEST_F(ThirdEditionHome, TheRivalSnatchesTheBallAndTheFirstBattleDecidesWhatItBecomes) {
  struct Case {
    Cell from;
    Direction facing;
    const char *stands, *result;
    int becomes;
  };
  for (const Case& c : {Case{{7, 4}, up, "5,3", "win", 2}, Case{{7, 2}, down, "6,2", "lose", 3}}) {
    // Empties flags and party between the cases. `battles` is not cleared, so the list at the end
    // holds one fight from each.
    lua("game.save.flags, game.save.party, game.save.objectToggles = {}, {}, {TOBRINS_LAB = {LAB_TOBRIN = true}}");
    enter("TOBRINS_LAB", c.from, c.facing);
    EXPECT_THAT(pressA(), HasSubstr("snoring"));
    setFlags({"EVENT_STARTERS_OFFERED"});
    EXPECT_THAT(pressA("n"), HasSubstr("BRAMBLIT is"));
    EXPECT_THAT(where(), HasSubstr(c.stands));
    EXPECT_EQ(rivalStarter(), 1);

    battleResult = c.result;
    enter("TOBRINS_LAB", {5, 5}, down);
    EXPECT_TRUE(lua("return ow.follower").absent());
    EXPECT_THAT(stepTo(down), HasSubstr("let itself out"));
    EXPECT_EQ(rivalStarter(), c.becomes);
    EXPECT_FALSE(lua("return ow.follower").absent());
  }
  EXPECT_THAT(battles, ElementsAre("OPP_TULM1 1", "OPP_TULM1 1"));
}

TEST_F(ThirdEditionHome, TheProfessorTakesTheParcelFromWhoHasCaughtSomethingBefore) {
  setFlags({"EVENT_HAS_PARTNER", "EVENT_LAB_BATTLE_FOUGHT"});
  lua("game.save.voskdex.owned = {BRAMBLIT = true, SPARRIT = true}");
  hand("TOBRINS_PARCEL");
  lua("game.save.objectToggles = {TOBRINS_LAB = {LAB_TOBRIN = true}}");
  enter("TOBRINS_LAB", {5, 3}, up);
  talkTo("LAB_TOBRIN");
  EXPECT_TRUE(flag("EVENT_HAS_VOSKDEX"));
}

TEST_F(ThirdEditionHome, TheOldManGivesHisLessonOnceWhetherHeIsPassedOrTalkedTo) {
  addMonster("BRAMBLIT", 6);
  for (const bool passes : {true, false}) {
    lua("game.save.flags = {EVENT_HAS_VOSKDEX = true}");
    // Column 19 runs into the scene by stepping, column 18 starts it with A. The flags are reset
    // for each way, so two battles in all mean one lesson apiece.
    enter("SORVALE_CITY", {passes ? 19 : 18, 10}, up);
    EXPECT_THAT(passes ? stepTo(up) : pressA(), HasSubstr("how it isn't"));
    EXPECT_FALSE(present("SORVALE_OLD_MAN_AWAKE") || present("SORVALE_OLD_MAN") || present("SORVALE_OLD_MAN_ASLEEP"));
    enter("SORVALE_CITY", {19, 10}, up);
    EXPECT_EQ(stepTo(up), "");
    EXPECT_THAT(talkTo("SORVALE_OLD_MAN_AWAKE"), testing::StartsWith("And that is how it isn't"));
  }
  EXPECT_EQ(battles.size(), 2);
}

TEST_F(ThirdEditionHome, TheSingerSendsTheFollowerToSleep) {
  addMonster("BRAMBLIT", 6);
  enter("BRACKWELL_VOSKCENTER", {4, 4}, up);
  pressA();
  EXPECT_TRUE(lua("return ow.bramblitBrennockSleepScene").isTrue());
}

}  // namespace
}  // namespace kirvane
