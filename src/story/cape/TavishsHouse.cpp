// The inventor of the storage boxes, who has got himself mixed up with a monster. His computer is the overworld's.
#include "map/FollowerScenes.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr const char* WORKSHOP = "TAVISHS_HOUSE";

// Saying no only adds a line of insistence; the plan goes ahead either way. He is hidden after the
// walk, so that he is seen to go.
void inventorAsMonster(Scene& scene) {
  if (!scene.ask("_TavishMonsterText")) scene.say("_TavishInsistsText");
  scene.say("_TavishInstructsText");
  // A player facing down stands above him, in his path. The detour of right, up two, left and up
  // ends on the same cell as the straight walk of three up.
  const bool playerInTheWay = scene.player().facing() == down;
  if (playerInTheWay) scene.world().following().onTavishWalksAroundPlayer();
  scene.walk(scene.npc(), playerInTheWay ? walkOf({{right}, {up, 2}, {left}, {up}}) : walkOf({{up, 3}}));
  scene.hide(WORKSHOP, "TAVISH_MONSTER");
  scene.setFlag("EVENT_SEPARATOR_ASKED");
  scene.world().following().onTavishEnteredMachine();
}

// The flag keeps the ticket from being given twice. The closing line follows in either case, as
// the rows run on into that label.
Table inventorRestored() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_GOT_SHIP_TICKET"},
      {"jump_if_true", "closing"},
      {"show_text", "_TavishRestoredText"},
      {"give_item", "SHIP_TICKET", 1, false},
      {"show_text", "_TavishTicketReceivedText"},
      {"set_flag", "EVENT_GOT_SHIP_TICKET"},
      {"show_object", "MERROW_CITY", "MERROW_GUARD_1"},
      {"hide_object", "MERROW_CITY", "MERROW_GUARD_2"},

      {"label", "closing"},
      {"show_text", "_TavishClosingText"},
  });
}

void settleDown(Scene& scene) {
  scene.hide(WORKSHOP, "TAVISH_RESTORED");
  scene.show(WORKSHOP, "TAVISH_AT_EASE");
}

// A converted save may have the flags without the people, or the ticket without the flags.
void enterWorkshop(Scene& scene) {
  // With these four flags set, the last check below already sees a restored inventor and skips the
  // follower scene in this same entry.
  if (scene.flag("EVENT_GOT_SHIP_TICKET") && !scene.flag("EVENT_SEPARATOR_USED")) {
    scene.hide(WORKSHOP, "TAVISH_MONSTER");
    scene.show(WORKSHOP, "TAVISH_RESTORED");
    for (const char* flag :
         {"EVENT_SEPARATOR_ASKED", "EVENT_SEPARATOR_USED", "EVENT_MET_KEEPER", "EVENT_MET_KEEPER_RESTORED"})
      scene.setFlag(flag);
  }
  // Comes after the repair above, so a man just shown as restored gives way to the one at ease.
  if (scene.flag("EVENT_LEFT_KEEPERS_HOUSE")) {
    scene.hide(WORKSHOP, "TAVISH_MONSTER");
    settleDown(scene);
  }
  if (!scene.flag("EVENT_MET_KEEPER_RESTORED")) scene.world().following().onTavishHouseEnter();
}

// Until he is restored, each entry puts the monster back and forgets that he asked, so his scene
// can be played again. Once he is restored and the ticket is held, he settles down, and the flag
// set then makes later entries stop at the first check.
void enterCapeRoad(Scene& scene) {
  scene.save().set("bramblitMapScriptActive"_n, {});
  if (scene.flag("EVENT_LEFT_KEEPERS_HOUSE")) return;
  if (!scene.flag("EVENT_MET_KEEPER_RESTORED")) {
    scene.clearFlag("EVENT_SEPARATOR_ASKED");
    return scene.show(WORKSHOP, "TAVISH_MONSTER");
  }
  if (!scene.flag("EVENT_GOT_SHIP_TICKET")) return;
  scene.setFlag("EVENT_LEFT_KEEPERS_HOUSE");
  scene.hide("BRIDGE_ROAD", "BRIDGE_ROAD_RECRUITER");
  settleDown(scene);
}

}  // namespace

void addTavishsHouse() {
  PlaceScripts(WORKSHOP)
      .talk("TEXT_TAVISH_MONSTER", inventorAsMonster)
      .talk("TEXT_TAVISH_RESTORED", inventorRestored())
      .talk("TEXT_TAVISH_AT_EASE", plainLine("_TavishAtEaseText"))
      .onEnter(enterWorkshop);
  PlaceScripts("CAPE_ROAD").onEnter(enterCapeRoad);
}

}  // namespace kirvane
