#include "story/PlaceScripts.h"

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

void addHome() {
  PlaceScripts("OXAS_HOUSE").talk("TEXT_OXAS_HOUSE_MOTHER", mother());
}

}  // namespace kirvane
