// What lives across the cape city's water.
#include "story/Talks.h"

namespace kirvane {

void addCapeLairs() {
  PlaceScripts("MERROW_CAVE_B1F")
      .talk("TEXT_MERROW_CAVE_ORRERON",
            staticEncounter("ORRERON", 70, "EVENT_ORRERON_BEATEN", "_MerrowCaveOrreronText"));

  PlaceScripts plant("POWER_PLANT");
  plant.talk("TEXT_POWER_PLANT_SQUALLTERN",
             staticEncounter("SQUALLTERN", 50, "EVENT_SQUALLTERN_BEATEN", "_PowerPlantSquallternText"));
  for (int decoy = 0; decoy < 8; decoy++) {
    // Decoys 3 and 6 are FUSEBOLD at level 43, the other six FUSELET at level 40. Each has its own
    // flag, such as EVENT_POWER_PLANT_DECOY_3_BEATEN, but they all show the text of decoy 0 and
    // play no cry first.
    const bool grown = decoy == 3 || decoy == 6;
    const std::string name = "POWER_PLANT_DECOY_" + std::to_string(decoy);
    plant.talk("TEXT_" + name, staticEncounter(grown ? "FUSEBOLD" : "FUSELET", grown ? 43 : 40,
                                               "EVENT_" + name + "_BEATEN", "_PowerPlantDecoy0Text", Cry::none));
  }
}

}  // namespace kirvane
