// The harbour city's street, and the door of its gym.
#include "base/Random.h"
#include "core/GameVersion.h"
#include "story/Talks.h"
#include "story/cape/StarterGifts.h"

namespace kirvane {

namespace {

using enum Direction;

// Runs on each entry to the city, so the puzzle's first can is drawn afresh. below(8) gives 0 to
// 7, and doubling that leaves the even numbers from 0 to 14.
void enterHarbour(Scene& scene) {
  constexpr int EVEN_CANS = 8;
  scene.save().set("bramblitMapScriptActive"_n, {});
  scene.save().ensure("trashPuzzle"_n).set("first"_n, 2 * gameRandom().below(EVEN_CANS));
}

// False when the player may not go aboard.
bool checkTicket(Scene& scene) {
  // The ship's absence is tested before the ticket, so holding one makes no difference once it has
  // sailed.
  if (scene.flag("EVENT_SHIP_HAS_SAILED")) return scene.say("_SailorShipGoneText"), false;
  const bool held = scene.has("SHIP_TICKET");
  scene.say(scene.pages({"_SailorAsksText", held ? "_SailorTicketShownText" : "_SailorNeedsTicketText"}));
  return held;
}

// Acts on one cell, and only when the player faces down, so coming back up through it is free. A
// shown ticket also returns true, but without the push.
bool sailorStopsPlayer(Scene& scene, Cell cell) {
  if (cell != Cell{18, 30} || scene.player().facing() != down) return false;
  if (!checkTicket(scene)) scene.pushBack(up);
  return true;
}

void dockSailor(Scene& scene) {
  const Entity player = scene.player();
  // From the side, or from these two cells, he merely greets while the ship is in. Otherwise the
  // ticket talk follows and its result is dropped: speaking to him does not move the player.
  const bool onlyGreets = player.facing() == right || inCoords({{19, 29}, {19, 31}}, player.cell());
  if (onlyGreets && !scene.flag("EVENT_SHIP_HAS_SAILED")) return scene.say("_DunhavenSailorText");
  checkTicket(scene);
}

Table officersRows(const Scene& scene) {
  if (scene.flag("EVENT_GOT_FOSTER_RIPPLIN")) return plainLine("_OfficerAfterText");
  if (!scene.bag().has("THUNDERBADGE")) return plainLine("_DunhavenOfficerText");
  return joined({rows({{"face_player"}}), offerStarter({"RIPPLIN", "EVENT_GOT_FOSTER_RIPPLIN", "_OfficerOfferText",
                                                        "_OfficerDeclinedText", "_OfficerThanksText"})});
}

// Works the block out from the flag alone, so it can run on entry and again at a checkpoint.
void setGymDoor(Scene& scene) {
  constexpr int CLOSED = 0x24, OPEN = 0x05;
  scene.world().replaceBlock(2, 2, scene.flag("EVENT_DUNHAVEN_SECOND_LOCK_OPEN") ? OPEN : CLOSED);
}

}  // namespace

void addDunhavenCity() {
  PlaceScripts city("DUNHAVEN_CITY");
  city.talk("TEXT_DUNHAVEN_SAILOR", dockSailor)
      .talk("TEXT_DUNHAVEN_GAMBLER",
            flagBranch("EVENT_SHIP_HAS_SAILED", "_DunhavenGamblerText", "_DunhavenGamblerShipGoneText", Turn::none))
      .talk("TEXT_DUNHAVEN_PORTER", joined({petCry("SPARRANT", "_DunhavenPorterText", Turn::none),
                                            plainLine("_DunhavenPorterWorksText", Turn::none)}))
      .onEnter(enterHarbour)
      .onStep(sailorStopsPlayer);
  // The rows are built inside the handler because they depend on the flags and the badge at the
  // moment of talking; a table made here would be fixed at registration.
  if (GameVersion::isCorsel())
    city.talk("TEXT_DUNHAVEN_OFFICER", [](Scene& scene) { scene.runAsTalk(officersRows(scene)); });
  PlaceScripts("DUNHAVEN_GYM").onEnter(setGymDoor).onCheckpoint(setGymDoor);
}

}  // namespace kirvane
