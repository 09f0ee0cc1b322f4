// The safari city, and the gate on the way to it.
#include "story/Gifts.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

// The park shows the fossil that the player left lying.
Table fossilExhibit() {
  // One script in four pieces, with labels that are jumped to across them, so the names must stay
  // unique in the whole. With the shell taken the sign previews FRONDLE, with the frond taken
  // SCUTTLOR, and with neither it shows its plain text. If both flags are set, the shell's test
  // comes first and FRONDLE is shown. The jump before "shell" keeps the first preview from running
  // on into the second.
  return joined({
      rows({
          {"check_flag", "EVENT_SHELL_FOSSIL_TAKEN"},
          {"jump_if_true", "frond"},
          {"check_flag", "EVENT_FROND_FOSSIL_TAKEN"},
          {"jump_if_true", "shell"},
          {"show_text", "_FenmarkFossilSignText"},
          {"jump", "end"},
          {"label", "frond"},
      }),
      cataloguePreview("FRONDLE", "_FenmarkFrondleSignText"),
      rows({{"jump", "end"}, {"label", "shell"}}),
      cataloguePreview("SCUTTLOR", "_FenmarkScuttlorSignText"),
  });
}

// The gift's flag is tested before the teeth: they are gone after the exchange, so testing them
// first would lead back to the opening question. Without the teeth the talk is a question whose
// two answers change nothing. Each branch but the last ends in a jump, or it would run on into the
// next label.
Table warden() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_GOT_HM_STRENGTH"},
      {"jump_if_true", "explain"},
      {"check_item", "WARDENS_TEETH"},
      {"jump_if_true", "teeth"},
      {"ask", "_WardenText"},
      {"jump_if_false", "no"},
      {"show_text", "_WardenYesText"},
      {"jump", "end"},

      {"label", "no"},
      {"show_text", "_WardenNoText"},
      {"jump", "end"},

      // The teeth leave room in the bag for the gift.
      {"label", "teeth"},
      {"show_text", "_WardenTakesTeethText"},
      {"take_item", "WARDENS_TEETH", 1},
      {"set_flag", "EVENT_WARDEN_HAS_TEETH"},
      {"show_text", "_WardenThanksText"},
      {"give_item", "HM_STRENGTH", 1, false},
      {"show_text", "_GiftReceivedText"},
      {"set_flag", "EVENT_GOT_HM_STRENGTH"},
      {"jump", "end"},

      {"label", "explain"},
      {"show_text", "_WardenExplainsText"},
  });
}

}  // namespace

void addFenmark() {
  PlaceScripts("MARSH_GATE_2F")
      .talk("TEXT_MARSH_GATE_AIDE", aide(50, "EXP_ALL", "_MarshGateAideText"))
      .talk("TEXT_MARSH_GATE_BINOCULARS", plainLine("_MarshGateBinocularsText", Turn::none));
  // Five signs preview a fixed species. The fossil sign needs a script of its own, because its
  // choice depends on flags read when the player looks at it.
  PlaceScripts("FENMARK_CITY")
      .talk("TEXT_FENMARK_STAGGART_SIGN", cataloguePreview("STAGGART", "_FenmarkStaggartSignText"))
      .talk("TEXT_FENMARK_WOOLMA_SIGN", cataloguePreview("WOOLMA", "_FenmarkWoolmaSignText"))
      .talk("TEXT_FENMARK_WYRMLET_SIGN", cataloguePreview("WYRMLET", "_FenmarkWyrmletSignText"))
      .talk("TEXT_FENMARK_BERGAMUT_SIGN", cataloguePreview("BERGAMUT", "_FenmarkBergamutSignText"))
      .talk("TEXT_FENMARK_PUFFLOE_SIGN", cataloguePreview("PUFFLOE", "_FenmarkPuffloeSignText"))
      .talk("TEXT_FENMARK_FOSSIL_SIGN", fossilExhibit());
  PlaceScripts("FENMARK_ROD_HOUSE")
      .talk("TEXT_FENMARK_ANGLER", rodGiver({"_FenmarkAnglerText", "_GiftReceivedText", "_FenmarkAnglerLaterText",
                                             "GOOD_ROD", "EVENT_GOT_GOOD_ROD", "_FenmarkAnglerRefusedText"}));
  PlaceScripts("WARDENS_HOUSE")
      .talk("TEXT_WARDEN", warden())
      .talk("TEXT_WARDENS_LEFT_CASE", plainLine("_WardensLeftCaseText"))
      .talk("TEXT_WARDENS_RIGHT_CASE", plainLine("_WardensRightCaseText"));
}

}  // namespace kirvane
