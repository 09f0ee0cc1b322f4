// The planks south of the haunted town, and the gate between them.
#include "story/Gifts.h"
#include "story/Talks.h"
#include "story/tower/Sleeper.h"

namespace kirvane {

// Hands the road's sleeper, a rod giver and the upper floor of the gate to shared helpers as plain
// data, with no logic of its own.
void addPierRoad() {
  addSleeper({"PIER_ROAD", "_PierRoadSleeperText", "_PierRoadSleeperWakesText", "_PierRoadSleeperLeavesText"});
  // These are all strings given by position, so two swapped ones would still compile: mind the
  // order of texts, item and flag.
  PlaceScripts("PIER_ROAD_ROD_HOUSE")
      .talk("TEXT_PIER_ROAD_ANGLERS_BROTHER",
            rodGiver({"_PierRoadAnglersBrotherText", "_GiftReceivedText", "_PierRoadRodLaterText", "SUPER_ROD",
                      "EVENT_GOT_SUPER_ROD", "_PierRoadRodRefusedText", "_PierRoadRodFollowUpText"}));
  PlaceScripts("PIER_GATE_2F")
      .talk("TEXT_PIER_GATE_LEFT_VIEW", binoculars("_PierGateLeftViewText"))
      .talk("TEXT_PIER_GATE_RIGHT_VIEW", binoculars("_PierGateRightViewText"))
      .talk("TEXT_PIER_GATE_GIRL", gift({.flag = "EVENT_PIER_GATE_GIFT_GIVEN",
                                         .item = "TM_FIREFLIES",
                                         .pre = "_PierGateGirlText",
                                         .received = "_GiftReceivedText",
                                         .explain = "_PierGateGirlExplainText",
                                         .noRoom = "_PierGateGirlNoRoomText"}));
}

}  // namespace kirvane
