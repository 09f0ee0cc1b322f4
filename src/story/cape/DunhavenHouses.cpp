/*
 * Hooks up the talks of the harbour's fan club, rod giver, trader and pet house. The chairman's
 * rows are written out here, while the others come from shared helpers that are given text labels,
 * flags or species. Entering the club also notifies the follower scenes, and its singer is added
 * only when the game version is Corsel.
 */
#include "core/GameVersion.h"
#include "map/FollowerScenes.h"
#include "story/Talks.h"

namespace kirvane {

// The flag is set after the voucher is handed over. Saying no jumps past both, so he asks again at
// the next talk. The first two branches need their jump to the end, or they would run on into the
// rows of the next label.
static Table chairman() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_GOT_BIKE_VOUCHER"},
      {"jump_if_true", "told"},
      {"ask", "_FanClubChairmanText"},
      {"jump_if_false", "no story"},
      {"show_text", "_ChairmanStoryText"},
      {"give_item", "BIKE_VOUCHER", 1, false},
      {"show_text", "_ChairmanVoucherReceivedText"},
      {"set_flag", "EVENT_GOT_BIKE_VOUCHER"},
      {"show_text", "_ChairmanExplainsText"},
      {"jump", "end"},

      {"label", "no story"},
      {"show_text", "_ChairmanNoStoryText"},
      {"jump", "end"},

      {"label", "told"},
      {"show_text", "_ChairmanReminiscesText"},
  });
}

void addDunhavenHouses() {
  PlaceScripts club("DUNHAVEN_FAN_CLUB");
  // The lamb's fan and the owl's fan pass the same two flags in opposite order, which ties their
  // lines together.
  club.talk("TEXT_FAN_CLUB_CHAIRMAN", chairman())
      .talk("TEXT_FAN_CLUB_LAMB_FAN", alternating("EVENT_LAMB_FAN_PROVOKED", "EVENT_OWL_FAN_PROVOKED",
                                                  "_FanClubLambFanText", "_LambFanRetortText"))
      .talk("TEXT_FAN_CLUB_OWL_FAN",
            alternating("EVENT_OWL_FAN_PROVOKED", "EVENT_LAMB_FAN_PROVOKED", "_FanClubOwlFanText", "_OwlFanRetortText"))
      .talk("TEXT_FAN_CLUB_LAMB", petCry("WOOLLET", "_FanClubLambText", Turn::none))
      .talk("TEXT_FAN_CLUB_OWL", petCry("PONDRIL", "_FanClubOwlText", Turn::none))
      .onEnter([](Scene& scene) { scene.world().following().onFanClubEntered(); });
  if (GameVersion::isCorsel()) club.talk("TEXT_FAN_CLUB_SINGER", petCry("BRENNOCK", "_FanClubSingerText", Turn::none));

  PlaceScripts("DUNHAVEN_ROD_HOUSE")
      .talk("TEXT_DUNHAVEN_ROD_GIVER",
            rodGiver({"_DunhavenRodGiverText", "_RodReceivedText", "_DunhavenRodLaterText", "OLD_ROD",
                      "EVENT_GOT_OLD_ROD", "_DunhavenRodRefusedText", "_DunhavenRodFollowUpText"}));
  PlaceScripts("DUNHAVEN_TRADE_HOUSE").talk("TEXT_DUNHAVEN_TRADER", inGameTrade(5, "EVENT_TRADE_5_MADE"));
  PlaceScripts("DUNHAVEN_PET_HOUSE").talk("TEXT_DUNHAVEN_POST_BIRD", petCry("PECKIT", "_DunhavenPostBirdText"));
}

}  // namespace kirvane
