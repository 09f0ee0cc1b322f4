/*
 * Asks whether a battle can be left as it stands, and for which reason not. A wild battle is set
 * up with a bare overworld and a recorded origin, then either played for a turn or changed in one
 * detail before the verdict is taken. The verdict joins reason and message, so a case may name a
 * part of either.
 */
#include "battle/BattleSafety.h"
#include "support/BattleTest.h"

namespace kirvane {
namespace {

class Safety : public BattleTest {
 protected:
  Safety() { give("KINDLET", 30, {"BUMP"}); }
  std::string verdict() {
    const auto refusal = BattleSafety::inspect(game, battleFace);
    return refusal ? refusal->reason + std::string(": ") + refusal->message : "safe";
  }
  void meet() {
    game.stack().clear();
    // The runner starts as an empty table, so a case can give it just the method it wants to test.
    // It is made anew for each battle.
    game.lua("game.overworld = {runner = {}}");
    wild("DOZMUND", 30, {"THORN_TOXIN"}).course().checkpointOrigin(record("kind = 'wild_encounter'"));
    start();
  }
};

TEST_F(Safety, ABattleSettlesAfterItsOpeningAndAfterEveryTurn) {
  meet();
  EXPECT_EQ(verdict(), "safe");
  luck({}, 0);
  fight();
  // One more step after the turn, before the battle is asked whether it has settled.
  game.step();
  EXPECT_EQ(player().shownStatus(), "PSN");
  EXPECT_EQ(verdict(), "safe");
}

TEST_F(Safety, TheFirstThingThatIsAmissGivesTheReason) {
  // The earlier check wins when two things are amiss, as with the link battle that is also a
  // ghost. waitFrames and drainHold count as set even at 0. A script battle passes once its
  // continuation is marked or the runner claims it. The missing save version stays last, because
  // meeting a new battle does not restore it.
  const std::pair<const char*, const char*> cases[] = {
      {"battle.kind, battle.ghost = 'link', true", "link_battle_unsupported"},
      {"battle.noCatch = true", "This battle variant does not"},
      {"battle.kind = 'online'", "This battle kind does not"},
      {"battle.checkpointOrigin.kind = 'trainer_encounter'", "battle_origin_unsupported"},
      {"function ow.runner:isRunning() return true end", "script_busy"},
      {"ow.scriptMoves = {{}}", "script_busy"},
      {"battle.checkpointOrigin.kind = 'script_battle'", "script_busy"},
      {"battle.checkpointOrigin.kind, battle.checkpointScriptContinuation = 'script_battle', true", "safe"},
      {"battle.checkpointOrigin.kind = 'script_battle' function ow.runner:isCheckpointBattle(b) return b == battle end",
       "safe"},
      {"battle:say('')", "Wait for the player command menu"},
      {"battle.waitFrames = 0", "Wait for the current battle action"},
      {"battle.player.mustRecharge = true", "Wait for a supported player decision"},
      {"battle.enemy.shownHP = 1", "Wait for battle status and HP"},
      {"battle.enemy.drainHold = 0", "Wait for battle status and HP"},
      {"game.save.version = nil", "not_in_playthrough"}};
  for (const auto& [change, reason] : cases) {
    meet();
    game.lua(formatText("local ow = game.overworld %s", change));
    EXPECT_THAT(verdict(), Says(reason)) << change;
  }
}

}  // namespace
}  // namespace kirvane
