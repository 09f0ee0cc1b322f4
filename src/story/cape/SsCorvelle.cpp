// The cruise ship.
#include "base/Random.h"
#include "story/Ambush.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr const char* DECK_RIVAL_BEATEN = "EVENT_SS_CORVELLE_TULM_BEATEN";

// Talking to him starts the same battle as the ambush below and sets the same flag. After a win
// either way he merely turns to the player and says nothing.
Table rivalOnDeck() {
  return rows({
      {"face_player"},
      {"check_flag", DECK_RIVAL_BEATEN},
      {"jump_if_true", "end"},
      {"show_text", "_SsCorvelleTulmText"},
      {"save_end_battle_text", "_SsCorvelleTulmBeatenText"},
      {"rival_battle", "OPP_TULM2", 1},
      {"jump_if_false", "end"},
      {"set_flag", DECK_RIVAL_BEATEN},
  });
}

// Two cells trigger him, and his place depends on which was stepped on. For (36, 8) he stops above
// it at (36, 7), facing down, then leaves one right and five down. For (37, 8) he stands beside it
// at (36, 8), facing right, and leaves four down. Both exits end on row 12, and neither crosses
// the player's cell.
bool rivalComesFromTheCaptain(Scene& scene, Cell cell) {
  if (scene.flag(DECK_RIVAL_BEATEN) || !inCoords({{36, 8}, {37, 8}}, cell)) return false;
  const bool headOn = cell.x == 36;
  return runAmbush(scene,
                   {.map = "SS_CORVELLE_2F",
                    .object = "SS_CORVELLE_TULM",
                    .index = 2,
                    .goesTo = {36, headOn ? 7 : 8},
                    .faces = headOn ? down : right,
                    .challenge = "_SsCorvelleTulmText",
                    .oppClass = "OPP_TULM2",
                    .baseParty = 1,
                    .endBattleText = "_SsCorvelleTulmBeatenText",
                    .wonFlag = DECK_RIVAL_BEATEN,
                    .afterwards = {"_SsCorvelleTulmPartsText"},
                    .exit = headOn ? walkOf({{right}, {down, 5}}) : walkOf({{down, 4}})},
                   headOn ? up : left);
}

// The flag set here is also what the dock waits for: with it, arriving on the gangway row starts
// the ship's departure. It is set after the gift, and from then on he has only his later line.
Table captain() {
  return rows({
      {"check_flag", "EVENT_GOT_HM_CUT"},
      {"jump_if_true", "well"},
      {"show_text", "_SsCorvelleCaptainText"},
      {"play_once", "Music_Healed"},
      {"show_text", "_CaptainRecoversText"},
      {"give_item", "HM_CUT", 1, false},
      {"show_text", "_CaptainReceivedText"},
      {"set_flag", "EVENT_GOT_HM_CUT"},
      {"jump", "end"},

      {"label", "well"},
      {"show_text", "_CaptainLaterText"},
  });
}

void shipsCook(Scene& scene) {
  // The first dish is listed twice, so it takes two of the four equal draws: half the time,
  // against a quarter for each of the others.
  constexpr const char* DISHES[] = {"_ShipsDish1Text", "_ShipsDish1Text", "_ShipsDish2Text", "_ShipsDish3Text"};
  scene.say("_SsCorvelleCookText");
  scene.say(DISHES[gameRandom().below(std::size(DISHES))]);
}

}  // namespace

void addSsCorvelle() {
  PlaceScripts("SS_CORVELLE_2F").talk("TEXT_SS_CORVELLE_TULM", rivalOnDeck()).onStep(rivalComesFromTheCaptain);
  PlaceScripts("SS_CORVELLE_CAPTAINS_CABIN").talk("TEXT_SS_CORVELLE_CAPTAIN", captain());
  PlaceScripts("SS_CORVELLE_KITCHEN").talk("TEXT_SS_CORVELLE_COOK", shipsCook);
  PlaceScripts("SS_CORVELLE_CABINS").talk("TEXT_SS_CORVELLE_SINGER", petCry("BRENNOCK", "_SsCorvelleSingerText"));
  PlaceScripts("SS_CORVELLE_B1F_CABINS").talk("TEXT_SS_CORVELLE_MASCOT", petCry("GNAWBIN", "_SsCorvelleMascotText"));
  PlaceScripts("SS_CORVELLE_2F_CABINS")
      .talk("TEXT_SS_CORVELLE_NATURALIST", cataloguePreview("DOZMUND", "_SsCorvelleNaturalistText", Turn::toPlayer))
      .talk("TEXT_SS_CORVELLE_WIDOW", plainLine("_SsCorvelleWidowText"))
      .talk("TEXT_SS_CORVELLE_FATHER", plainLine("_SsCorvelleFatherText"))
      .talk("TEXT_SS_CORVELLE_CHILD", plainLine("_SsCorvelleChildText"))
      .talk("TEXT_SS_CORVELLE_MOTHER", plainLine("_SsCorvelleMotherText"))
      .talk("TEXT_SS_CORVELLE_NOVELIST", plainLine("_SsCorvelleNovelistText"))
      .talk("TEXT_SS_CORVELLE_DETECTIVE", plainLine("_SsCorvelleDetectiveText"));
}

}  // namespace kirvane
