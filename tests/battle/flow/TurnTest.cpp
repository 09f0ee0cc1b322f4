/*
 * Runs whole turns and checks the order within them: moves, poison, field effects, tokens,
 * switches, escapes and the end of the battle. After begin() the moves on both sides do no harm,
 * so HP is lost only through what a case adds. hear() records events as they arrive and wrap()
 * changes decisions; fight() or command() then plays the turn and returns its text.
 */
#include "battle/flow/Running.h"
#include "support/BattleTest.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

class Turn : public BattleTest {
 protected:
  // The player's is the faster one, and neither does any harm.
  void begin() {
    mon = give("KINDLET", 30, {"DAWDLE"});
    other = give("QUIB", 30, {"DAWDLE"});
    wild("DOZMUND", 10, {"DAWDLE"});
    start();
  }
  // The second argument is a Lua expression list over the event e; its values land in one note for
  // told().
  void hear(const char* event, const char* what) {
    game.events->on(event, game.lua(formatText("return function(e) tell(%s) end", what)));
  }
  Monster mon, other;
};

TEST_F(Turn, PoisonBitesAfterItsOwnersMoveOrUnderModernRulesAfterBoth) {
  begin();
  mon.status("PSN");
  EXPECT_THAT(fight(), Says("DAWDLE", "oison", "Enemy DOZMUND"));
  battle->set("ruleset"_n, Ruleset::allIn(game.data()).get(Ruleset::MODERN));
  EXPECT_THAT(fight(), Says("DAWDLE", "Enemy DOZMUND", "oison"));
  // Two turns, two bites of a sixteenth, each rounded down: out of 100 HP that would be 6 twice,
  // so 12.
  EXPECT_EQ(mon.hp(), mon.maxHp() - 2 * (mon.maxHp() / 16));
}

TEST_F(Turn, WhoKnocksTheOtherOutIsSparedItsPoison) {
  begin();
  teach(mon, {"FIREFLIES"});
  mon.status("PSN");
  enemy().mon().hp(1);
  fight();
  EXPECT_EQ(result, "win");
  EXPECT_EQ(mon.hp(), mon.maxHp());
}

TEST_F(Turn, ModsHearOfTheTurnAndMayChangeItsOrder) {
  begin();
  hear("battle.turn_started", "'started', e.turn, e.playerAction.id, e.enemyAction.id");
  hear("battle.move_used", "e.user.name");
  hear("battle.turn_ended", "'ended', e.turn");
  fight();
  EXPECT_EQ(told(), "started 1 DAWDLE DAWDLE, KINDLET, DOZMUND, ended 1");
  // Negates the usual answer, so the slower DOZMUND goes first in turn 2.
  wrap("battle.turn_order", "function(next) return not next() end");
  fight();
  EXPECT_EQ(told(), "started 2 DAWDLE DAWDLE, DOZMUND, KINDLET, ended 2");
}

TEST_F(Turn, ASwitchFreesFromAGripAndGivesTheEnemyAMoveButCountsNoTurn) {
  begin();
  hear("battle.battler_switched", "e.side.index, e.previous.name, e.battler.name, e.side.battlers[1] == e.battler");
  enemy().trappingTurns(3);
  battle->cursors().menuIndex(2);
  command("party");
  EXPECT_EQ(pick(1), "KINDLET is out there now!");
  EXPECT_THAT(pick(2), Says("KINDLET, stop! Take a breather!", "Go! QUIB!", "Enemy DOZMUND", "DAWDLE"));
  EXPECT_EQ(told(), "1 KINDLET QUIB true");
  EXPECT_FALSE(enemy().trappingTurns());
  EXPECT_EQ(battle->cursors().menuIndex(), 1);
  EXPECT_EQ(battle->tally().turnCount(), 0);
  EXPECT_TRUE(battle->tally().participates(mon) && battle->tally().participates(other));
}

TEST_F(Turn, FieldResidualsTakeOnlySoundRequestsAndSeeOnlyCopies) {
  begin();
  // Only the name may survive in the copy: the function, the NaN and the reference to itself are
  // left out.
  game.lua("local w = {name = 'hail', f = print, n = 0/0} w.self = w battle.field.weather = w");
  wrap("battle.field_residual", R"(function(_, context)
    seen = context
    context.battlers.enemy.types[1] = 'CHANGED'
    return {{side = 'player', amount = 2.5}, {side = 'player', amount = -1}, {side = 'both', amount = 1}, 4,
            {side = 'player', amount = 1, message = 7}, {side = 'player', amount = 1/0},
            {side = 'player', amount = 3, message = 'It hails.'}, {side = 'player', amount = 4}}
  end)");
  EXPECT_THAT(fight(), Says("It hails."));
  EXPECT_EQ(mon.hp(), mon.maxHp() - 7);
  EXPECT_EQ(spelled(game.lua("return seen.field")), spelled(literal("{weather = {name = 'hail'}, tokens = {}}")));
  EXPECT_FALSE(enemy().hasType("CHANGED"));
}

TEST_F(Turn, AFieldThatFellsBothIsALossWhenItTookTheLastOne) {
  begin();
  other.hp(0);
  hear("battle.fainted", "e.battler.name");
  wrap("battle.field_residual",
       "function() return {{side = 'enemy', amount = 999}, {side = 'player', amount = 1e300}} end");
  fight();
  EXPECT_EQ(told(), "KINDLET");
  EXPECT_EQ(result, "lose");
}

TEST_F(Turn, TokensTickFromTheLastToTheFirstAndExpire) {
  begin();
  // A token without turns stays. Each list is walked from its end, so one that expires can be
  // removed without shifting those still to come. The error in onExpire must not stop the tokens
  // after it.
  game.lua(R"(
    local function token(id, turns)
      return {id = id, turns = turns, onResidual = function() tell(id) end,
              onExpire = function(_, holder) tell('gone', holder.index) error('oops') end}
    end
    battle.field.tokens[1] = token('field')
    battle.sides[2].tokens = {token('short', 1), token('long', 2)})");
  fight();
  EXPECT_EQ(told(), "long, short, gone 2, field");
  fight();
  fight();
  EXPECT_EQ(told(), "long, gone 2, field, field");
}

TEST_F(Turn, WhatATokenWritesIntoHpIsMadeWholeAndMayFellAMonster) {
  begin();
  // 4 - 2.5 = 1.5 is cut to 1; the next turn's 1 - 2.5 = -1.5 becomes 0 and counts as a faint.
  game.lua(R"(
    battle.enemy.mon.hp = 4
    battle.field.tokens[1] = {id = 'hail', onResidual = function(b) b.enemy.mon.hp = b.enemy.mon.hp - 2.5 end})");
  fight();
  EXPECT_TRUE(enemy().mon().get("hp"_n).is(1));
  EXPECT_THAT(fight(), Says("keels over", "EXP"));
  EXPECT_TRUE(enemy().mon().get("hp"_n).is(0));
  EXPECT_EQ(result, "win");
}

TEST_F(Turn, TheLastMonsterThatAListenerFellsLosesTheBattle) {
  begin();
  other.hp(0);
  hear("battle.turn_started", "(function() battle.player.mon.hp = 0 end)()");
  EXPECT_THAT(fight(), Says("KINDLET", "keels over"));
  EXPECT_EQ(result, "lose");
}

TEST_F(Turn, ABrainDecidesUnlessItFailsOrNamesNobodyWhoCanFight) {
  give("KINDLET", 60, {"DAWDLE"});
  game.lua("game.data.trainers.OPP_RASCAL.brain = function(b) return think(b) end");
  trainer("OPP_RASCAL", 3);
  teach(enemy().mon(), {"DAWDLE"});
  battle->lineup().enemyParty().at(2).hp(0);
  start();
  const auto thinking = [&](const char* body) {
    game.lua(formatText("function think(b) %s end", body));
    return fight();
  };
  EXPECT_THAT(thinking(""), testing::Not(Says("Enemy")));
  // Index 1 is already out, 2 has fainted and 9 does not exist; these, an error and a plain number
  // fall back to the usual move. Returning nothing, as above, is a valid answer and leaves the
  // enemy idle.
  for (const char* body : {"error('no')", "return 5", "return {special = 'aiSwitch', index = 1}",
                           "return {special = 'aiSwitch', index = 2}", "return {special = 'aiSwitch', index = 9}"})
    EXPECT_THAT(thinking(body), Says("Enemy NIBBIN", "DAWDLE")) << body;
  EXPECT_THAT(thinking("return {special = 'aiSwitch', index = 3}"), Says("RASCAL sends BRAMBLIT!"));
}

TEST_F(Turn, EscapingGetsEasierWithEveryAttempt) {
  begin();
  struct Case {
    int own, theirs, attempt, draw;
    bool escapes;
  };
  // 50 against 200 gives 50 * 32 / (200 / 4) = 32, so a draw of 32 escapes and 33 does not. Each
  // earlier attempt adds 30: 182 on the sixth, 272 on the ninth, past a draw of 255. Equal speed
  // escapes even on 255. So do 3 / 4 = 0 and 1024 / 4 = 256, which is 0 in one byte.
  for (const Case& each : {Case{100, 100, 1, 255, true}, Case{50, 200, 1, 32, true}, Case{50, 200, 1, 33, false},
                           Case{50, 200, 6, 182, true}, Case{50, 200, 6, 183, false}, Case{50, 200, 9, 255, true},
                           Case{2, 3, 1, 255, true}, Case{300, 1024, 1, 255, true}}) {
    battle->set("runAttempts"_n, each.attempt - 1);
    luck({each.draw});
    EXPECT_EQ(battle->running().runRoll(each.own, each.theirs), each.escapes) << each.own << " " << each.draw;
  }
}

TEST_F(Turn, AFailedEscapeAndAnItemBothSpendTheTurn) {
  begin();
  mon.status("PSN");
  wrap("battle.run", "function(_, context) return context.attempts == 2 end");
  EXPECT_THAT(command("run"), Says("It cuts off the way out!", "Enemy DOZMUND", "oison"));

  battle->course().playQueue();
  battle->itemUsed({"Gulp."});
  EXPECT_THAT(play(), Says("Gulp.", "Enemy DOZMUND", "oison"));

  mon.set("status"_n, {});
  battle->course().playQueue();
  battle->itemUsed({"Better."});
  EXPECT_FALSE(player().shownStatus()) << "a cure is seen before its line";
  play();
  // This is attempt 2, as the items used in between do not count.
  EXPECT_EQ(command("run"), "Away, with all limbs attached!");
  EXPECT_EQ(result, "run");
}

TEST_F(Turn, NobodyRunsFromATrainer) {
  give("KINDLET", 30);
  trainer("OPP_RASCAL");
  start();
  EXPECT_EQ(command("run"), "A challenge is a challenge. No sneaking off!");
  EXPECT_EQ(battle->tally().runAttempts(), 0);
  EXPECT_EQ(result, "");
}

}  // namespace
}  // namespace kirvane
