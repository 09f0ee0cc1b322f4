// The company city: who stands in its streets, and the people of its houses.
#include "core/Strings.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

constexpr auto OSTMERE = "OSTMERE_CITY";

// The company's defeat is tested first because it overrides the rescue when both flags are set. It
// clears all nine guards, among them the ninth, whom the rescue alone puts in place of the eighth.
void fillTheStreets(Scene& scene) {
  if (scene.flag("EVENT_COMPANY_MORDECK_BEATEN")) {
    for (int guard = 1; guard <= 9; guard++) scene.hide(OSTMERE, "OSTMERE_GUARD_" + std::to_string(guard));
    for (int citizen = 1; citizen <= 5; citizen++) scene.show(OSTMERE, "OSTMERE_CITIZEN_" + std::to_string(citizen));
    scene.show(OSTMERE, "OSTMERE_BIRD");
  } else if (scene.flag("EVENT_CARETAKER_RESCUED")) {
    scene.hide(OSTMERE, "OSTMERE_GUARD_8");
    scene.show(OSTMERE, "OSTMERE_GUARD_9");
  }
}

// The flag is set only after the machine has been accepted, so a full bag costs nothing and the
// gift can be claimed later.
void psychic(Scene& scene) {
  if (scene.flag("EVENT_PSYCHICS_GIFT_GIVEN")) return scene.say("_OstmerePsychicLaterText");
  scene.say("_OstmerePsychicText");
  if (!scene.give("TM_RIDDLE")) return scene.say(Strings::get("I foresee a bag\nwith room in it."));
  scene.setFlag("EVENT_PSYCHICS_GIFT_GIVEN");
  scene.say(Strings::get("{PLAYER} got\n{RAM:wStringBuffer}!"));
}

// Without the doll the talk ends after the greeting. The doll is taken only once the machine has
// been accepted, so a full bag loses nothing; the flag then rules out a second trade.
void copycat(Scene& scene) {
  if (scene.flag("EVENT_COPYCATS_GIFT_GIVEN")) return scene.say("_CopycatLaterText");
  scene.say("_CopycatText");
  if (!scene.has("VOSK_DOLL")) return;
  scene.say("_CopycatWantsTheDollText");
  if (!scene.give("TM_MIRROR_MOVE")) return scene.say("_GiftNoRoomText");
  scene.bag().remove("VOSK_DOLL", 1);
  scene.setFlag("EVENT_COPYCATS_GIFT_GIVEN");
  scene.sayWithJingle("_GiftReceivedText", "Get_Item1");
  scene.say("_CopycatExplainsText");
}

// The first text is for a player facing up; from the other sides the second is shown.
void copycatsComputer(Scene& scene) {
  scene.say(scene.player().facing() == Direction::up ? "_CopycatsComputerText" : "_CopycatsComputerSideText");
}

}  // namespace

void addOstmere() {
  PlaceScripts(OSTMERE).onEnter(fillTheStreets);
  PlaceScripts("OSTMERE_PET_HOUSE").talk("TEXT_OSTMERE_PET", petCry("PECKIT", "_OstmerePetText"));
  PlaceScripts("PSYCHICS_HOUSE").talk("TEXT_OSTMERE_PSYCHIC", psychic);
  PlaceScripts("COPYCATS_HOUSE_1F").talk("TEXT_COPYCATS_PET", petCry("WOOLLET", "_CopycatsPetText", Turn::none));
  PlaceScripts("COPYCATS_HOUSE_2F").talk("TEXT_COPYCAT", copycat).talk("TEXT_COPYCATS_COMPUTER", copycatsComputer);
}

}  // namespace kirvane
