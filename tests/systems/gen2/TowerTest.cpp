/*
 * Checks the tower's entry rules, its block in the save, its rewards and its opponents on a
 * handful of made-up rows. The tower works on the same save that the tests write to, so a block
 * set there by hand is what its next call meets. An opponent is drawn first and beginBattle()
 * counts the battle after it. The streak tells the draw where to note its trainer, and the noted
 * trainers and the last two teams decide who may come next.
 */
#include "inventory/Bag.h"
#include "save/gen2/HallOfFame.h"
#include "support/Lua.h"
#include "support/Rolls.h"
#include "systems/gen2/BattleTower.h"

namespace kirvane::gen2 {
namespace {

// Only three of the four trainers are in the sample, so T3 is never drawn. The first group is
// empty, and the second has a species twice and an item twice, which gives the draw something to
// refuse.
constexpr auto TOWER_DATA = R"({
  kirvane = { A = { name = 'A', baseStats = { hp = 50 }, levelMoves = { { level = 1, move = 'BUMP' } } } },
  moves = { BUMP = { pp = 35 }, GROWL = { pp = 40 } },
  gen2Trainers = { battleTower = { levelGroups = 2, sampleTrainers = 3, classSprites = { MONK = 'SPRITE_MONK' },
    trainers = { { name = 'T0' }, { name = 'T1', class = 9, classId = 'MONK' }, { name = 'T2' }, { name = 'T3' } },
    groups = { {}, { { species = 'A', item = 'BERRY' }, { species = 'A' }, { species = 'B', item = 'BERRY' },
                     { species = 'C' }, { species = 'D' }, { species = 'E' }, { species = 'F' } } } } } })";

class Tower : public testing::Test {
 protected:
  Table data = literal(TOWER_DATA);
  Save save{Table::make()};
  BattleTower tower{save};
};

TEST_F(Tower, TheDeskNamesEveryBrokenRule) {
  const auto& [count, kinds, items, egg] = BattleTower::RULE_FAIL_TEXTS;
  // An egg is left out when species and items are compared: the egg that shares both with the
  // first member breaks only the egg rule. The members around an egg are still compared with each
  // other, and having no item is not a match.
  const std::pair<const char*, std::vector<std::string>> cases[] = {
      {"{ { species = 'A' }, { species = 'B' }, { species = 'C', item = 'I' } }", {}},
      {"nil", {count}},
      {"{ { species = 'A', item = 'I' }, { species = 'B' }, { species = 'C' }, { species = 'D', item = 'I' } }",
       {count, items}},
      {"{ { species = 'A', item = 'I' }, { species = 'B' }, { species = 'A', item = 'I', isEgg = true } }", {egg}},
      {"{ { species = 'A' }, { isEgg = true }, { species = 'A' } }", {kinds, egg}},
  };
  // The pair is copied, since the header and the tail are added to the labels. They appear only
  // when some rule is broken.
  for (auto [party, labels] : cases) {
    if (!labels.empty()) {
      labels.insert(labels.begin(), BattleTower::RULE_HEADER_TEXT);
      labels.push_back(BattleTower::RULE_TAIL_TEXT);
    }
    EXPECT_EQ(BattleTower::checkRules(Party(literal(party))), labels) << party;
  }
}

TEST_F(Tower, LevelGroupsOpenWithTheHallOfFameAndKeepOutTheMighty) {
  EXPECT_EQ(tower.levelGroupRows().length(), 4);
  HallOfFame::induct(save, {}, {});
  EXPECT_EQ(spelled(tower.levelGroupRows().get(10)), spelled(literal("{ group = 10, level = 100 }")));
  // Two groups share a room, as (group - 1) / 2 gives: 3 is in room 1 and 10 in room 4. Group 0
  // stays in room 0.
  for (const auto& [group, room] : {std::pair{0, 0}, {2, 0}, {3, 1}, {10, 4}})
    EXPECT_EQ(BattleTower::roomOf(group), room);

  const Party party(literal(
      "{ { species = 'A', level = 5 }, { species = 'OSMIRA', level = 70 }, { species = 'PYRROW', level = 65 } }"));
  // Level 70 is above group 6's 60 but not above group 7's 70.
  EXPECT_TRUE(BattleTower::levelCheck(party, 6) && !BattleTower::levelCheck(party, 7));
  EXPECT_EQ(BattleTower::ubersCheck(party, 6), "PYRROW");
  EXPECT_FALSE(BattleTower::ubersCheck(party, 7));
}

TEST_F(Tower, ItsBlockIsMendedAndCountsTheBattles) {
  // Unfit values are mended one by one: '6.5' counts as 6, -2 as 0, a string for a table as an
  // empty one, and 258 keeps its low byte, 2. Fields that are not there get their defaults.
  save.set("battleTower"_n, literal("{ streak = '6.5', levelGroup = -2, saveFileFlags = 258, trainers = 'x' }"));
  EXPECT_EQ(tower.saveFileFlag(BattleTower::SAVEFILE_EXPLANATION), 2);
  EXPECT_EQ(tower.saveFileFlag(BattleTower::SAVEFILE_REGISTERED), 0);
  // Setting a flag twice must not add it twice: 2 with 1 set is 3 and stays 3.
  for (int twice = 0; twice < 2; twice++) tower.setSaveFileFlag(BattleTower::SAVEFILE_REGISTERED);
  EXPECT_EQ(tower.beginBattle(), 7);
  EXPECT_EQ(spelled(tower.state()), spelled(literal(R"({ streak = 7, best = 0, challenge = 2, inChallenge = false,
    prevTeams = {}, levelGroup = 0, saveFileFlags = 3, trainers = {}, reentry = false })")));
}

TEST_F(Tower, TheRewardsRollFoldsBackAndSkipsWhatIsNoVitamin) {
  const Table order = literal("{ 'POTION', 'HP_UP', 'PROTEIN', 'IRON', 'CARBOS', 'LUCKY_PEBBLE', 'CALCIUM', 'PP_UP' }");
  // Roll 7 gives the first vitamin, 0 the second, and so on to 4; 5 and 6 fold back to the first
  // two. Roll 3 lands on LUCKY_PEBBLE and is rolled again, here with 4 for CALCIUM. If it keeps
  // landing there, HP_UP ends it.
  const std::pair<std::vector<int>, const char*> cases[] = {{{7}, "HP_UP"},      {{0}, "PROTEIN"},
                                                            {{3, 4}, "CALCIUM"}, {{5}, "HP_UP"},
                                                            {{6}, "PROTEIN"},    {std::vector(64, 3), "HP_UP"}};
  for (const auto& [rolls, item] : cases) EXPECT_EQ(BattleTower::rollReward(order, Rolls(rolls)), item);
  EXPECT_FALSE(BattleTower::rollReward(literal("{ 'HP_UP' }"), Rolls{}));
}

TEST_F(Tower, ARewardThatTheBagWouldRefuseIsKeptForLater) {
  // A full bag still takes the reward onto a stack of 94, but not onto 95. With a slot free, even
  // a stack of 99 is no hindrance.
  EXPECT_TRUE(BattleTower::rewardFits(20, 20, 94) && BattleTower::rewardFits(19, 20, 99));
  EXPECT_FALSE(BattleTower::rewardFits(20, 20, 95) || BattleTower::rewardFits(20, 20, {}));

  data.set("constants"_n, literal("{ bagSize = 2 }"));
  tower.state().reward("IRON");
  for (const char* held : {"{}", "{ IRON = 94 }", "{ IRON = 95 }", "{ IRON = 94, A = 1 }", "{ A = 1, B = 1 }"}) {
    save.set("inventory"_n, literal(held));
    // The offer is read before add() changes the bag, and must foretell what add() then does. In a
    // bag of two, 95 IRON alone leaves room for a second stack, while A and B leave none. POTION
    // is offered then, but IRON stays noted.
    const std::string offered = tower.rewardOnOffer(data);
    EXPECT_EQ(offered, Bag(save, data).add("IRON", BattleTower::REWARD_QUANTITY) ? "IRON" : "POTION") << held;
    EXPECT_EQ(tower.state().reward(), "IRON");
  }
}

TEST_F(Tower, NoTrainerAndNoSpeciesComesAgainWhileThereAreOthers) {
  const auto next = [&](const Rolls& rolls) {
    const auto opponent = tower.drawOpponent(data, rolls);
    tower.beginBattle();
    std::string told = opponent->name + " " + opponent->sprite.value_or("-") + " ";
    for (const Table& row : opponent->rows) told += Monster(row).species();
    return told;
  };
  // Group 9 is past the last and counts as group 2. A roll counts only the rows still allowed:
  // after A go the second A and B, which has the same item, so roll 0 is C. Against A, C and D,
  // roll 2 among B, E and F is F. Then all six species are taken, and the rolls count through the
  // whole group, repeats allowed.
  tower.state().levelGroup(9);
  EXPECT_EQ(next({1, /**/ 0, 0, 0}), "T1 SPRITE_MONK ACD");
  EXPECT_EQ(next({1, /**/ 2, 0, 0}), "T2 - FBE");
  EXPECT_EQ(next({0, /**/ 6, 6, 0}), "T0 - FFA") << "all were refused";
  EXPECT_EQ(spelled(tower.state().prevTeams()),
            spelled(literal("{ prev = { 'F', 'F', 'A' }, prevPrev = { 'F', 'B', 'E' } }")));

  tower.state().levelGroup(0);
  // A streak past the end is noted at place 7, the last. All three trainers have been, so roll 2
  // may bring T2 again, with no monsters from the empty group.
  tower.state().streak(9);
  EXPECT_EQ(next({2}), "T2 - ");
  EXPECT_EQ(spelled(tower.state().trainers()), spelled(literal("{ 1, 2, 0, [7] = 2 }")));
  tower.resetTrainers();
  EXPECT_TRUE(tower.state().trainers().empty() && tower.state().streak() == 0);
  EXPECT_FALSE(tower.drawOpponent({}, Rolls{}));
}

TEST_F(Tower, AnOpponentsMonstersAreAsStored) {
  const Table stored = literal(R"({ species = 'A', level = 20, item = 'BERRY', happiness = 255, experience = 1234,
    moves = { 'GROWL', 'BUMP', 'GONE' }, pp = { 3 }, dvs = { attack = 1, defense = 2, speed = 3, special = 4 },
    statExp = { hp = 7 }, maxHp = 90, stats = { hp = 90, attack = 11 } })");
  const std::string before = spelled(stored);
  const Party party = BattleTower::battleParty(
      data, {literal("{ species = 'GONE' }"), stored, literal("{ species = 'A', level = 5 }")});
  // The row of an unknown species is dropped, and the others close up.
  ASSERT_EQ(party.length(), 2);
  Monster first = party.at(1);
  // Stored pp is kept and a missing one filled from the move's own. A move that the data lacks
  // stays in its place with 0.
  EXPECT_EQ(spelled(first.moves()), spelled(literal(R"({ { id = 'GROWL', pp = 3, maxPp = 40 },
    { id = 'BUMP', pp = 35, maxPp = 35 }, { id = 'GONE', pp = 0, maxPp = 0 } })")));
  EXPECT_EQ(
      std::tuple(first.hp(), first.stats().attack(), first.experience(), first.happiness(), first.dvs()[Stat::speed]),
      std::tuple(90, 11, 1234, 255, 3));
  EXPECT_EQ(first.item(), "BERRY");
  EXPECT_EQ(party.at(2).moves().at(1).id(), "BUMP");

  first.stats().set("attack"_n, 1);
  first.statExp().put(Stat::hp, 1);
  EXPECT_EQ(spelled(stored), before) << "the cache's row is the next opponent's too";
}

}  // namespace
}  // namespace kirvane::gen2
