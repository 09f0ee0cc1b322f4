/*
 * Covers how a battle is put together: the opposing party, its moves and values, hooks that alter
 * it, and the choice of who may fight. The player has two monsters throughout. Most tests change
 * the game's data or wrap the party hook first and then build battles, since the data is read at
 * that point; several build a number of battles in a row to show what carries over.
 */
#include "kirvane/Stats.h"
#include "support/BattleTest.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

class BattleSetup : public BattleTest {
 protected:
  BattleSetup() {
    give("KINDLET", 5);
    give("PECKIT", 5);
  }
  // Positions count from 1, and each id is followed by a blank, so the expected texts end in one.
  std::string movesOf(int position) {
    std::string ids;
    for (const MoveSlot slot : battle->lineup().enemyParty().at(position).moves()) ids += slot.id() + " ";
    return ids;
  }
};

TEST_F(BattleSetup, WhatTheDatasetLacksIsRefusedByName) {
  game.lua("game.data.trainers.OPP_RASCAL.parties[2] = {}");
  EXPECT_THAT(raised([&] { wild("NOBODY", 3); }), Says("NOBODY"));
  EXPECT_EQ(raised([&] { trainer("OPP_NOBODY"); }), "unknown trainer class OPP_NOBODY");
  EXPECT_EQ(raised([&] { trainer("OPP_RASCAL", 99); }), "trainer OPP_RASCAL has no party 99");
  EXPECT_EQ(raised([&] { trainer("OPP_RASCAL", 2); }), "party 2 of trainer OPP_RASCAL is empty");
  // The refusals come before the opponent is noted as seen, so a failed setup leaves the save
  // unchanged.
  EXPECT_TRUE(save().seen().empty());

  // Comes last because no ordinary battle can be built afterwards. A presentation can still be
  // made without the chart.
  game.data().set("type_chart"_n, {});
  EXPECT_EQ(raised([&] { wild("PECKIT", 3); }), "battle data has no type chart");
  EXPECT_EQ(BattleState::newPresentation(game)->battleKind(), "online");
}

TEST_F(BattleSetup, TrainersMonstersAreOfOneBuildAndLeadersKnowASignatureMove) {
  // QUIB is left with one starting move and nothing to learn, so whatever else shows up in its
  // list was added by the setup.
  game.lua(R"(
    local function of(species, level, moves) return {species = species, level = level, moves = moves} end
    local five = {of('QUIB', 9), of('QUIB', 9), of('QUIB', 9), of('QUIB', 9), of('KINDLET', 40)}
    game.data.trainers.OPP_MORDECK.parties = {five, five, five}
    game.data.kirvane.QUIB.level1Moves, game.data.kirvane.QUIB.learnset = {'BUMP'}, {}
    game.data.trainers.OPP_ROWDEN.parties = {five, {five[1], of('QUIB', 9, {'CUT', 'NO_SUCH'})}})");
  trainer("OPP_ROWDEN");
  EXPECT_EQ(movesOf(1), "BUMP ");
  // The signature move goes to the second member only, behind the move it already has.
  EXPECT_EQ(movesOf(2), "BUMP BIDE ");
  EXPECT_EQ(spelled(enemy().mon().dvs()),
            spelled(literal("{attack = 9, defense = 8, speed = 8, special = 8, hp = 8}")));
  // The stats must follow from these very values at level 9, and HP starts at the maximum.
  EXPECT_EQ(spelled(enemy().curStats()), spelled(Stats::calc(enemy().def(), 9, enemy().mon().dvs())));
  EXPECT_EQ(enemy().mon().hp(), enemy().mon().maxHp());

  trainer("OPP_ROWDEN", 2);
  // Moves listed in the data are taken as they are: BIDE is not added, and even an unknown id is
  // kept.
  EXPECT_EQ(movesOf(2), "CUT NO_SUCH ");
  // The fifth member's third move depends on which party is fought: TAKE_AIM in the second,
  // FISSURE in the third.
  trainer("OPP_MORDECK", 2);
  EXPECT_EQ(movesOf(5), "WAR_DANCE COIL_UP TAKE_AIM SLASH ");
  trainer("OPP_MORDECK", 3);
  EXPECT_EQ(movesOf(5), "WAR_DANCE COIL_UP FISSURE SLASH ");
  trainer("OPP_TULM3", 3);
  EXPECT_THAT(movesOf(1), Says("SKY_ATTACK"));
  EXPECT_THAT(movesOf(6), Says("FIRE_BLAST"));
}

TEST_F(BattleSetup, AModMayChangeAPartyButNotToOneThatCannotFight) {
  // Reads the global answer at each call, so one wrapper serves all the answers below. It tells
  // the size of the party it was offered.
  wrap("trainer.party", "function(next, class, index, party) tell(class, index, #party) return answer end");
  game.lua("answer = {{species = 'QUIB', level = 1e9}}");
  EXPECT_EQ(trainer("OPP_RASCAL").enemy().name(), "QUIB");
  EXPECT_EQ(told(), "OPP_RASCAL 1 2");
  // An answer with no usable monster in it falls back to the trainer's own party, which starts
  // with NIBBIN.
  for (const char* answer : {"nil", "7", "{}", "{3}", "{{species = 'NOBODY'}}"}) {
    game.lua(formatText("answer = %s", answer));
    EXPECT_EQ(trainer("OPP_RASCAL").enemy().name(), "NIBBIN") << answer;
  }
}

TEST_F(BattleSetup, WhatAModChangesInAPartyIsForThisBattleAlone) {
  wrap("trainer.party", "function(next) local party = next() party[1].level = party[1].level + 3 return party end");
  const int level = trainer("OPP_RASCAL").enemy().mon().level();
  // The hook raises the level by 3 each time. Were the data's own table handed out, the second
  // battle would be 3 levels higher than the first.
  EXPECT_EQ(trainer("OPP_RASCAL").enemy().mon().level(), level);
}

TEST_F(BattleSetup, AScopeNamesWhoMayFightOrIsIgnoredWithAWarning) {
  const auto scoped = [&](const char* scope) -> BattleState& {
    return adopt(BattleState::newTrainer(game, "OPP_RASCAL", 1, game.lua(formatText("return %s", scope))));
  };
  // {2} leaves a party of one, and it is the very monster at position 2, not a copy.
  EXPECT_EQ(scoped("{2}").playerPartyView().length(), 1);
  EXPECT_TRUE(player().mon().is(save().party().at(2)));

  // Positions must be whole, within the party of two, and not repeated.
  const std::pair<const char*, const char*> cases[] = {{"2", "is not a table"},
                                                       {"{2, x = 1}", "is malformed"},
                                                       {"{}", "is empty or sparse"},
                                                       {"{3}", "contains an invalid index"},
                                                       {"{2, 2}", "contains an invalid index"},
                                                       {"{1.5}", "contains an invalid index"}};
  for (const auto& [scope, fault] : cases) {
    // A new watch for each case, so exactly one warning is expected and earlier ones do not count.
    const LogWatch log;
    EXPECT_TRUE(scoped(scope).playerPartyView().is(save().party())) << scope;
    EXPECT_THAT(log.lines(), testing::ElementsAre(Says("party scope " + std::string(fault) + "; using full party")));
  }
}

}  // namespace
}  // namespace kirvane
