/*
 * Drives the battle menus with button strings and checks cursors, phase, move order and texts,
 * then Mimic's copies and how they are undone. The fixture brings a battle to its first menu;
 * press() feeds single buttons, fight() and command() make a whole choice, and play() runs on and
 * returns what was said. Lua hooks and replaced functions stand in for the enemy's choice, a mod's
 * screen or the turn itself.
 */
#include "battle/flow/BattleMenus.h"
#include "battle/flow/Mimic.h"
#include "support/BattleTest.h"

namespace kirvane {
namespace {

class BattleMenu : public BattleTest {
 protected:
  BattleMenu() {
    mon = give("KINDLET", 20, {"DAWDLE", "GROWL", "MIMIC"});
    give("QUIB", 20, {"DAWDLE"});
    wild("DOZMUND", 10, {"DAWDLE", "SPLATTER"});
    // The hook ignores the usual choice: the enemy uses its first move, here DAWDLE, so a case
    // gets another enemy move just by teaching one.
    game.hooks->wrap("battle.enemy_action", game.lua("return function(_, b) return b.enemy.curMoves[1] end"));
    luck({}, 0);
    start();
  }
  std::string known() {
    std::string ids;
    for (const MoveSlot slot : mon.moves()) ids += slot.id() + " ";
    return ids;
  }
  std::string phase() { return battle->course().phase(); }
  Monster mon;
};

TEST_F(BattleMenu, TheCommandsAreAGridThatDoesNotWrapAndTheMovesAListThatDoes) {
  const std::pair<const char*, int> ways[] = {{"l", 1}, {"r", 2}, {"r", 2}, {"d", 4}, {"d", 4}, {"l", 3}, {"uB", 1}};
  for (const auto& [buttons, position] : ways) {
    press(buttons);
    EXPECT_EQ(battle->cursors().menuIndex(), position) << buttons;
  }
  // From 1, up wraps to 3; two downs then go by way of 1 to 2. That position outlasts B, so the
  // next A picks the second move.
  press("Au");
  EXPECT_EQ(battle->cursors().moveIndex(), 3);
  press("ddB");
  EXPECT_EQ(phase(), "menu");
  press("A.A");
  EXPECT_THAT(play(), Says("GRUMBLE"));
  EXPECT_EQ(battle->cursors().moveIndex(), 2);
}

TEST_F(BattleMenu, SelectReordersMovesAndTheDisabledMarkGoesAlong) {
  player().disabledSlot(3);
  // The first s marks slot 3 and the second swaps it with slot 1, so the block moves from 3 to 1.
  // After that, A completes a swap just as s does and starts no turn.
  press("Aus.s");  // the cursor has jumped to the move last used
  EXPECT_EQ(known(), "MIMIC GROWL DAWDLE ");
  EXPECT_EQ(player().disabledSlot(), 1);
  press("sdA");
  EXPECT_EQ(known(), "GROWL MIMIC DAWDLE ");
  EXPECT_EQ(battle->cursors().moveIndex(), 2);
  EXPECT_EQ(phase(), "moveSelect");
}

TEST_F(BattleMenu, AMoveThatCannotBeUsedCostsNoTurnAndWithoutAnyItStruggles) {
  player().disabledSlot(1);
  player().disabledTurns(5);
  mon.moves().at(2).pp(0);
  EXPECT_EQ(fight(1), "That move is blocked for now!");
  EXPECT_EQ(fight(2), "That move has run out of PP!");
  EXPECT_EQ(battle->tally().turnCount(), 0);
  mon.moves().at(3).pp(0);
  EXPECT_THAT(fight(), Says("KINDLET has no moves left!", "STRUGGLE"));
}

TEST_F(BattleMenu, OfAModsPartyMenuOnlyTheFirstGoodAnswerCountsAndNoneFollowsWhenItFails) {
  const auto twoTurns = Says("DOZMUND uses", "DOZMUND uses");
  // The menu closes itself and then answers several times over, raising an error at the end if
  // fails is set. One POTION is gone after three answers, and a switch made before the error
  // stands.
  game.lua(
      "game.data.screens = {PartyMenu = function(game, options) return {update = function() game.stack:pop() "
      "for _, place in ipairs(answers) do options.onSwitch(game.save.party[place]) end assert(not fails) end} end}");
  game.lua("answers = {1, 2, 2} game.save.party[2].hp = 1 game.save.inventory = {POTION = 5}");
  command("item");
  press("A.");
  EXPECT_TRUE(game.stepUntil([&] { return topId() != "text" || (press("A"), false); }));
  press("B");
  EXPECT_THAT(play(), Not(twoTurns));
  EXPECT_EQ(game.lua("return game.save.inventory.POTION").integer(), 4);

  game.lua("answers, fails = {2, 2}, true");
  command("party");
  game.step();
  EXPECT_THAT(play(), Not(twoTurns));
  EXPECT_EQ(topId(), "battle");
  EXPECT_EQ(player().mon().species(), "QUIB");

  game.lua("answers, fails = {2, 1, 2}, false");
  player().mon().hp(0);
  play();
  game.step();
  play();
  EXPECT_EQ(player().mon().species(), "KINDLET") << "whoever must send one out may try again";
}

TEST_F(BattleMenu, SomeLocksSkipTheMenuAndOthersOnlyTheMoves) {
  struct Case {
    const char *state, *action;
    bool skipsMenu;
  };
  game.lua("battle.resolveTurn = function(_, action) tell(action.special or action.id) end");
  // Some rows set two states to show which goes first: recharge before rage, trapping before bide.
  // Zero is true in Lua, yet trappingTurns = 0 on the player locks nothing while bideTurns = 0
  // does, and on the enemy it still binds.
  for (const Case& each :
       {Case{"p.mustRecharge, p.rageMove = true, m", "recharge", true}, Case{"p.charging = m", "GROWL", true},
        Case{"p.thrashTurns, p.thrashMove = 1, m", "GROWL", true}, Case{"p.rageMove = m", "GROWL", true},
        Case{"p.trappingTurns, p.bideTurns = 1, 1", "trapping", false},
        Case{"p.trappingTurns, p.bideTurns = 0, 0", "bide", false},
        Case{"battle.enemy.trappingTurns = 0", "bound", false}}) {
    // A new battler drops the flags of the row before. The enemy is not rebuilt, so its row comes
    // last.
    battle->lineup().player(BattleState::makeBattler(game.data(), mon, true));
    game.lua(formatText("local p = battle.player local m = p.curMoves[2] %s", each.state));
    game.step();
    EXPECT_EQ(told(), each.skipsMenu ? each.action : "") << each.state;
    EXPECT_EQ(battle->menus().chooseMenu("fight").message(), each.skipsMenu ? "battle menu is not ready" : "");
    EXPECT_EQ(told(), each.skipsMenu ? "" : each.action) << each.state;
  }
}

TEST_F(BattleMenu, AFlinchOutlastsTheTurnOnlyForOneThatIsLocked) {
  player().flinched(true);
  enemy().flinched(true);
  enemy().mustRecharge(true);
  game.step();
  EXPECT_FALSE(player().flinched());
  EXPECT_TRUE(enemy().flinched());
}

TEST_F(BattleMenu, StartReachesAModOnlyWhereACheckpointCouldBeTaken) {
  wrap("battle.menu_auxiliary", "function(_, g, context) tell(g == game, context.kind) return true end");
  press("S.");
  EXPECT_EQ(told(), "");
  game.lua("battle.checkpointOrigin = {kind = 'wild_encounter'}");
  // A is held down during S, and the phase must still be menu: a press the hook has handled may
  // not open the moves as well.
  game.hold(Button::a);
  press("S");
  EXPECT_EQ(told(), "true wild");
  EXPECT_EQ(phase(), "menu");
}

TEST_F(BattleMenu, MimicCopiesThePickIntoItsOwnSlotWithItsOwnPP) {
  fight(3);
  ASSERT_EQ(phase(), "mimicSelect");
  press("BdA");
  EXPECT_THAT(play(), Says("KINDLET picks up SPLATTER!", "DAWDLE"));
  EXPECT_EQ(known(), "DAWDLE GROWL SPLATTER ");
  EXPECT_EQ(mon.moves().at(3).pp(), 7);
}

TEST_F(BattleMenu, EveryWayOutOfPlayUndoesACopy) {
  const auto copyTwice = [&] {
    // The second copy lands on the first, and what comes back later must be MIMIC, not DAWDLE.
    for (const int slot : {1, 2}) battle->mimic().applyMimic(player(), enemy(), mon.moves().at(3), slot);
    ASSERT_EQ(known(), "DAWDLE GROWL SPLATTER ");
  };
  copyTwice();
  battle->resolveSwitch(save().party().at(2));
  play();
  EXPECT_EQ(known(), "DAWDLE GROWL MIMIC ");
  EXPECT_TRUE(battle->tally().mimicRestores().absent());

  battle->resolveSwitch(mon);
  play();
  copyTwice();
  game.stack().pop();
  EXPECT_EQ(known(), "DAWDLE GROWL MIMIC ");
  EXPECT_FALSE(mon.moves().at(3).mimic());
}

TEST_F(BattleMenu, AMoveThatIsOnlyACopyIsStillLearnt) {
  battle->mimic().applyMimic(player(), enemy(), mon.moves().at(3), 2);
  // MIMIC is still known beneath its copy and GROWL is known outright, so neither is added.
  // SPLATTER is there only as a copy, so it takes the fourth slot.
  game.lua("for _, move in ipairs({'MIMIC', 'GROWL', 'SPLATTER'}) do battle:learnMove(battle.player.mon, move) end");
  game.stack().pop();
  EXPECT_EQ(known(), "DAWDLE GROWL MIMIC SPLATTER ");
}

TEST_F(BattleMenu, TheEnemysMimicDrawsItsPick) {
  teach(enemy().mon(), {"MIMIC"});
  luck({0, 2});
  EXPECT_THAT(fight(1), Says("Enemy DOZMUND picks up GRUMBLE!"));
  // MIMIC fails against an enemy out of reach, so no pick is offered and nothing is copied.
  enemy().invulnerable(true);
  fight(3);
  EXPECT_EQ(phase(), "menu");
  EXPECT_EQ(known(), "DAWDLE GROWL MIMIC ");
}

}  // namespace
}  // namespace kirvane
