/*
 * Plays through scenes in OSTMERE_CITY, on the STELLICO floors and in the dojo. A test prepares
 * flags or a battle result, enters a map, steps or talks, and then checks the returned text, the
 * recorded battles and who is still present. Flags and object toggles stay in the save between the
 * steps of a test, so the order of steps matters and a repeated scene has to clear them first.
 */
#include "core/Data.h"
#include "kirvane/Save.h"
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using enum Direction;
using testing::ElementsAre;
using testing::HasSubstr;

struct CompanyTest : StoryTest {
  CompanyTest() { addMonster("KINDLORN", 35); }

  // An object counts unless its toggle is explicitly false, so a map or name without an entry
  // counts as standing. The result therefore reflects the toggles written so far, not what
  // entering a floor might still change.
  int villainsInTheTower() {
    return lua(R"(local count = 0
      for floor = 2, 11 do
        local id = 'STELLICO_' .. floor .. 'F'
        for _, object in ipairs(game.data.maps[id].objects) do
          local isOne = object.name:find('VILLAIN') or object.name:find('MORDECK')
          if isOne and ((game.save.objectToggles or {})[id] or {})[object.name] ~= false then count = count + 1 end
        end
      end
      return count)")
        .integer();
  }
};

TEST_F(CompanyTest, TheStreetsFollowTheStory) {
  const auto standing = [&] {
    enter("OSTMERE_CITY", {18, 22});
    return std::vector{present("OSTMERE_GUARD_2"), present("OSTMERE_GUARD_8"), present("OSTMERE_GUARD_9"),
                       present("OSTMERE_CITIZEN_5"), present("OSTMERE_BIRD")};
  };
  EXPECT_THAT(standing(), ElementsAre(true, true, false, false, false));
  setFlags({"EVENT_CARETAKER_RESCUED"});
  EXPECT_THAT(standing(), ElementsAre(true, false, true, false, false));
  setFlags({"EVENT_COMPANY_MORDECK_BEATEN"});
  EXPECT_THAT(standing(), ElementsAre(false, false, false, true, true));
}

TEST_F(CompanyTest, TheNurseOfTheNinthFloorHeals) {
  enter("STELLICO_9F", {2, 10});
  // The Monster stays tied to the party entry in the save, which is why the healed value can be
  // read below without fetching it again. Party positions start at 1.
  Monster patient = Save(save()).party().at(1);
  patient.hp(1);
  talkTo("STELLICO_9F_NURSE");
  EXPECT_EQ(patient.hp(), patient.maxHp());
}

TEST_F(CompanyTest, TheBossComesDownAgainAfterALossAndTakesAllHisPeopleWithHim) {
  battleResult = "lose";
  enter("STELLICO_11F", {6, 14}, up);
  stepTo(up);
  EXPECT_EQ(villainsInTheTower(), 31);
  battleResult = "win";
  enter("STELLICO_11F", {7, 13}, up);
  EXPECT_THAT(stepTo(up), HasSubstr("day job"));
  EXPECT_THAT(battles, ElementsAre("OPP_MORDECK 2", "OPP_MORDECK 2"));
  EXPECT_EQ(villainsInTheTower(), 0);
  EXPECT_TRUE(present("STELLICO_PRESIDENT"));

  // Without toggles the whole cast counts again, while the story flags remain. Entering 5F leaves
  // 27 standing, so that floor does not clear the others; entering 11F brings the count to 0.
  lua("game.save.objectToggles = {}");
  enter("STELLICO_5F", {7, 1});
  EXPECT_EQ(villainsInTheTower(), 27);
  EXPECT_THAT(talkTo("STELLICO_5F_WORKER"), HasSubstr("apologise"));
  enter("STELLICO_11F", {12, 1});
  EXPECT_EQ(villainsInTheTower(), 0);
}

TEST_F(CompanyTest, TheRivalStepsInOnBothCellsOfTheSeventhFloor) {
  for (const int row : {2, 3}) {
    // Without this reset the second row would start with the duel already won.
    lua("game.save.flags, game.save.objectToggles = {}, {}");
    enter("STELLICO_7F", {4, row}, left);
    EXPECT_THAT(stepTo(left), testing::ContainsRegex("took your time.*save them.*from me"));
    EXPECT_TRUE(flag("EVENT_STELLICO_DUEL_WON") && !present("STELLICO_7F_TULM"));
  }
  EXPECT_THAT(battles, ElementsAre("OPP_TULM2 7", "OPP_TULM2 7"));
}

TEST_F(CompanyTest, TheDojoGivesOnePrizeToWhoeverHasBeatenItsMaster) {
  setFlags({"EVENT_OSTMERE_DOJO_TRAINER_0_BEATEN"});
  enter("OSTMERE_DOJO", {4, 4}, up);
  EXPECT_THAT(talkTo("DOJO_MITTOCK_BALL"), HasSubstr("master first"));
  EXPECT_THAT(stepTo(up), HasSubstr("Fists, or feet"));
  talkTo("DOJO_MITTOCK_BALL", "n");
  // With KINDLORN these make six members, so the prize has to go to a BOX.
  for (int i = 0; i < 5; i++) addMonster("NIBBIN", 2);
  EXPECT_THAT(talkTo("DOJO_CLOGGAN_BALL"), testing::ContainsRegex("got CLOGGAN.*BOX"));
  EXPECT_THAT(talkTo("DOJO_MITTOCK_BALL"), HasSubstr("One prize"));
  EXPECT_FALSE(present("DOJO_CLOGGAN_BALL") || flag("EVENT_GOT_MITTOCK"));
}

}  // namespace
}  // namespace kirvane
