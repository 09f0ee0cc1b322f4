#include "story/Talks.h"

namespace kirvane {

static Table mother() {
  return joined({rows({
                     {"face_player"},
                     {"check_flag", "EVENT_HAS_PARTNER"},
                     {"jump_if_true", "rest"},
                     {"show_text", "_OxasHouseMotherText"},
                     {"jump", "end"},

                     {"label", "rest"},
                 }),
                 rest("_MotherOfferRestText", "_MotherRestedText", Turn::none)});
}

static void television(Scene& scene) {
  scene.say(scene.player().facing() == Direction::up ? "_OxasHouseTvText" : "_OxasHouseTvSideText");
}

void addHome() {
  PlaceScripts("OXAS_HOUSE").talk("TEXT_OXAS_HOUSE_MOTHER", mother()).talk("TEXT_OXAS_HOUSE_TV", television);
  PlaceScripts("OXAS_ATTIC").onInteract(hiddenReading({{3, 5}}, "_OxasAtticConsoleText"));
}

}  // namespace kirvane
