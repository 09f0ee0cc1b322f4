/*
 * Tests the bug-catching contest from the drop-off of the party to the judging. The contest keeps
 * its state in the fixture's save, where the judging finds it. Monsters have species of one
 * letter, so a party reads as a word such as "ABC". Random numbers come from a written list and
 * time moves by HostTime::pass, so the order of the draws and the exact second are part of what is
 * checked.
 */
#include "kirvane/gen2/Boxes.h"
#include "support/Overheard.h"
#include "support/Rolls.h"
#include "support/TempTime.h"
#include "support/TestGame.h"
#include "systems/gen2/ContestJudging.h"

namespace kirvane::gen2 {
namespace {

using Entry = BugContest::Podium::Entry;

class Contest : public testing::Test {
 protected:
  static Monster named(const std::string& species, int hp = 9) {
    return Monster(Table::make({{"species"_n, species}, {"hp"_n, hp}, {"maxHp"_n, 20}}));
  }
  void bring(std::string_view letters) {
    for (char letter : letters) save.party().append(named({letter}));
  }
  std::string party() const {
    std::string letters;
    for (const Monster& member : save.party()) letters += member.species();
    return letters;
  }

  TempTime time;
  Save save{literal("{ player = { name = 'ADA', id = 77 }, party = {} }")};
  BugContest contest{save};
};

TEST_F(Contest, OnlyTheLeadGoesInAndEverybodyComesBackInOrder) {
  EXPECT_EQ(contest.dropOffMons(), BugContest::LEAD_CANNOT_FIGHT);
  bring("ABC");
  save.party().at(1).hp(0);
  EXPECT_EQ(contest.dropOffMons(), BugContest::LEAD_CANNOT_FIGHT);
  EXPECT_EQ(party(), "ABC");
  save.party().at(1).hp(1);
  // Both calls are made twice: a second drop-off must not lose the members already handed in, and
  // a second return must not double them.
  for (int times = 0; times < 2; times++) EXPECT_EQ(contest.dropOffMons(), BugContest::DROPPED_OFF);
  EXPECT_EQ(party(), "A");
  for (int times = 0; times < 2; times++) contest.returnMons();
  EXPECT_EQ(party(), "ABC");
}

TEST_F(Contest, TimeIsUpAtTheFirstPollPastTwentyMinutes) {
  EXPECT_FALSE(contest.tickTimer());
  contest.start();
  for (int second = 0; second < 20 * 60; second++) {
    HostTime::pass(1);
    ASSERT_FALSE(contest.tickTimer()) << second;
    // After the first second 19:59 is left and after 1200 seconds 0:00, with the contest still
    // running. The poll one second later ends it.
    ASSERT_EQ(contest.timeLeft(), std::pair(19 - second / 60, 59 - second % 60));
  }
  HostTime::pass(1);
  EXPECT_TRUE(contest.tickTimer());
  contest.stop();
  HostTime::pass(1);
  EXPECT_FALSE(contest.isActive() || contest.tickTimer());

  // A leap of a whole hour or day leaves the clock's minutes and seconds as they were, so
  // comparing those alone would miss it.
  for (const int leap : {21 * HostTime::MINUTE, HostTime::HOUR, HostTime::DAY}) {
    contest.start();
    HostTime::pass(leap);
    EXPECT_TRUE(contest.tickTimer()) << leap;
    EXPECT_EQ(contest.timeLeft(), std::pair(0, 0));
  }

  contest.start();
  HostTime::pass(-HostTime::DAY);
  EXPECT_FALSE(contest.tickTimer()) << "a clock that is set back";
  EXPECT_EQ(contest.timeLeft(), std::pair(20, 0));
}

TEST_F(Contest, OneCatchIsHeldAndEveryThrowCounts) {
  contest.switchCaught(named("OLD"));
  contest.start();
  EXPECT_EQ(contest.catchMon(named("X")), BugContest::KEEP_FIRST);
  EXPECT_EQ(contest.catchMon(named("Y")), BugContest::ASK_SWITCH);
  EXPECT_EQ(contest.caughtMon().species(), "X");
  EXPECT_EQ(contest.ballsLeft(), 18);
  while (contest.useBall() > 1) EXPECT_FALSE(contest.isOver());
  // The loop stops with one ball left. The first call throws it and gives 0, and the second must
  // give 0 as well and not -1.
  EXPECT_EQ(contest.useBall() + contest.useBall(), 0);
  EXPECT_TRUE(contest.isOver());
}

TEST_F(Contest, TheCatchJoinsThePartyOrGoesToABoxWithRoom) {
  bring("ABCDE");
  const auto handOver = [&] {
    contest.switchCaught(named("X"));
    return contest.collectCaughtMon();
  };
  EXPECT_EQ(handOver().first, BugContest::CAUGHT_MON);
  EXPECT_EQ(party(), "ABCDEX");
  EXPECT_EQ(save.party().at(6).otId(), 77);
  EXPECT_EQ(contest.collectCaughtMon().first, BugContest::NO_CATCH);

  // The party is full now, so the first box takes MONS_PER_BOX catches and the one after them
  // opens box 2. The catch is healed on the way, from 9 hp to its 20.
  for (int held = 0; held < Boxes::MONS_PER_BOX; held++) EXPECT_EQ(handOver().first, BugContest::BOXED_MON);
  const Monster last = handOver().second;
  EXPECT_TRUE(Boxes::box(save, 2).at(1).is(last));
  EXPECT_EQ(last.hp(), 20);
}

TEST_F(Contest, TheParkHasItsOwnGrass) {
  EXPECT_TRUE(BugContest::triggers(false, Rolls{50}) && BugContest::triggers(true, Rolls{101}));
  EXPECT_FALSE(BugContest::triggers(false, Rolls{51}) || BugContest::triggers(true, Rolls{102}));
  // Rolls of 200 and 255 are drawn again. The others count in pairs against the chance: with the
  // chance of 10 below, 19 still gives A and 20 gives B.
  EXPECT_EQ(BugContest::chooseWild({}, Rolls{200, 255, 39, 23}), (WildPick{"NIBBIN", 18}));
  EXPECT_EQ(BugContest::chooseWild({}, Rolls{40, 12}), (WildPick{"MOTHLIT", 7}));
  EXPECT_EQ(BugContest::chooseWild({}, Rolls{199, 1}), (WildPick{"BUCKLET", 14}));
  const Table patched = literal(
      "{ gen2Encounters = { bugContest = { { chance = 10, species = 'A', min = 5, max = 4 },"
      "                                    { species = 'B' } } } }");
  EXPECT_EQ(BugContest::chooseWild(patched, Rolls{19}), (WildPick{"A", 5}));
  EXPECT_EQ(BugContest::chooseWild(patched, Rolls{20}), (WildPick{"B", 1}));

  std::string week;
  for (int day = 0; day < 7; day++, HostTime::pass(HostTime::DAY)) week += BugContest::isContestDay() ? 'x' : '-';
  EXPECT_EQ(week, "-x-x-x-") << "from Monday";
}

// A maxHp of 300 counts as its low byte, 44, four times over, which gives 176. The five stats add
// 200 + 150 + 120 + 90 + 100 = 660, as 356 counts as 100. The other 31 points come from the DVs,
// the hp left and the item.
TEST_F(Contest, AScoreAddsLowBytes) {
  EXPECT_EQ(ContestJudging::score(Monster(literal(R"({ species = 'X', maxHp = 300, hp = 300, item = 'BERRY',
    stats = { attack = 200, defense = 150, speed = 120, specialAttack = 90, specialDefense = 356 },
    dvs = { attack = 10, defense = 7, speed = 3, special = 12 } })"))),
            867);
  EXPECT_EQ(ContestJudging::score(Monster(literal("{ maxHp = 30 }"))), 0);
}

TEST_F(Contest, FiveStayAwayAndTheLastTimesComeBack) {
  EventFlags events(save);
  events.set(1815 + 1);
  // A roll divided by 25 gives the slot, counted from 0. 255 and 250 are drawn again, 49 falls on
  // slot 1 like the 25 before it and is passed over, and the rest give 4, 5, 7 and 9.
  const Table away = ContestJudging::pickContestants(save, Rolls{255, 250, 25, 49, 100, 125, 175, 249});
  EXPECT_TRUE(contest.state().contestants().is(away));
  const auto hidden = [&](int first) {
    std::string slots;
    for (int slot = 0; slot < 10; slot++) slots += events.get(first + slot) ? 'x' : '-';
    return slots;
  };
  // Three flags are too few for ten contestants, so the built-in ones from 1814 on are used, and
  // 1816, left set by an earlier contest, is cleared.
  ContestJudging::applyContestantFlags(events, away, literal("{ bugContestFlags = { 1, 2, 3 } }"));
  EXPECT_EQ(hidden(1814) + hidden(1), "-x--xx-x-x----------");
  ContestJudging::applyContestantFlags(events, away,
                                       literal("{ bugContestFlags = { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10 } }"));
  EXPECT_EQ(hidden(1), "-x--xx-x-x");
}

TEST_F(Contest, OfEqualScoresTheLaterRanksHigherAndThePlayerIsLast) {
  TestGame game;
  const Overheard scored(*game.events, "bug_contest.scored");
  // Those named here stay away, which leaves slots 1, 2, 5 and 9 to be judged. The rolls give each
  // of them a catch and extra points; 3 and 7 pick no catch and are drawn again.
  contest.state().contestants(literal("{ [3] = true, [4] = true, [6] = true, [7] = true, [8] = true, [10] = true }"));
  // Slots 1 and 5 score 300, slot 2 293 and slot 9 251.
  const std::vector<int> rolls{3, 7, 0, 8, /**/ 4, 7, /**/ 1, 5, /**/ 2, 0};
  const auto judged = [&](int points) {
    // maxHp is worth 4 * 70 = 280 points and speed makes up the rest, such as 13 for 293.
    contest.switchCaught(
        Monster(literal("{ species = 'X', maxHp = 70, stats = { speed = " + std::to_string(points - 280) + " } }")));
    return ContestJudging::runJudging(save, Rolls(rolls));
  };
  EXPECT_EQ(judged(292), 0);
  EXPECT_EQ(judged(293), 3);
  EXPECT_EQ(judged(300), 1);
  const BugContest::Podium podium = contest.state().results();
  EXPECT_EQ(podium.at(1), (Entry{ContestJudging::PLAYER, "X", 300}));
  // Entries count the player as 1, so slot 5 appears as 6 and slot 1 as 2.
  EXPECT_EQ(podium.at(2), (Entry{6, "MOTHLIT", 300}));
  EXPECT_EQ(podium.at(3), (Entry{2, "BUBBIT", 300}));
  EXPECT_EQ(contest.state().place(), 1);
  ASSERT_EQ(scored.payloads().size(), 3u);
  EXPECT_EQ(
      scored.payloads()[2],
      spelled(Table::make({{"mon"_n, contest.caughtMon()}, {"score"_n, 300}, {"place"_n, 1}, {"results"_n, podium}})));

  contest.start();
  EXPECT_TRUE(contest.state().results().absent());
  EXPECT_STREQ(ContestJudging::prizeFor(ContestJudging::runJudging(save, Rolls(rolls))), "BERRY");
}

TEST_F(Contest, NamesComeFromTheCartridgeWhereItHasThem) {
  const Table data =
      literal("{ gen2Trainers = { classes = { GARDENER = { name = 'DIGGER', trainers = { { name = 'AL' } } } } } }");
  // The data has one GARDENER, so 3 takes the class name from there and the trainer's own name
  // from the built-in list.
  for (const auto& [id, name] :
       {std::pair{1, "<PLAYER>"}, {2, "DIGGER AL"}, {3, "DIGGER EDDA"}, {11, "BLACKBELT TAMSEL"}, {12, ""}, {0, ""}})
    EXPECT_EQ(ContestJudging::contestantName(data, id, {}), name);
  EXPECT_EQ(ContestJudging::contestantName(data, 1, "ADA"), "ADA");
}

}  // namespace
}  // namespace kirvane::gen2
