/*
 * Plays the opening in TOBRINS_LAB, from the walk with the professor to the choice of partner, the
 * rival's fight and the VOSKDEX. Some tests play the walk itself, others jump past it with
 * enterAfterTheWalk, which writes the flags and toggles it would leave. No monster is added at the
 * start, as receiving the first one is part of what is tested. The long conversations work through
 * tables whose changes build on one another, so rows cannot be reordered freely.
 */
#include "audio/Music.h"
#include "kirvane/Save.h"
#include "story/StoryTest.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

struct LabTest : StoryTest {
  using StoryTest::StoryTest;

  // Replaces the toggles as a whole, so balls taken and a rival sent away in an earlier round are
  // back in the lab. Flags other than these three must be cleared by the caller.
  void enterAfterTheWalk(Cell cell, Direction facing = up) {
    setFlags({"EVENT_ESCORTED_TO_LAB", "EVENT_LAB_ARRIVAL_SEEN", "EVENT_STARTERS_OFFERED"});
    lua("game.save.objectToggles = {TOBRINS_LAB = {LAB_TOBRIN = true}}");
    enter("TOBRINS_LAB", cell, facing);
  }
  // Depends on the rival being the first object of the lab's map.
  Cell rival() const { return world.npcByIndex(1).cell(); }
};

TEST_F(LabTest, TheProfessorLeadsThePlayerFromEitherColumnToHisDesk) {
  for (const int column : {10, 11}) {
    lua("game.save.flags, game.save.objectToggles = {}, {}");
    enter("WISKET_TOWN", {column, 2}, up);
    EXPECT_THAT(stepTo(up), testing::ContainsRegex("Not another step.*Follow me.*grown an inch.*Three.*second"));
    EXPECT_EQ(where(), "TOBRINS_LAB 5,3 up");
    EXPECT_EQ(Music::mapSong(), "Music_TobrinsLab");
    EXPECT_TRUE(flag("EVENT_STARTERS_OFFERED") && present("LAB_TOBRIN") && !present("LAB_TOBRIN_AT_DOOR"));
  }
  // The same step after the walk must pass in silence, with the professor no longer in town.
  enter("WISKET_TOWN", {10, 2}, up);
  EXPECT_EQ(stepTo(up), "");
  EXPECT_FALSE(present("WISKET_TOBRIN"));
}

TEST_F(LabTest, TheProfessorComesRunningUpAndAcrossInTurnsToThePlayersFeet) {
  for (const auto& [column, way] : {std::pair{10, "ururu"}, {11, "rururu"}}) {
    lua("game.save.flags, game.save.objectToggles = {}, {}");
    enter("WISKET_TOWN", {column, 2}, up);
    // Holding the button brings the player to the trigger; it is released once the professor
    // appears, so that only his own steps are recorded.
    hold(Button::up);
    ASSERT_TRUE(stepUntil([&] { return present("WISKET_TOBRIN"); }));
    release(Button::up);
    std::string taken;
    Cell last = world.npcByIndex(1).cell();
    stepUntil([&] {
      const Cell now = world.npcByIndex(1).cell();
      // exchange hands back the old cell while storing the new one, so the direction runs from old
      // to new. A move from 3,5 to 3,4 adds \"u\".
      if (now != last) taken += directionName(std::exchange(last, now).directionTo(now))[0];
      return bool(objectOf<TextBox>(stack().top()));
    });
    // From column 10 he needs three steps up and two across, so he starts upward; for column 11 it
    // is three of each and he starts to the right. The two ways alternate without a repeat.
    EXPECT_EQ(taken, way);
  }
}

TEST_F(LabTest, NobodyLeavesWithoutAPartnerAndNoIsNo) {
  enterAfterTheWalk({5, 5}, down);
  EXPECT_THAT(stepTo(down), HasSubstr("empty hands"));
  // The player is put back on the starting cell and turned round.
  EXPECT_EQ(where(), "TOBRINS_LAB 5,5 up");
  talkTo("LAB_KINDLET_BALL", "n");
  EXPECT_TRUE(present("LAB_KINDLET_BALL") && !flag("EVENT_HAS_PARTNER"));
  EXPECT_TRUE(Save(save()).owned().entries().empty());
}

TEST_F(LabTest, TheRivalTakesWhatBeatsThePlayersChoiceAndFightsWithIt) {
  struct Case {
    std::string own, rivals, party;
    int column;
    const char* result;
  };
  // Renames the species so that a line built from ids or fixed names would not match.
  lua("for id, species in pairs(game.data.kirvane) do species.name = 'NEW ' .. id end");
  for (const Case& c : {Case{"KINDLET", "RIPPLIN", "1", 7, "win"}, Case{"RIPPLIN", "SPRIGGLE", "2", 8, "lose"},
                        Case{"SPRIGGLE", "KINDLET", "3", 6, "win"}}) {
    // The party is emptied too, since the chosen partner must be in position 1 for the checks
    // below.
    lua("game.save.flags, game.save.party = {}, {}");
    enterAfterTheWalk({5, 5});
    EXPECT_THAT(talkTo("LAB_" + c.own + "_BALL", "yn"),
                AllOf(HasSubstr("NEW " + c.own + " is ARLO's"), HasSubstr("name for NEW " + c.own + "?"),
                      HasSubstr("NEW " + c.rivals + " is BRAM's")));
    EXPECT_FALSE(present("LAB_" + c.own + "_BALL") || present("LAB_" + c.rivals + "_BALL"));
    enter("TOBRINS_LAB", {5, 5}, down);
    // The rival waits in the column of the ball he took: 7 for RIPPLIN, 8 for SPRIGGLE and 6 for
    // KINDLET.
    EXPECT_EQ(rival(), (Cell{c.column, 4}));

    battles.clear();
    battleResult = c.result;
    // Lowered on purpose, so that the last check can show the partner is healed after a loss as
    // well as after a win.
    Save(save()).party().at(1).hp(1);
    stepTo(down);
    EXPECT_THAT(battles, ElementsAre("OPP_TULM1 " + c.party));
    EXPECT_TRUE(flag("EVENT_LAB_BATTLE_FOUGHT") && !present("LAB_TULM"));
    EXPECT_THAT(where(), HasSubstr("TOBRINS_LAB 5,6"));
    EXPECT_GT(Save(save()).party().at(1).hp(), 1);
  }
}

TEST_F(LabTest, TheFirstPartnersLineNamesTheOneThatAModGives) {
  lua("game.data.kirvane.PECKIT.name = 'FEATHERS'");
  events->on("kirvane.before_give", lua("return function(gift) gift.species = 'PECKIT' end"));
  enterAfterTheWalk({5, 5});
  EXPECT_THAT(talkTo("LAB_KINDLET_BALL", "yn"),
              AllOf(HasSubstr("FEATHERS is ARLO's partner"), HasSubstr("name for FEATHERS?")));
}

TEST_F(LabTest, TheProfessorFollowsThePlayersProgress) {
  enterAfterTheWalk({5, 3});
  // Each row changes the save further and keeps what came before; an empty change just talks
  // again. Two owned species alone alter nothing until the parcel arrives. Once the balls are
  // given, losing them must not bring more.
  for (const auto& [change, says] : {std::pair{"", "Which of the three"},
                                     {"flags.EVENT_HAS_PARTNER = true", "small bout"},
                                     {"flags.EVENT_LAB_BATTLE_FOUGHT = true", "spar together"},
                                     {"save.voskdex.owned = {QUIB = true, NIBBIN = true}", "spar together"},
                                     {"save.inventory = {TOBRINS_PARCEL = 1, VOSK_BALL = 1}", "was given a VOSKDEX"},
                                     {"", "how is the VOSKDEX"},
                                     {"save.voskdex.owned, save.inventory = {}, {}", "new friend"},
                                     {"flags.EVENT_WEST_ROAD_EARLY_DUEL_WON = true", "five VOSK BALLs"},
                                     {"", "Drop in"},
                                     {"save.inventory.VOSK_BALL = nil", "Drop in"},
                                     {"flags.EVENT_HOME_AFTER_FIRST_BALLS = true", "how is the VOSKDEX"}}) {
    lua(std::string("local save, flags = game.save, game.save.flags ") + change);
    EXPECT_THAT(talkTo("LAB_TOBRIN"), HasSubstr(says)) << change;
  }
  EXPECT_FALSE(held("TOBRINS_PARCEL") || present("LAB_VOSKDEX_1") || present("LAB_TULM"));
  enter("WEST_ROAD", {31, 5});
  EXPECT_TRUE(present("WEST_ROAD_EARLY_TULM"));
}

TEST_F(LabTest, TheFiveBallsWaitForRoomInTheBag) {
  enterAfterTheWalk({5, 3});
  setFlags({"EVENT_HAS_VOSKDEX", "EVENT_WEST_ROAD_EARLY_DUEL_WON"});
  fillBag();
  // Swaps the VOSK_BALL entry for another item, so the bag is still full but has no stack that the
  // gift could join.
  lua("game.save.inventory.VOSK_BALL = nil game.save.inventory.TM_BIDE = 1");
  EXPECT_THAT(talkTo("LAB_TOBRIN"), Not(HasSubstr("five VOSK BALLs")));
  emptyBag();
  talkTo("LAB_TOBRIN");
  EXPECT_EQ(held("VOSK_BALL"), 5);
}

TEST_F(LabTest, ThePostersAndTheComputerAreReadWhereTheyHang) {
  struct Case {
    Cell from;
    Direction facing;
    const char *change, *says;
  };
  for (const Case& c : {Case{{4, 1}, up, "", "START opens"}, Case{{5, 1}, up, "", "SAVE early"},
                        Case{{5, 1}, up, "game.save.voskdex.owned = {A = true, B = true}", "Fire beats"},
                        Case{{1, 2}, up, "", "Dear Mayor"}}) {
    lua(c.change);
    enter("TOBRINS_LAB", c.from, c.facing);
    EXPECT_THAT(pressA(), HasSubstr(c.says));
  }
  // This faces the same cell, 1,1, as the last row did from below, but from the side the letter
  // must not open.
  enter("TOBRINS_LAB", {2, 1}, left);
  EXPECT_THAT(pressA(), Not(HasSubstr("Dear Mayor")));
}

}  // namespace
}  // namespace kirvane
