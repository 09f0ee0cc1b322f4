/*
 * Sets up the talks and the console in the player's home, where the mother's script turns from
 * plain talk to healing once EVENT_HAS_PARTNER is set.
 */
#include "story/Talks.h"

namespace kirvane {

static Table mother() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_HAS_PARTNER"},
      {"jump_if_true", "rest"},
      {"show_text", "_OxasHouseMotherText"},
      {"jump", "end"},

      {"label", "rest"},
      {"show_text", "_MotherOfferRestText"},
      {"fade", "out", "white"},
      {"heal_party"},
      {"play_once", "Music_Healed"},
      {"fade", "in", "white"},
      {"show_text", "_MotherRestedText"},
  });
}

static void television(Scene& scene) {
  // Anyone not facing up is looking at the set from the side or from behind and gets the other
  // text.
  scene.say(scene.player().facing() == Direction::up ? "_OxasHouseTvText" : "_OxasHouseTvSideText");
}

void addHome() {
  PlaceScripts("OXAS_HOUSE").talk("TEXT_OXAS_HOUSE_MOTHER", mother()).talk("TEXT_OXAS_HOUSE_TV", television);
  PlaceScripts("OXAS_ATTIC").onInteract(hiddenReading({{3, 5}}, "_OxasAtticConsoleText"));
}

}  // namespace kirvane
