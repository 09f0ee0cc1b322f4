// The big city's street, its diner, and the chief's house.
#include "story/Gifts.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

// He fights a champion, once.
Table chiefRows() {
  // He fights only when the champion is beaten and he himself is not; both other cases share the
  // "retired" line. If `start_battle` leaves a false result, the rows end before the flag is set,
  // and he offers the fight again next time. The jump to "end" after his beaten line keeps the
  // rows from running on into "retired".
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_CHAMPION_TULM_BEATEN"},
      {"jump_if_false", "retired"},
      {"check_flag", "EVENT_CHIEF_BEATEN"},
      {"jump_if_true", "retired"},
      {"show_text", "_TessochChiefChallengeText"},
      {"start_battle", "trainer", "OPP_CHIEF", 1},
      {"jump_if_false", "end"},
      {"set_flag", "EVENT_CHIEF_BEATEN"},
      {"show_text", "_TessochChiefBeatenText"},
      {"jump", "end"},

      {"label", "retired"},
      {"show_text", "_TessochChiefText"},
  });
}

}  // namespace

void addTessoch() {
  PlaceScripts("TESSOCH_CITY")
      .talk("TEXT_TESSOCH_PET", petCry("TOADUKE", "_TessochPetText"))
      .talk("TEXT_TESSOCH_OLD_MAN", gift({.flag = "EVENT_TESSOCH_OLD_MAN_GIFT_GIVEN",
                                          .item = "TM_REST",
                                          .pre = "_TessochOldManText",
                                          .received = "_GiftReceivedText",
                                          .explain = "_TessochOldManExplainText",
                                          .noRoom = "_TessochOldManNoRoomText"}));
  PlaceScripts("TESSOCH_DINER")
      .talk("TEXT_TESSOCH_DINER_LOSER", gift({.flag = "EVENT_COIN_CASE_GIVEN",
                                              .item = "COIN_CASE",
                                              .pre = "_TessochDinerLoserText",
                                              .received = "_GiftReceivedText",
                                              .noRoom = "_TessochDinerLoserNoRoomText",
                                              .already = "_TessochDinerLoserAfterText"}));
  // The rows name their flags and look them up when they run, so a table built once here still
  // follows the story's progress.
  PlaceScripts("TESSOCH_CHIEFS_HOUSE").talk("TEXT_TESSOCH_CHIEF", chiefRows());
}

}  // namespace kirvane
