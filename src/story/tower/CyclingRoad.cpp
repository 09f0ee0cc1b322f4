// West of the big city: a sleeper, a hidden house, and the gates at both ends of the cycling road.
#include "story/Talks.h"
#include "story/tower/Sleeper.h"

namespace kirvane {

namespace {

// A pedestrian who crosses the hall in column 4, on one of four rows, is called over to the counter.
std::function<bool(Scene&, Cell)> bikeGateGuard(int top, const char* stop, const char* explain) {
  // Captures by value because the returned function outlives this call. The two texts are kept as
  // bare pointers, so they must be string literals or live as long.
  return [=](Scene& scene, Cell cell) {
    // Both ends of the range count: with top 7 the guard calls from rows 7, 8, 9 and 10.
    if (scene.has("BICYCLE") || cell.x != 4 || cell.y < top || cell.y > top + 3) return false;
    scene.say(stop);
    scene.say(explain);
    // Brings the player up to the counter's row first, two steps from row 9 when top is 7. On the
    // top row there is nothing to walk. The await keeps the push below from starting before the
    // walk is over.
    if (cell.y > top)
      scene.await([&](const Function& done) {
        scene.world().scriptMove(scene.player(), Direction::up, cell.y - top, done, true);
      });
    // By now the player is on the top row, whichever row the crossing began on.
    scene.pushBack(Direction::right);
    return true;
  };
}

void hiddenHouseGirl(Scene& scene) {
  if (scene.flag("EVENT_FLY_GIVEN")) return scene.say("_HiddenHouseGirlExplainText");
  scene.say("_HiddenHouseGirlText");
  // The flag is set only after the item has found a place, so a player with a full bag can come
  // back and be offered it again.
  if (!scene.give("HM_FLY")) return scene.say("_HiddenHouseGirlNoRoomText");
  scene.setFlag("EVENT_FLY_GIVEN");
  scene.sayWithJingle("_GiftReceivedText", "Get_Keepsake");
}

}  // namespace

// The two gates share one guard and differ in the top row they pass: 7 watches rows 7 to 10, and 3
// watches rows 3 to 6.
void addCyclingRoad() {
  addSleeper({"MEADOW_ROAD", "_MeadowRoadSleeperText", "_MeadowRoadSleeperWakesText", "_MeadowRoadSleeperLeavesText"});
  PlaceScripts("MEADOW_HIDDEN_HOUSE")
      .talk("TEXT_HIDDEN_HOUSE_GIRL", hiddenHouseGirl)
      .talk("TEXT_HIDDEN_HOUSE_PET", petCry("PECKAROON", "_HiddenHousePetText", Turn::none));
  PlaceScripts("MEADOW_GATE_1F")
      .onStep(bikeGateGuard(7, "_MeadowGateGuardStopsText", "_MeadowGateGuardText"))
      .talk("TEXT_MEADOW_GATE_GUARD", itemBranch("BICYCLE", "_MeadowGateGuardText", "_MeadowGateGuardCyclistText"));
  PlaceScripts("MEADOW_GATE_2F")
      .talk("TEXT_MEADOW_GATE_LEFT_VIEW", plainLine("_MeadowGateLeftViewText", Turn::none))
      .talk("TEXT_MEADOW_GATE_RIGHT_VIEW", plainLine("_MeadowGateRightViewText", Turn::none))
      .talk("TEXT_MEADOW_GATE_BOY", plainLine("_MeadowGateBoyText"))
      .talk("TEXT_MEADOW_GATE_GIRL", plainLine("_MeadowGateGirlText"));
  PlaceScripts("CYCLING_GATE_1F")
      .onStep(bikeGateGuard(3, "_CyclingGateGuardStopsText", "_CyclingGateGuardText"))
      .talk("TEXT_CYCLING_GATE_GUARD", itemBranch("BICYCLE", "_CyclingGateGuardText", "_CyclingGateGuardCyclistText"));
  // The trader and the cook name the same trade and the same flag, so a trade made with one counts
  // as made with the other.
  PlaceScripts("CYCLING_GATE_2F")
      .talk("TEXT_CYCLING_GATE_LEFT_VIEW", binoculars("_CyclingGateLeftViewText"))
      .talk("TEXT_CYCLING_GATE_RIGHT_VIEW", binoculars("_CyclingGateRightViewText"))
      .talk("TEXT_CYCLING_GATE_TRADER", inGameTrade(6, "EVENT_TRADE_6_MADE"))
      .talk("TEXT_CYCLING_GATE_COOK", inGameTrade(6, "EVENT_TRADE_6_MADE"));  // the third edition's
}

}  // namespace kirvane
