/*
 * Knocks out one side or both in a running battle and checks what follows: experience, new levels,
 * the next monster, blackouts and the result. A party comes from give() and a foe from wild() or
 * trainer(); start() plays the opening, and a fixture helper then causes the fall and returns the
 * text shown. Lua listeners and hooks report through tell(), and told() reads that back. Party,
 * inventory and money stay in one save, so a later battle in the same case starts from what the
 * earlier one left.
 */
#include "audio/Music.h"
#include "kirvane/Growth.h"
#include "support/BattleTest.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::Not;

class Fainting : public BattleTest {
 protected:
  // The next blow of either side ends it.
  std::string knockOut() {
    teach(player().mon(), {"FIREFLIES"});
    teach(enemy().mon(), {"DAWDLE"});
    enemy().mon().hp(1);
    return fight();
  }
  std::string goDown() {
    teach(player().mon(), {"DAWDLE"});
    teach(enemy().mon(), {"FIREFLIES"});
    player().mon().hp(1);
    return fight();
  }
  std::string fallTogether(bool playerFirst) {
    // Both falls run in one queued action, so no turn comes between them. onFaint runs twice for
    // each side, and the exact texts expected below leave no room for a second line from the
    // repeat.
    game.lua(formatText(R"(
      battle.phase, battle.afterQueue = 'messages', 'menu'
      battle:act(function()
        for _, side in ipairs(%s) do battle[side].mon.hp = 0 battle:onFaint(battle[side]) battle:onFaint(battle[side]) end
      end))",
                        playerFirst ? "{'player', 'enemy'}" : "{'enemy', 'player'}"));
    return play();
  }
  std::string closeStats() {
    EXPECT_EQ(topId(), "stats");
    press(".A");
    return play();
  }
  // One point short of the level, so any gain reaches it. The level itself is left alone: a
  // monster given at 10 and set short of 12 goes through 11 and 12 in one award.
  void shortOf(Monster mon, int level) { mon.exp(Growth(game.data(), mon.speciesIn(game.data())).expFor(level) - 1); }
};

TEST_F(Fainting, ExperienceIsSharedAsTheCartridgeSharesIt) {
  struct Case {
    const char *setUp, *shares;
  };
  game.lua("game.data.kirvane.NIBBIN.baseExp = 64");
  game.events->on("battle.exp_gained", game.lua("return function(e) tell(e.mon.species, e.gained) end"));
  for (const char* species : {"KINDLET", "QUIB", "PECKIT"}) give(species, 60);
  for (const Case& each : {
           // A full award is 64 * 10 / 7 = 91. Two fighters halve the base first: 32 * 10 / 7 =
           // 45. A changed otId or the traded mark pays half as much again, 136. With EXP_ALL the
           // fighter gets 45 and the other 32 is split by the party of three: 10 * 10 / 7 = 14. A
           // fainted QUIB gets nothing but still counts in the split, as two sharers would get 22.
           // Rows build on one another: marks are cleared again, while EXP_ALL stays for the last.
           Case{"", "KINDLET 91"},
           Case{"fought[party[2]] = true", "KINDLET 45, QUIB 45"},
           Case{"fought[party[1]] = nil", "KINDLET 91"},
           Case{"party[1].otId = 1", "KINDLET 136"},
           Case{"party[1].otId, party[1].traded = nil, true", "KINDLET 136"},
           Case{"party[1].traded, game.save.inventory.EXP_ALL = nil, 1", "KINDLET 45, KINDLET 14, QUIB 14, PECKIT 14"},
           Case{"party[2].hp = 0", "KINDLET 45, KINDLET 14, PECKIT 14"},
       }) {
    wild("NIBBIN", 10);
    start();
    game.lua(formatText("local party, fought = game.save.party, battle.participants %s", each.setUp));
    knockOut();
    EXPECT_EQ(told(), each.shares) << each.setUp;
    EXPECT_EQ(result, "win");
  }
}

TEST_F(Fainting, AModMayPayTheSharesItself) {
  give("KINDLET", 60);
  const Monster bystander = give("QUIB", 60);
  const int before = bystander.exp();
  // The hook never calls the function it wraps, so KINDLET gets no standard share. The second
  // applyShare names no party member and a NaN share, and QUIB's gain must come through
  // regardless.
  wrap("battle.exp_award", "function(_, c) c.applyShare(game.save.party[2], 1, 'expAll') c.applyShare({}, 0/0) end");
  wild("NIBBIN", 10);
  start();
  EXPECT_THAT(knockOut(), testing::AllOf(Says("QUIB earned through EXP.ALL"), Not(Says("KINDLET earned"))));
  EXPECT_GT(bystander.exp(), before);
}

TEST_F(Fainting, EachLevelHasItsLineItsStatsAndItsMovesAndTheBattlerFightsOnWithThem) {
  game.lua("game.data.kirvane.KINDLET.learnset = {{level = 11, move = 'CUT'}, {level = 12, move = 'FLY'}}");
  const Monster mon = give("KINDLET", 10);
  shortOf(mon, 12);
  const int attack = mon.stats()[Stat::attack];
  trainer("OPP_RASCAL");
  start();
  EXPECT_THAT(knockOut(), Says("Enemy NIBBIN keels over!", "KINDLET earned", "KINDLET rose to level 11!"));
  // Each level is finished before the next begins: stats box, move, then the next level's line.
  // RASCAL's next monster waits for both.
  EXPECT_EQ(closeStats(), "KINDLET learns CUT! | KINDLET rose to level 12!");
  EXPECT_EQ(closeStats(), "KINDLET learns FLY! | RASCAL sends PECKIT!");
  EXPECT_GT(player().curStats()[Stat::attack], attack);
  EXPECT_EQ(player().curMoves().length(), 3);
  EXPECT_EQ(player().shownHP(), mon.maxHp());
}

TEST_F(Fainting, AFifthMoveIsAskedAboutAndEvolutionsComeBeforeTheBattleIsLeft) {
  const Monster mon = give("KINDLET", 22, {"FIREFLIES", "CUT", "FLY", "DIG"});
  give("SPRIGGLE", 30);  // could evolve, but has not grown
  shortOf(mon, 23);
  wild("NIBBIN", 3, {"DAWDLE"});
  start();
  enemy().mon().hp(1);
  fight();
  closeStats();
  EXPECT_EQ(game.stack().at(2).get("screenId"_n).text(), "MoveLearnMenu");
  while (topId() != "battle") game.stack().pop();

  // The bound turns a stuck screen into a failed expectation. Pressing stops once the species
  // changes, while the battle must still be at the bottom of the stack.
  for (int presses = 0; presses < 3000 && mon.species() == "KINDLET"; presses++) press("A.");
  EXPECT_TRUE(game.stack().at(1).is(battleFace));
  for (int presses = 0; presses < 3000 && result.empty(); presses++) press("A.");
  EXPECT_EQ(result, "win");
  EXPECT_EQ(mon.species(), "KINDLORN");
  EXPECT_EQ(save().party().at(2).species(), "SPRIGGLE");
}

TEST_F(Fainting, BeforeATrainersNextMonsterThePlayerMayShift) {
  const Monster first = give("KINDLET", 60), second = give("QUIB", 60);
  give("PECKIT", 5).hp(0);
  trainer("OPP_RASCAL", 3);
  battle->lineup().enemyParty().at(2).hp(0);
  start();
  EXPECT_THAT(knockOut(), Says("RASCAL reaches for BRAMBLIT!", "Will ARLO send someone else?"));
  answer(true);
  EXPECT_EQ(pick(1), "KINDLET is out there now!");
  EXPECT_EQ(pick(3), "That one is out like a light.");
  EXPECT_THAT(pick(2), Says("RASCAL sends BRAMBLIT!", "KINDLET, stop!", "Go! QUIB!"));
  // The tally starts afresh for BRAMBLIT: KINDLET left before facing it, so QUIB counts and
  // KINDLET does not.
  EXPECT_FALSE(battle->tally().participates(first));
  EXPECT_TRUE(battle->tally().participates(second));
  EXPECT_TRUE(save().seen().get("BRAMBLIT"_n).isTrue());
}

TEST_F(Fainting, TheStyleSetOffersNoShiftAndAModMayChooseIt) {
  give("KINDLET", 60);
  give("QUIB", 60);
  game.lua("game.save.options.battleStyle = 'SET'");
  trainer("OPP_RASCAL", 3);
  start();
  EXPECT_THAT(knockOut(), Not(Says("reaches")));
  wrap("battle.style", "function() return 'shift' end");
  EXPECT_THAT(knockOut(), Says("reaches"));
}

TEST_F(Fainting, ABeatenTrainerSaysHisPieceAndPays) {
  listen();
  give("KINDLET", 60);
  trainer("OPP_GARDENER");
  // Two page breaks in a row, yet no empty page may show between the sentences.
  battle->course().endBattleText("Oh no.\f\fMy poor beds!");
  battle->course().endBattleSound("Get_Item1");
  battle->tally().payDay(40);
  start();
  told();
  EXPECT_THAT(knockOut(), Says("earned",
                               "ARLO has beaten GARDENER! | GARDENER: Oh no. | My poor beds! | "
                               "ARLO pockets ¥132! | ARLO sweeps up ¥40!"));
  EXPECT_THAT(told(), Says("Knockout_Drop", "Knockout_Land", "Get_Item1"));
  EXPECT_EQ(save().money(), 3000 + 22 * 6 + 40);
  EXPECT_EQ(result, "win");
  Music::stop();
}

TEST_F(Fainting, ATrainersNameDoesNotPushHisWordsOutOfTheBox) {
  give("KINDLET", 60);
  trainer("OPP_GARDENER").course().endBattleText("Mind the beds on\nyour way out!");
  start();
  // Replaced after the opening, to catch the raw string with its breaks. The name takes up the
  // first line, so the text's own line break has to become a vertical tab.
  game.lua("battle.sayNext = function(b, text) if text:find('beds') then tell(text) end end");
  knockOut();
  EXPECT_EQ(told(), "GARDENER:\nMind the beds on\vyour way out!");
}

TEST_F(Fainting, AReplacementIsForcedAndCostsNoTurn) {
  give("KINDLET", 5);
  give("QUIB", 5);
  trainer("OPP_ROWDEN");
  start();
  EXPECT_THAT(goDown(), Says("KINDLET keels over!"));
  press(".B");
  play();
  EXPECT_EQ(pick(1), "That one is out like a light.");
  // The whole text is compared, so an enemy move after the replacement would fail here.
  EXPECT_EQ(pick(2), "Go! QUIB!");
  EXPECT_FALSE(battle->tally().participates(save().party().at(1)));
}

TEST_F(Fainting, InTheWildThePlayerMayRunInPlaceOfSendingAnother) {
  give("KINDLET", 5);
  give("QUIB", 5);
  give("PECKIT", 5);
  // The speed must be that of the party's first both times, though QUIB is the one that has fallen
  // by the second. Attempts add up over the battle: the first fails, the second succeeds.
  wrap("battle.run", "function(_, c) tell(c.pSpd == game.save.party[1].stats.speed) return c.attempts == 2 end");
  wild("NIBBIN", 30);
  start();
  EXPECT_THAT(goDown(), Says("Send in the next one?"));
  EXPECT_EQ(answer(false), "It cuts off the way out!");
  pick(2);
  goDown();
  answer(false);
  EXPECT_EQ(told(), "true, true");
  EXPECT_EQ(result, "run");
}

TEST_F(Fainting, ABlackoutHandsBackAtOnceButTheFirstFightInTheLabFades) {
  const Monster mon = give("KINDLET", 5);
  game.events->on("screen.pushed", game.lua("return function() tell('screen') end"));
  trainer("OPP_TULM1");
  start();
  told();
  EXPECT_THAT(goDown(), Says("BRAM: Was that your warm-up?", "ARLO has nobody left standing!", "ARLO sees the world"));
  EXPECT_EQ(told() + result, "lose");

  // HP has to be above zero again, since a battle begun with nobody standing is lost at once.
  game.lua("game.save.player.map, game.save.party[1].hp = 'TOBRINS_LAB', 9");
  trainer("OPP_TULM1");
  start();
  told();
  EXPECT_THAT(goDown(), testing::EndsWith("BRAM: Was that your warm-up?"));
  EXPECT_FALSE(battle->scenery().blackedOut());
  EXPECT_EQ(told() + result, "screenlose");
}

TEST_F(Fainting, FallingTogetherWithTheLastOneIsALossInEitherOrder) {
  struct Case {
    const char* oppClass;
    bool playerFirst;
    int prize;  // he pays for his last one, unless he has won by then
  };
  Monster mon = give("KINDLET", 60);
  // GARDENER pays when his last one falls first; RASCAL still has others to send and pays in
  // neither order.
  for (const Case& each : {Case{"OPP_GARDENER", true, 0}, Case{"OPP_GARDENER", false, 22 * 6},
                           Case{"OPP_RASCAL", true, 0}, Case{"OPP_RASCAL", false, 0}}) {
    mon.hp(9);
    const int exp = mon.exp();
    const double money = save().money();
    trainer(each.oppClass);
    start();
    const std::string said = fallTogether(each.playerFirst);
    EXPECT_THAT(said, testing::EndsWith("ARLO sees the world go dark!")) << each.oppClass;
    EXPECT_EQ(said.find("ARLO pockets") != said.npos, each.prize > 0) << said;
    EXPECT_EQ(save().money() - money, each.prize) << each.oppClass;
    // Even where the enemy fell first, a monster that is down itself by then earns nothing.
    EXPECT_EQ(mon.exp(), exp);
    EXPECT_EQ(result, "lose");
  }
}

TEST_F(Fainting, FallingTogetherWithAWildOneIsAWinWhileAnotherStands) {
  give("KINDLET", 60);
  give("QUIB", 60);
  wild("NIBBIN", 3);
  start();
  EXPECT_EQ(fallTogether(true), "KINDLET keels over! | Enemy NIBBIN keels over!");
  EXPECT_EQ(result, "win");

  // Nobody has earned it by fighting, but what is shared still goes to whoever stands.
  save().party().at(1).hp(9);
  game.lua("game.save.inventory.EXP_ALL = 1");
  wild("NIBBIN", 3);
  start();
  EXPECT_THAT(fallTogether(true), testing::AllOf(Says("QUIB earned through EXP.ALL"), Not(Says("KINDLET earned"))));
}

TEST_F(Fainting, ABattleEndsOnceAndNeverHandsBackAPartyThatCannotWalk) {
  give("KINDLET", 5);
  game.events->on("battle.ended", game.lua("return function(e) tell(e.result, #game.stack.states) end"));
  wild("NIBBIN", 3).tally().payDay(40);
  start();
  player().mon().hp(0);
  // The second call must not hand back again. With the only monster down the result becomes lose,
  // so the 40 from payDay stays unpaid, and the listener finds the stack already empty.
  battle->finish();
  battle->finish();
  EXPECT_EQ(told(), "lose 0");
  EXPECT_EQ(result, "lose");
  EXPECT_EQ(save().money(), 3000);
  EXPECT_EQ(timesLogged("battle finished run with no healthy party; forcing blackout"), 1);
}

}  // namespace
}  // namespace kirvane
