// The side places of the practice cartridges, through their own scripts and on real saves.
#include "SavedPlay.h"
#include "core/GameVersion.h"
#include "core/gen2/Data.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Mon.h"
#include "save/gen2/SaveFile.h"
#include "support/Lua.h"
#include "systems/gen2/BattleTower.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/Daily.h"
#include "systems/gen2/Nuttels.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using testing::Not;

// Plays the scripts of map objects as a visitor would, and reads the outcome from the spoken
// pages, the bag and the save.
class SidePlaces : public testing::TestWithParam<std::string>, protected SavedPlay {
 protected:
  SidePlaces() : SavedPlay(GetParam()) {}
  void nextDay() {
    // Time has to pass before the timer is checked, or the check would still see the old day.
    HostTime::pass(HostTime::DAY);
    Daily::checkDailyResetTimer(save());
  }
  Bag bag() const { return Bag(save(), data); }
  // To the first object of the map, with these answers to its questions. Gives all that was said.
  std::string talk(const Name& map, const std::vector<bool>& answers = {}) {
    return play(Data(data).maps().table(map).table("objects"_n).table(1).get("scriptKey"_n), answers);
  }
  std::string play(const Value& script, const std::vector<bool>& answers) {
    // Answers are used up in the order they are laid out, so they must all be there before the
    // script starts.
    for (const bool yes : answers) world->layOut("yesorno", {{yes}});
    world->play(script);
    std::string all;
    for (const std::string& page : world->pages()) all += page + " ";
    // Line and page breaks become spaces, so that an expected phrase may run across a wrapped
    // line.
    std::ranges::replace_if(
        all, [](char c) { return c == '\n' || c == '\v' || c == '\f'; }, ' ');
    return all;
  }
  Value standardScript(const Name& name) const {
    return data.table("gen2StdScripts"_n).table("scripts"_n).table(name).get("key"_n);
  }
};

// Follows a contest through a save in the middle, with both the party and the bag too full for
// what is won.
TEST_P(SidePlaces, AContestFromTheGateToAPrizeThatHasToWait) {
  for (int member = 0; member < 6; member++) join("PECKIT");
  // The first talk reads Monday and is turned away. The second reads Tuesday and goes on to use
  // the numbers after it.
  world->layOut("readVar", {{+MONDAY}, {+TUESDAY}, {6}, {20}});
  EXPECT_THAT(talk("PARK_GATE"_n), HasSubstr("grass rests"));
  talk("PARK_GATE"_n, {true});
  ASSERT_TRUE(BugContest(save()).isActive());
  // Five of the six members are held back for the length of the contest.
  EXPECT_EQ(save().party().length(), 1);
  BugContest(save()).catchMon(Mon::make(data, "MOTHLIT", 100));
  // With 99 of them in the bag the prize cannot be taken, so it has to be kept at the gate.
  bag().add("LEAF_STONE", 99);
  saveAndContinue();

  const std::string results = play(standardScript("BugContestOverScript"_n), {false});
  EXPECT_THAT(results, testing::ContainsRegex("ADA, who netted a rare MOTHLIT.*your BOX.*keep it here"));
  EXPECT_FALSE(BugContest(save()).isActive());
  EXPECT_EQ(save().party().length(), 6);
  // The six members come back first and fill the party, which sends the catch to the box.
  EXPECT_EQ(Boxes::box(save()).at(1).species(), "MOTHLIT");

  bag().remove("LEAF_STONE", 99);
  world->layOut("readVar", {{+TUESDAY}});
  talk("PARK_GATE"_n);
  // The first of these two talks hands over the waiting prize. The second must give nothing more,
  // so the count below stays 1.
  EXPECT_THAT(talk("PARK_GATE"_n), HasSubstr("all for today"));
  EXPECT_EQ(bag().count("LEAF_STONE"), 1);
}

TEST_P(SidePlaces, TheLuckyNumberPaysOnceAWeekAndIsDrawnOnFridays) {
  // This id ends in 345 and in 45 but matches neither number as a whole, so it wins EXP_SHARE for
  // three last digits and PP_UP for two.
  join("PECKIT").otId(10345);
  int drawn = 345;
  const auto visit = [&] {
    // The first draw gives 345 and later ones 45. A number drawn again before Friday would show at
    // once as 00045. The dice are set on each visit because saveAndContinue replaces the world.
    world->vm->dice = Dice([&](int) { return std::exchange(drawn, 45); });
    return talk("MERRICK_RADIO_TOWER"_n);
  };
  // Four visits, Monday to Thursday, each followed by a save and a load, and still a single prize.
  for (int day = MONDAY; day < FRIDAY; day++, nextDay()) {
    EXPECT_THAT(visit(), HasSubstr("00345"));
    EXPECT_EQ(bag().count("EXP_SHARE"), 1);
    saveAndContinue();
  }
  // Friday brings the new number, which then lasts through Thursday with one PP_UP for the whole
  // week.
  for (int day = 0; day < 7; day++, nextDay()) {
    EXPECT_THAT(visit(), HasSubstr("00045"));
    EXPECT_EQ(bag().count("PP_UP"), 1);
  }
  // It is Friday again, so a second prize is due.
  visit();
  EXPECT_EQ(bag().count("PP_UP"), 2);
}

TEST_P(SidePlaces, EachFruitIsTheBallOfItsRowOnTheNextDay) {
  Daily::checkDailyResetTimer(save());
  const Nuttels nuttels(data);
  for (const Nuttels::Row& row : nuttels.rows()) {
    bag().add(row.nuttel);
    // The fruit of the round before was handed over, so the bag holds one kind and the first row
    // is always the right one.
    world->layOut("scriptMenu", {{1}});
    talk("PEMMICKS_HOUSE"_n);
    // A second talk on the same day must not give the ball early.
    talk("PEMMICKS_HOUSE"_n);
    EXPECT_FALSE(bag().has(row.nuttel) || bag().has(row.ball)) << row.nuttel;
    nextDay();
    EXPECT_EQ(nuttels.readyBall(save()), row.ball);
    talk("PEMMICKS_HOUSE"_n);
    EXPECT_EQ(bag().count(row.ball), 1) << row.ball;
  }
}

INSTANTIATE_TEST_SUITE_P(Dialects, SidePlaces, testing::Values("orvo", "belmire"),
                         [](const auto& each) { return each.param; });

// Starts with three members of different species, all at level 10, so that the tower lets the
// party in.
class TheTower : public SidePlaces {
 protected:
  TheTower() {
    for (const char* species : {"PECKIT", "NIBBIN", "BUBBIT"}) join(species);
  }
  int challenge() const { return BattleTower(save()).state().challenge(); }
  std::string begin(const std::vector<bool>& answers) {
    world->layOut("scriptMenu", {{1}});
    // Row 2 of this screen leads to the battles at level 20 that the test below looks for.
    world->layOut("pushScreen", {{2}});
    return talk("BATTLE_TOWER"_n, answers);
  }
};

TEST_P(TheTower, SevenWinsWithASaveAndALoadBetweenTwo) {
  // Three times Yes leads to the offer of No. 4, No declines it, and the last Yes saves and ends
  // in the reset.
  EXPECT_THAT(begin({true, true, true, false, true}), HasSubstr("No. 4"));
  EXPECT_THAT(world->asked(), testing::EndsWith("softReset()"));
  saveAndContinue();
  EXPECT_EQ(challenge(), BattleTower::SAVED_AND_LEFT);

  const std::string said = talk("BATTLE_TOWER"_n, {true, true, true, true});
  EXPECT_THAT(said, testing::ContainsRegex("No. 5.*No. 7.*Seven in a row"));
  // After loading, the opponents must still come from the chosen level group, not from that of the
  // party.
  EXPECT_THAT(world->asked(), testing::AllOf(HasSubstr("level=20"), Not(HasSubstr("level=10"))));
  EXPECT_EQ(bag().count(*BattleTower(save()).state().reward()), 5);
  EXPECT_EQ(challenge(), BattleTower::RECEIVED_REWARD);
}

TEST_P(TheTower, NobodyFarStrongerComesAfterARestAndAPrizeWaitsForRoom) {
  begin({true, true, true, false, true});
  saveAndContinue();
  // Level 60 is too high for the group that was chosen. The refusal leaves the challenge saved, so
  // it can be taken up again once the level is back at 10.
  save().party().at(1).level(60);
  EXPECT_THAT(talk("BATTLE_TOWER"_n, {true}), HasSubstr("is far above"));
  EXPECT_EQ(challenge(), BattleTower::SAVED_AND_LEFT);

  save().party().at(1).level(10);
  const std::string reward = *BattleTower(save()).state().reward();
  // POTION goes in before the rest, so it surely has a place, and removing it later frees one for
  // the reward.
  bag().add("POTION");
  for (const auto& [id, item] : Data(data).items().entries())
    if (id.text() != reward && id.text() != "POTION") bag().add(id.text());
  // The whole inventory is compared, so that not even part of the prize may slip in when there is
  // no room.
  const std::string packed = spelled(save().inventory());
  EXPECT_THAT(talk("BATTLE_TOWER"_n, {true, true, true, true}), HasSubstr("until you have room"));
  EXPECT_EQ(spelled(save().inventory()), packed);
  bag().remove("POTION");
  // No answers are needed here: the prize is handed over without another battle.
  talk("BATTLE_TOWER"_n);
  EXPECT_EQ(bag().count(reward), 5);
  EXPECT_EQ(challenge(), BattleTower::RECEIVED_REWARD);
}

TEST_P(TheTower, ALossEndsTheChallengeAndARefusedSaveBeginsNone) {
  // The write is refused once, which must stop the first attempt before a battle starts. The
  // second attempt saves, wins once and then loses.
  world->layOut("writeSave", {{false}});
  begin({true});
  EXPECT_THAT(world->asked(), Not(HasSubstr("startTowerBattle")));
  world->layOut("startTowerBattle", {{"win"}, {"lose"}});
  EXPECT_THAT(begin({true, true}), HasSubstr("Thank you for climbing"));
  EXPECT_EQ(challenge(), BattleTower::NO_CHALLENGE);
}

INSTANTIATE_TEST_SUITE_P(Third, TheTower, testing::Values("belmire"), [](const auto& each) { return each.param; });

}  // namespace
}  // namespace kirvane::gen2
