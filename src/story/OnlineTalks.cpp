#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

// In online play the server owns the story, and only what tells something runs on the client. Rows show that of
// themselves. These do more than the harmless verbs, but change nothing that counts: they only choose a line, play
// something, remember that they have spoken, or fight a battle from which nothing is won.
struct OnlineTalks {
  const char* map;
  std::initializer_list<Value> texts;
};

}  // namespace

void addOnlineTalks() {
  for (const auto& [map, texts] : {
           OnlineTalks{"OXAS_HOUSE", {"TEXT_OXAS_HOUSE_TV"}},
           OnlineTalks{"SORVALE_CITY",
                       {"TEXT_SORVALE_GAMBLER", "TEXT_SORVALE_GIRL", "TEXT_SORVALE_BOY", "TEXT_SORVALE_OLD_MAN"}},
           OnlineTalks{"BRACKWELL_CITY", {"TEXT_BRACKWELL_MUSEUM_LOVER", "TEXT_BRACKWELL_GARDENER"}},
           OnlineTalks{"BRACKWELL_VOSKCENTER", {"TEXT_BRACKWELL_SINGER"}},
           OnlineTalks{"MERROW_CITY", {"TEXT_MERROW_TAMER", "TEXT_MERROW_TAMERS_JELLIP", "TEXT_MERROW_TAMERS_FUSELET"}},
           OnlineTalks{"MERROW_BADGE_HOUSE", {"TEXT_MERROW_BADGE_EXPLAINER"}},
           OnlineTalks{"SS_CORVELLE_KITCHEN", {"TEXT_SS_CORVELLE_COOK"}},
           OnlineTalks{"DUNHAVEN_FAN_CLUB", {"TEXT_FAN_CLUB_LAMB_FAN", "TEXT_FAN_CLUB_OWL_FAN"}},
           OnlineTalks{"DUNE_GATE_2F", {"TEXT_DUNE_GATE_LEFT_BINOCULARS", "TEXT_DUNE_GATE_RIGHT_BINOCULARS"}},
           OnlineTalks{"CYCLING_GATE_2F", {"TEXT_CYCLING_GATE_LEFT_VIEW", "TEXT_CYCLING_GATE_RIGHT_VIEW"}},
           OnlineTalks{"PIER_GATE_2F", {"TEXT_PIER_GATE_LEFT_VIEW", "TEXT_PIER_GATE_RIGHT_VIEW"}},
           OnlineTalks{"TESSOCH_MANSION_3F", {"TEXT_MANSION_DESIGNER", "TEXT_MANSION_ARTIST"}},
           OnlineTalks{"COPYCATS_HOUSE_2F", {"TEXT_COPYCATS_COMPUTER"}},
           OnlineTalks{"BADGE_ROAD",
                       {"TEXT_BADGE_ROAD_GUARD_1", "TEXT_BADGE_ROAD_GUARD_2", "TEXT_BADGE_ROAD_GUARD_3",
                        "TEXT_BADGE_ROAD_GUARD_4", "TEXT_BADGE_ROAD_GUARD_5", "TEXT_BADGE_ROAD_SWIMMER_1",
                        "TEXT_BADGE_ROAD_SWIMMER_2"}},
       })
    PlaceScripts(map).set("onlineTalks"_n, Table::list(texts));
}

}  // namespace kirvane
