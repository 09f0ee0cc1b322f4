// The road to the league, where the rival waits before the first badge and after the last.
#include "story/Ambush.h"

namespace kirvane {

static bool meetOnTheWestRoad(Scene& scene, Cell cell) {
  using enum Direction;
  if (!inCoords({{29, 4}, {29, 5}}, cell)) return false;
  const bool above = cell.y == 4;
  // He takes the free cell beside the player. On (29, 4) he comes to (29, 5) and looks up; on (29,
  // 5) he comes to (28, 5) and looks right.
  Ambush rival{.map = "WEST_ROAD", .goesTo = {above ? 29 : 28, 5}, .faces = above ? up : right};
  if (scene.flag("EVENT_HAS_VOSKDEX") && !scene.flag("EVENT_ROWDEN_BEATEN") &&
      !scene.flag("EVENT_WEST_ROAD_EARLY_DUEL_WON")) {
    rival.object = "WEST_ROAD_EARLY_TULM";
    rival.challenge = "_WestRoadTulm1Text";
    rival.oppClass = "OPP_TULM1";
    rival.baseParty = 4;
    rival.wonFlag = "EVENT_WEST_ROAD_EARLY_DUEL_WON";
    rival.afterwards = {"_WestRoadTulmLost1Text", "_WestRoadTulmLeaves1Text"};
    // Both ways round the player end on one cell: (29, 5) right 2, down 5 and (28, 5) up 1, right
    // 3, down 6 each give (31, 10).
    rival.exit = above ? walkOf({{right, 2}, {down, 5}}) : walkOf({{up}, {right, 3}, {down, 6}});
  } else if (scene.flag("EVENT_MORDECK_BEATEN") && !scene.flag("EVENT_WEST_ROAD_LATE_DUEL_WON")) {
    rival.object = "WEST_ROAD_LATE_TULM";
    rival.index = 2;
    rival.challenge = "_WestRoadTulm2Text";
    rival.oppClass = "OPP_TULM2";
    rival.baseParty = 10;
    rival.wonFlag = "EVENT_WEST_ROAD_LATE_DUEL_WON";
    rival.afterwards = {"_WestRoadTulmLost2Text", "_WestRoadTulmLeaves2Text"};
    // Four cells left from 29 or three from 28 both end at x = 25.
    rival.exit = Walk(above ? 4 : 3, left);
    rival.tempo = 100;
  } else {
    // With neither duel due, the step stays an ordinary one.
    return false;
  }
  return runAmbush(scene, rival, above ? down : left);
}

void addWestRoad() {
  PlaceScripts("WEST_ROAD").onStep(meetOnTheWestRoad);
}

}  // namespace kirvane
