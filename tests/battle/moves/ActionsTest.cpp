/*
 * Checks what can keep a battler from acting and what computer trainers do with their turn. The
 * Actions tests hand check rows of Lua set-up, actions, the expected queue of the last action, a
 * Lua condition, the draws and the ranges asked for. There a is the player's battler and b the
 * enemy's, and a leading ... leaves out what came before. The Trainers tests put questions to
 * TrainerAI in battles opened with a trainer class.
 */
#include "battle/moves/MovesTest.h"
#include "battle/moves/TrainerAI.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "kirvane/rules/MoveDef.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

using Actions = MovesTest;

// Both start with 24 PP. The enemy's stays at 24 in the first row; a link battle or an empty
// ruleset takes it to 23 like the player's.
TEST_F(Actions, CostPPButNotTheEnemyUnderTheOldRules) {
  check({
      {"", "a:CUT b:CUT", "...(20)", "a.mon.moves[1].pp == 23 and b.mon.moves[1].pp == 24"},
      {"battle.kind = 'link'", "b:CUT", "...(20)", "b.mon.moves[1].pp == 23"},
      {"battle.ruleset = {}", "b:CUT", "...(20)", "b.mon.moves[1].pp == 23"},
  });
}

TEST_F(Actions, AreLostToWhatStopsAMove) {
  // Several lasting moves are put under way at once, to see which of them a lost turn breaks off.
  // Full paralysis ends four but leaves a.invulnerable, unless the ruleset is empty; the blow from
  // confusion ends that too.
  const char* busy = "a.bideTurns, a.thrashTurns, a.charging, a.trappingTurns, a.invulnerable = 2, 2, {}, 2, true ";
  const std::string paralyzed = std::string(busy) + "a.mon.status = 'PAR'";
  const std::string confused = std::string(busy) + "a.confusedTurns, b.reflect = 3, true";
  // Rows that set two causes show their order: sleep comes before a trapping move goes on, and a
  // flinch before paralysis. A draw of 127 still makes a confused battler hit itself, which takes
  // 160 - 150 = 10 HP and costs no PP.
  check({
      {"a.mon.hp = 0", "a:BUMP", "", "#battle.queue == 0"},
      {"b.mon.hp = 0", "a:BUMP", "", "#battle.queue == 0"},
      {"battle.ghost = true", "b:BUMP", "GHOST: Get out... Get out..."},
      {"a.mon.status, a.sleepTurns, a.trappingTurns = 'SLP', 3, 2", "a", "[SLP_PLAYER_ANIM] | A is fast asleep!",
       "a.trappingTurns == 2"},
      {"b.mon.status, b.sleepTurns = 'SLP', 3", "b:BUMP", "Enemy B is fast asleep! | [SLP_ENEMY_ANIM*]"},
      {"b.mon.status = 'SLP'", "b:BUMP", "Enemy B woke up!"},
      {confused.c_str(),
       "a:CUT",
       "A is confused! | [CONF_PLAYER_ANIM] | It hurt itself in its confusion! | [BUMP*] | ~",
       "a.mon.hp == 150 and a.curMoves[1].pp == 24 and not (a.bideTurns or a.thrashTurns or a.charging or "
       "a.trappingTurns or a.invulnerable)",
       {127},
       "0-255"},
      {"b.confusedTurns, b.mon.hp = 3, 5", "b:CUT", "...[BUMP] | ~ | (14) | Enemy B fainted!", "true", {0}},
      {paralyzed.c_str(),
       "a:CUT",
       "A's fully paralyzed!",
       "a.invulnerable and not (a.bideTurns or a.thrashTurns or a.charging or a.trappingTurns)",
       {0}},
      {"battle.ruleset = {} a.invulnerable, a.charging, a.mon.status = true, {}, 'PAR'",
       "a:CUT",
       "A's fully paralyzed!",
       "not a.invulnerable",
       {0}},
      {"battle.ruleset = {} a.invulnerable, a.charging, a.curMoves[1].id, a.disabledSlot = true, {}, 'DIG', 1", "a:DIG",
       "A's DIG is disabled!", "not a.invulnerable"},
      {"a.mon.status, a.flinched, a.bideTurns = 'PAR', true, 2", "a", "A flinched!", "a.bideTurns == 2"},
      {"a.bideTurns, a.curMoves[1].id, a.disabledSlot = 2, 'BIDE', 1", "a", "A's BIDE is disabled!"},
  });

  begin("b.boundTurns = 1");
  EXPECT_EQ(execute(enemy(), TurnAction::ofSpecial(TurnAction::BOUND)), "") << "the hold has ended earlier in the turn";
}

// The lines are replaced to prove that the course of a turn does not hang on their English words.
// 255 gets the battler past its confusion and 0 then paralyzes it, which still has to clear
// a.bideTurns.
TEST_F(Actions, AreStoppedAlikeInEveryLanguage) {
  Strings::load(
      Table(game.lua(R"(return {strings = {["%s\nis confused!"] = '%s?', ["%s's\nfully paralyzed!"] = '%s!'}})")));
  check({{"a.confusedTurns, a.mon.status, a.bideTurns = 3, 'PAR', 2",
          "a",
          "A? | [CONF_PLAYER_ANIM] | A!",
          "not a.bideTurns",
          {255, 0}}});
  // The loaded lines outlive this test, so they are emptied again for those that follow.
  Strings::load({});
}

// Skipping, sleep, frost, being held and flinching come before the recharge and leave it owed.
// Confusion and paralysis come after it, so the last row keeps its 3 turns of confusion and draws
// nothing. A trappingTurns of 0 still holds the enemy, as the number's presence counts.
TEST_F(Actions, LeaveARechargeOwedWhenItsTurnIsLost) {
  check({
      {"b.mustRecharge, b.skipMove = true, true", "b", "", "b.mustRecharge and not b.skipMove"},
      {"b.mustRecharge, b.mon.status, b.sleepTurns = true, 'SLP', 2", "b b", "Enemy B woke up!", "b.mustRecharge"},
      {"b.mustRecharge, b.mon.status = true, 'FRZ'", "b", "Enemy B is frozen solid!", "b.mustRecharge"},
      {"b.mustRecharge, a.trappingTurns = true, 0", "b", "Enemy B can't move!", "b.mustRecharge"},
      {"b.mustRecharge, b.flinched = true, true", "b", "Enemy B flinched!", "b.mustRecharge and not b.flinched"},
      {"b.mustRecharge, b.confusedTurns, b.mon.status = true, 3, 'PAR'",
       "b",
       "Enemy B must recharge!",
       "b.confusedTurns == 3",
       {},
       ""},
  });
}

// Turns the answers of TrainerAI into plain text that a table can hold. An empty string from habit
// means neither an item nor a switch.
class Trainers : public MovesTest {
 protected:
  std::string habit() {
    const TurnAction action = TrainerAI::classAction(battle->basics());
    return action.index() ? "switch to " + std::to_string(action.index()) : action.item();
  }

  // Every move that it may choose.
  std::string choices(const std::string& setUp, const Moves& moves) {
    std::set<std::string> chosen;
    // The draws 1 to 4 reach the last of four equal choices. The battle is begun anew for each,
    // and setUp runs after teach so that it can change the moves just taught. The set sorts the
    // names, so expected lists are alphabetical.
    for (int draw = 1; draw <= 4; draw++) {
      begin("", {draw}, "OPP_RASCAL");
      teach(enemy().mon(), moves);
      game.lua(setUp);
      chosen.insert(*TrainerAI::chooseMove(enemy(), battle->rng(), battle->basics()).id());
    }
    std::string all;
    for (const std::string& move : chosen) all += (all.empty() ? "" : " ") + move;
    return all;
  }
};

TEST_F(Trainers, OfEveryClassWithHabitsAreOnTheCartridge) {
  for (const auto& [id, record] : AiClass::builtIn().inOrder())
    EXPECT_NE(game.data().table("trainers"_n).get(Value(id)).truthy(), id.starts_with("LAYER_")) << id;
}

TEST_F(Trainers, UseItemsAndSwitchByTheirClass) {
  // Neighbouring rows show the limits: 63 lets JUGGLER switch and 64 does not. Of 160 HP,
  // COOLTRAINER_F heals below a tenth, at 15, and switches below a fifth, at 16, but does nothing
  // at 32. In the last row the battle's own aiClass goes before the class it was begun with.
  const struct {
    const char *oppClass, *setUp;
    int draw;
    const char* does;
  } cases[] = {
      {"JUGGLER", "", 63, "switch to 2"},
      {"JUGGLER", "battle.enemyParty[2].hp = 0", 63, "switch to 3"},
      {"JUGGLER", "", 64, ""},
      {"BLACKBELT", "", 31, "X_ATTACK"},
      {"ROWDEN", "b.mon.status = 'PSN'", 255, "FULL_HEAL"},
      {"ROWDEN", "", 0, ""},
      {"COOLTRAINER_F", "b.mon.hp = 15", 255, "HYPER_POTION"},
      {"COOLTRAINER_F", "b.mon.hp = 16", 255, "switch to 2"},
      {"COOLTRAINER_F", "b.mon.hp = 32", 255, ""},
      {"OMBRINE", "b.mon.hp = 1", 19, "switch to 2"},
      {"OMBRINE", "b.mon.hp = 1", 20, "SUPER_POTION"},
      {"OMBRINE", "for _, mon in ipairs(battle.enemyParty) do mon.hp = 0 end b.mon.hp = 1", 19, ""},
      {"GARDENER", "battle.aiUses, battle.trainer = 1, {aiClass = 'OPP_MORDECK'}", 0, "GUARD_SPEC"},
  };
  for (const auto& each : cases) {
    begin(each.setUp, {each.draw}, std::string("OPP_") + each.oppClass);
    EXPECT_EQ(habit(), each.does) << each.oppClass << " " << each.setUp;
    EXPECT_EQ(dice.asked(), "0-255");
  }
  // Here the habit must be ruled out before the dice are touched: no uses left, a link battle, or
  // no classes.
  for (const char* setUp : {"battle.aiUses = 0", "battle.kind = 'link'", "game.data.ai_classes = {}"}) {
    begin(setUp, {0}, "OPP_BLACKBELT");
    EXPECT_EQ(habit() + dice.asked(), "") << setUp;
  }
}

// They count types for moves without power too, so their monsters must not know any that such a count prefers.
TEST_F(Trainers, WithHabitsAreNeverSatisfiedWithMovesWithoutPower) {
  std::set<std::string> kinds;
  for (const auto& [id, species] : Data(game.data()).species().entries())
    kinds.insert(spelled(Table(species).get("types"_n)));
  // True as soon as one of the four draws picks a move with power, since that is enough to keep a
  // battle from stalling.
  const auto strikes = [&] {
    for (int draw = 1; draw <= 4; draw++) {
      luck({draw});
      const TurnAction move = TrainerAI::chooseMove(enemy(), battle->rng(), battle->basics());
      if (MoveDef::in(game.data(), *move.id()).power() > 0) return true;
    }
    return false;
  };
  for (const auto& [id, record] : AiClass::builtIn().inOrder()) {
    const Trainer known(game.data().table("trainers"_n).get(Value(id)));
    for (int party = 1; !known.absent() && known.party(party).length() > 0; party++) {
      give("NIBBIN", 50, {"BUMP"});
      trainer(id, party);
      game.lua("battle.player.mon.status = 'PAR'");
      for (const Monster& mon : battle->lineup().enemyParty()) {
        enemy().curMoves(mon.moves());
        for (const std::string& kind : kinds) {
          game.lua("battle.player.curTypes = " + kind);
          EXPECT_TRUE(strikes()) << id << " " << party << ": " << mon.species() << " against " << kind;
        }
      }
    }
  }
}

// HP starts at 1 of 160: SUPER_POTION brings 51 and leaves the sleep, while HYPER_POTION stops at
// the full 160. X_SPEED still announces a rise at stage 6. BICYCLE does nothing yet costs a use
// like the rest, and the items work although game.data.items is empty.
TEST_F(Trainers, SpendATurnOnAnItemEvenWhileTheirMonsterSleeps) {
  const struct {
    const char *item, *rows, *afterwards;
  } cases[] = {
      {"SUPER_POTION", "~", "b.mon.hp == 51 and b.mon.status"},
      {"HYPER_POTION", "~", "b.mon.hp == 160"},
      {"FULL_RESTORE", "~", "b.mon.hp == 160 and not b.mon.status and not b.toxicCounter"},
      {"X_SPEED", "Enemy B's SPEED rose! | ~", "b.stages.speed == 6"},
      {"GUARD_SPEC", "Enemy B's protected against stat changes! | ~", "b.mist"},
      {"BICYCLE", "~", "b.mon.hp == 1"},
  };
  for (const auto& each : cases) {
    begin("game.data.items, b.mon.hp, b.mon.status, b.toxicCounter, b.stages.speed = {}, 1, 'SLP', 2, 6", {},
          "OPP_ROWDEN");
    EXPECT_EQ(execute(enemy(), TurnAction::ofItem(each.item)),
              "ROWDEN used " + std::string(each.item) + "! | " + each.rows);
    EXPECT_TRUE(holds(std::string("battle.aiUses == 4 and ") + each.afterwards)) << each.item;
  }
}

// Position 1 is out already, 3 has no HP and 9 does not exist, so nothing happens. A real switch
// leaves 3 uses where there was 1, and ends the player's trapping move.
TEST_F(Trainers, SwitchOnlyToAMonsterThatCanFight) {
  begin("a.trappingTurns, battle.aiUses, battle.enemyParty[3].hp = 2, 1, 0", {}, "OPP_JUGGLER");
  for (const int position : {1, 3, 9}) EXPECT_EQ(execute(enemy(), TurnAction::ofSwitch(position)), "");
  EXPECT_THAT(execute(enemy(), TurnAction::ofSwitch(2)), Says("JUGGLER", "B!", "JUGGLER", "COBBIN"));
  EXPECT_TRUE(holds("battle.enemy.mon == battle.enemyParty[2] and battle.aiUses == 3 and not a.trappingTurns"));
}

// Slot 2 is SWAY and slot 4 BUMP: a disabled move is dropped, but one without PP only under the
// empty ruleset. Layer 1 marks down SPORE_PUFF against a target with a status, and layer 2 helps
// SWAY at a count of 1 but not of 2. Unknown layers, a score that is not a number and one that
// raises an error change nothing.
TEST_F(Trainers, ChooseAmongTheMovesThatTheirLayersScoreLowest) {
  const Moves mixed{"SPORE_PUFF", "SWAY", "EMBER_PUFF", "BUMP"};
  const std::pair<const char*, const char*> cases[] = {
      {"", "BUMP EMBER_PUFF SPORE_PUFF SWAY"},
      {"b.disabledSlot, b.curMoves[4].pp = 2, 0", "BUMP EMBER_PUFF SPORE_PUFF"},
      {"b.disabledSlot, b.curMoves[4].pp, battle.ruleset = 2, 0, {}", "EMBER_PUFF SPORE_PUFF"},
      {"b.disabledSlot, b.curMoves = 1, {b.curMoves[1]}", "STRUGGLE"},
      {"battle.enemyAIMods, a.mon.status = {1}, 'BRN'", "BUMP EMBER_PUFF SWAY"},
      {"battle.enemyAIMods, a.mon.status, game.data.ai_classes = {1}, 'BRN', {LAYER_1 = {}}", "BUMP EMBER_PUFF SWAY"},
      {"battle.enemyAIMods, b.aiLayer2 = {1, 2}, 1", "SWAY"},
      {"battle.enemyAIMods, b.aiLayer2 = {2, 'NONE', 7}, 2", "BUMP EMBER_PUFF SPORE_PUFF SWAY"},
      {"battle.enemyAIMods, a.curTypes = {3}, {'WATER'}", "SPORE_PUFF"},
      {"battle.enemyAIMods, a.curTypes = {3}, {'WATER', 'GRASS'}", "EMBER_PUFF SPORE_PUFF"},
      {"battle.enemyAIMods, a.curTypes = {3}, {'DRAGON'}", "EMBER_PUFF SPORE_PUFF"},
      {"battle.enemyAIMods, a.curTypes, b.curMoves[3] = {3}, {'DRAGON'}, {id = 'CUT', pp = 1}",
       "BUMP CUT SPORE_PUFF SWAY"},
      {"battle.enemyAIMods, game.data.ai_classes = {'OWN', 'NAN', 'RAISES'}, {NAN = {score = function() return 0/0 "
       "end}, "
       "RAISES = {score = error}, OWN = {score = function(view, move, score) return score - move.power / 100 end}}",
       "EMBER_PUFF"},
  };
  for (const auto& [setUp, chosen] : cases) EXPECT_EQ(choices(setUp, mixed), chosen) << setUp;
  EXPECT_EQ(dice.asked(), "") << "one best move takes no draw";
  EXPECT_EQ(enemy().aiLayer2(), 1);
  choices("", {"BUMP"});
  EXPECT_EQ(dice.asked(), "1-1");
}

}  // namespace
}  // namespace kirvane
