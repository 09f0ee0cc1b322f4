// What happens to a party as it walks and fights: friendship, the virus and berry juice.
#include "Menagerie.h"
#include "kirvane/gen2/BerryJuice.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Voskrus.h"

namespace kirvane::gen2 {
namespace {

struct Companionship : Menagerie {
  // Gives the records no field but `voskrus`, so two parties can be compared as text and a stray
  // write would show.
  static Party partyWith(const std::vector<int>& virusBytes) {
    Party party(Table::make());
    for (const int byte : virusBytes) party.append(Table::make({{"voskrus"_n, byte}}));
    return party;
  }
};

TEST_F(Companionship, AnEventMovesFriendshipByTheTierItWasIn) {
  listen("happiness.changed");
  const struct {
    Value event;
    int from;
    std::optional<int> to;
  } CASES[] = {{"GAINLEVEL", 99, 104},
               {"HAPPINESS_GAINLEVEL", 100, 103},
               {1, 199, 202},
               {1, 200, 202},
               {1, 254, 255},
               {"BEATENBYSTRONGFOE", 3, 0},
               {3, 200, 200},
               {19, 0, 10},
               {0, 9},
               {20, 9},
               {"LEVELUP", 9}};
  // The tiers change at 100 and 200: a gained level is worth 5 at 99, 3 at 100 and at 199, and 2
  // at 200. The result stays within 0 and 255, and an unknown number or name gives no value.
  for (const auto& each : CASES)
    EXPECT_EQ(Happiness::change(Monster(Table::make({{"happiness"_n, each.from}})), each.event), each.to) << each.from;
  // The delta told is what was really added, so 254 to 255 tells 1. A change of 0 is still told,
  // but the three unknown events are not.
  EXPECT_EQ(each(heard, "delta"_n), "5 3 3 2 1 -3 0 10");

  const Party party(literal("{{isEgg = true, hp = 1}, {hp = 0, caughtLocation = 133}, {hp = 1}}"));
  EXPECT_EQ(Happiness::changeParty(party, Happiness::GYMBATTLE), 1);
  EXPECT_EQ(Happiness::changeParty(party, Happiness::GYMBATTLE, true), 2);
  EXPECT_EQ(Happiness::firstMon(party), 2);
  // Missing friendship counts as 0. The second member had 3 from one gym battle and gains 10, as
  // its caughtLocation 133 is 5 without the top bit, the place given here. The third had 3 twice
  // and gains the plain 5.
  EXPECT_EQ(Happiness::levelUp(party.at(2), 5), 13);
  EXPECT_EQ(Happiness::levelUp(party.at(3), 0), 11);
}

TEST_F(Companionship, WalkingGivesAPointEvery512Steps) {
  listen("happiness.changed");
  for (const char* member : {"hp = 0", "happiness = 255", "isEgg = true, eggSteps = 9"})
    join(changed(make("PUP"), member));
  for (int step = 1; step <= 1024; step++) {
    // Has to be read before the step is taken: step 1 still owes 512, step 512 owes 1, and step
    // 513 owes 512 again.
    const int owed = Happiness::stepsToGain(save);
    Breeding::step(data, save);
    ASSERT_EQ(owed, 512 - (step - 1) % 512);
    ASSERT_EQ(Happiness::step(save), step % 512 == 0);
  }
  // The fainted member goes from 70 to 72, while the full one and the egg stay as they were. Only
  // two events are told for the whole party.
  EXPECT_EQ(each(save.party(), "happiness"_n), "72 255 70");
  EXPECT_EQ(each(heard, "reason"_n), "step step");
}

TEST_F(Companionship, TheVirusIsCaughtRarelyAndSpreadsToTheNextCleanNeighbour) {
  listen("voskrus.infected");
  const struct {
    std::vector<int> party, bytes;
    std::optional<int> slot;
    int byte = 0;
  } CASES[] = {
      {{}, {}},
      {{0, 0, 0}, {1}},
      {{0, 0, 0}, {0, 3}},
      {{0, 0, 0}, {0, 2, 7, 9, 0, 59}, 2, 0x41},
      {{0, 0, 0}, {0, 2, 1, 15}, 2, 0x01},
      {{0, 0x30}, {0, 0, 1}},
      {{0x31, 0}, {85}},
      {{0x31}, {0}},
      {{0x31, 0}, {84, 127}},
      {{0x31, 0x24, 0}, {84, 128}},
      {{0x31, 0x22, 0}, {84, 128}, 3, 0x23},
      {{0x31, 0x22}, {84, 128}},
      {{0, 0x30, 0x31}, {84}},
      {{0, 0, 0x31}, {84}, 2, 0x34},
  };
  // A fresh infection needs the bytes 0 and then less than 3. Next comes a slot, where 7 is drawn
  // again and 9 gives slot 2 by its low three bits, and then a strain, where 0 is drawn again.
  // Spreading needs a byte below 85, and then 128 or more to go right. It passes members still
  // ill, ends at a cured one or the party's edge, and 0x24 stops it too. The strain comes from the
  // last one passed: 0x22 makes 0x23.
  for (const auto& each : CASES) {
    const Party party = partyWith(each.party);
    std::vector<int> after = each.party;
    // Slots count from 1, the vector from 0.
    if (each.slot) after[*each.slot - 1] = each.byte;
    EXPECT_EQ(Voskrus::give(party, true, Rolls(each.bytes)), each.slot);
    EXPECT_EQ(spelled(party), spelled(partyWith(after)));
  }
  EXPECT_EQ(each(heard, "source"_n), "contracted contracted spread spread");
}

TEST_F(Companionship, TheVirusCountsTheDaysSinceTheLastPollAndLeavesItsStrain) {
  save.set("party"_n, partyWith({0x34, 0x32, 0x01, 0x30}));
  // The first poll only marks the day, and a later hour of that day changes nothing.
  EXPECT_FALSE(Voskrus::checkTick(save, {.day = 139}) || Voskrus::checkTick(save, {.day = 139, .hour = 23}));
  // Days wrap after 139, so day 2 is three days later: 0x34 becomes 0x31, 0x32 stops at 0x30, and
  // 0x01, which has no strain to leave, becomes 0.
  EXPECT_TRUE(Voskrus::checkTick(save, {.day = 2}));
  EXPECT_EQ(spelled(save.party()), spelled(partyWith({0x31, 0x30, 0, 0x30})));
  EXPECT_TRUE(Voskrus::inParty(save.party()) && Voskrus::isImmune(save.party().at(2)));
  EXPECT_TRUE(Voskrus::doublesStatExp(save.party().at(2)) && !Voskrus::doublesStatExp(save.party().at(3)));
  EXPECT_THAT(Voskrus::applyTick(save.party(), 139), testing::ElementsAre(1));
  EXPECT_FALSE(Voskrus::inParty(save.party()));
}

TEST_F(Companionship, BerryJuiceAndVirusWaitForTheBigCity) {
  save.set("party"_n, literal(R"({{species = 'PUP', item = 'BERRY'}, {species = 'PEBBREL', item = 'BELL'},
                                  {species = 'PEBBREL', item = 'BERRY'}, {species = 'PEBBREL', item = 'BERRY'}})"));
  // A flag of 1 is not `true`, so the city does not count as reached. The empty rolls go with
  // that, as no byte should be needed.
  save.set("engineFlags"_n, literal("{[21] = 1}"));
  EXPECT_FALSE(BerryJuice::convertAfterBattle(save, {}, Rolls{}) || Voskrus::giveAfterBattle(save, {}, Rolls{}));
  save.engineFlag(21, true);
  EXPECT_FALSE(BerryJuice::convertAfterBattle(save, {}, Rolls{16}) || Voskrus::giveAfterBattle(save, {}, Rolls{1}));
  // A byte of 15 succeeds where 16 did not. Slot 3 is the first PEBBREL that holds a BERRY, and
  // only that one is changed.
  EXPECT_EQ(BerryJuice::convertAfterBattle(save, {}, Rolls{15}), 3);
  EXPECT_EQ(each(save.party(), "item"_n), "BERRY BELL BERRY_JUICE BERRY");
}

}  // namespace
}  // namespace kirvane::gen2
