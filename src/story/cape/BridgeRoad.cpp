/*
 * Scripts a recruiter who hands over a prize and then fights, and a fosterer who offers a KINDLET.
 * Until the prize flag is set, a step onto one cell opens the recruiter's talk as if the player
 * had spoken to him. The fosterer is added only where GameVersion::isCorsel holds.
 */
#include "core/GameVersion.h"
#include "story/cape/StarterGifts.h"

namespace kirvane {

namespace {

void fightRecruiter(Scene& scene) {
  // A recruiter who is already defeated is not engaged again. The line after the battle needs one
  // of the two to be true.
  const bool beaten =
      scene.world().trainerDefeated(scene.npc()) ||
      scene.engage(scene.npc(), {.endBattleText = scene.line("_BridgeRoadRecruiterWonText"), .skipBattleText = true});
  if (beaten) scene.say("_BridgeRoadRecruiterAfterText");
}

void recruiter(Scene& scene) {
  if (scene.flag("EVENT_BRIDGE_PRIZE_GIVEN")) return fightRecruiter(scene);
  scene.sayWithJingle(scene.pages({"_BridgeContestWonText", "_BridgePrizeText"}), "Get_Item1");
  // Without room for the prize the flag stays clear and there is no fight, so the same cell stops
  // the player again.
  if (!scene.give("GOLD_PEBBLE")) return scene.say("_BridgePrizeNoRoomText");
  scene.setFlag("EVENT_BRIDGE_PRIZE_GIVEN");
  scene.sayWithJingle("_BridgePrizeReceivedText", "Get_Item1");
  scene.say("_BridgeRoadRecruiterText");
  fightRecruiter(scene);
}

bool recruiterStopsPlayer(Scene& scene, Cell cell) {
  if (cell != Cell{10, 15} || scene.flag("EVENT_BRIDGE_PRIZE_GIVEN") || scene.runnerBusy() ||
      scene.world().face().get("engaging"_n).truthy())
    return false;
  const Entity man = scene.npcNamed("BRIDGE_ROAD_RECRUITER");
  if (!man.absent()) scene.world().showMapText("TEXT_BRIDGE_ROAD_RECRUITER", man);
  // If he is not on the map the step is not taken, and the player walks on.
  return !man.absent();
}

Table fosterer() {
  return joined({rows({{"face_player"}, {"check_flag", "EVENT_GOT_FOSTER_KINDLET"}, {"jump_if_true", "after"}}),
                 offerStarter({"KINDLET", "EVENT_GOT_FOSTER_KINDLET", "_BridgeRoadFostererText",
                               "_FostererDeclinedText", "_FostererThanksText"}),
                 rows({{"jump", "end"}, {"label", "after"}, {"show_text", "_FostererAfterText"}})});
}

}  // namespace

void addBridgeRoad() {
  PlaceScripts road("BRIDGE_ROAD");
  road.talk("TEXT_BRIDGE_ROAD_RECRUITER", recruiter).onStep(recruiterStopsPlayer);
  if (GameVersion::isCorsel()) road.talk("TEXT_BRIDGE_ROAD_FOSTERER", fosterer());
}

}  // namespace kirvane
