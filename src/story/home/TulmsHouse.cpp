/*
 * Builds one talk that hands over TOWN_MAP a single time and not before EVENT_HAS_VOSKDEX is set,
 * while entering the house sets EVENT_VISITED_SISTER even if nobody is spoken to.
 */
#include "story/Talks.h"

namespace kirvane {

// EVENT_MAP_GIVEN is tested first, so a repeated talk goes to the explanation and gives nothing.
static Table sister() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_MAP_GIVEN"},
      {"jump_if_true", "given"},
      {"check_flag", "EVENT_HAS_VOSKDEX"},
      {"jump_if_false", "too early"},
      {"show_text", "_SisterGivesSketchText"},
      {"give_item", "TOWN_MAP", 1, "_SisterSketchReceivedText"},
      {"hide_object", "TULMS_HOUSE", "TULMS_HOUSE_TOWN_MAP"},
      {"set_flag", "EVENT_MAP_GIVEN"},
      {"jump", "end"},

      {"label", "too early"},
      {"show_text", "_TulmsHouseSisterSittingText"},
      {"jump", "end"},

      {"label", "given"},
      {"show_text", "_SisterExplainsBlotsText"},
  });
}

void addTulmsHouse() {
  PlaceScripts("TULMS_HOUSE").talk("TEXT_TULMS_HOUSE_SISTER_SITTING", sister()).onEnter([](Scene& scene) {
    scene.setFlag("EVENT_VISITED_SISTER");
  });
}

}  // namespace kirvane
