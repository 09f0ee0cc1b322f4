// The villains' cellars under the game hall: the key to their lift, and their boss.
#include "battle/BattleState.h"
#include "story/Elevator.h"

namespace kirvane {

namespace {

constexpr auto HIDEOUT_BOTTOM = "HIDEOUT_B4F";

void dropElevatorKey(Scene& scene) {
  if (scene.flag("EVENT_ELEVATOR_KEY_DROPPED")) return;
  scene.setFlag("EVENT_ELEVATOR_KEY_DROPPED");
  scene.show(HIDEOUT_BOTTOM, "HIDEOUT_KEY_BALL");
}

// He notices the hole in his pocket only when he is talked to again.
void keyGrunt(Scene& scene) {
  if (!scene.world().trainerDefeated(scene.npc())) return void(scene.engage(scene.npc()));
  scene.say("_HideoutKeyGruntAfterText");
  dropElevatorKey(scene);
}

// The third edition's drops it in the fight. One that a checkpoint has cut off from this scene leaves it for the next
// talk.
void keyKeeper(Scene& scene) {
  if (scene.world().trainerDefeated(scene.npc()))
    scene.say("_HideoutKeyKeeperAfterText");
  else if (!scene.engage(scene.npc()))
    return;
  dropElevatorKey(scene);
}

void hideoutBossGivesUp(Scene& scene) {
  scene.save().ensure("defeatedTrainers"_n).set(scene.npc().get("id"_n), true);
  scene.setFlag("EVENT_HIDEOUT_MORDECK_BEATEN");
  scene.say("_HideoutMordeckBeatenText");
  scene.say("_HideoutMordeckFarewellText");
  scene.fadeThrough([&scene] {
    scene.hide(HIDEOUT_BOTTOM, "HIDEOUT_MORDECK");
    scene.show(HIDEOUT_BOTTOM, "HIDEOUT_LENS_BALL");
  });
}

void hideoutBoss(Scene& scene) {
  if (scene.world().trainerDefeated(scene.npc()) || scene.flag("EVENT_HIDEOUT_MORDECK_BEATEN"))
    return scene.say("_HideoutMordeckFarewellText");
  scene.say("_HideoutMordeckText");
  const Table battle = BattleState::newTrainer(scene.game(), "OPP_MORDECK", 1).face();
  const std::string result = scene.fight(battle);
  if (result == BattleResult::WIN) hideoutBossGivesUp(scene);
  scene.world().afterBattle(result, battle);
}

}  // namespace

void addHideout() {
  PlaceScripts(HIDEOUT_BOTTOM)
      .talk("TEXT_HIDEOUT_KEY_GRUNT", keyGrunt)
      .talk("TEXT_HIDEOUT_KEY_KEEPER", keyKeeper)
      .talk("TEXT_HIDEOUT_MORDECK", hideoutBoss);
  elevator({"HIDEOUT_ELEVATOR", "TEXT_HIDEOUT_ELEVATOR_PANEL", {{"ELEVATOR_KEY", "_HideoutElevatorPanelText"}}});
}

}  // namespace kirvane
