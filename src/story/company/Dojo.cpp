// The dojo, whose master gives up one of two monsters when he has lost.
#include "core/StateStack.h"
#include "core/Strings.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

constexpr int PRIZE_LEVEL = 30;

// Either prize flag locks both balls, so only one of the two monsters can be had. The entry is
// shown before the question, so a refusal still leaves the species marked as seen.
Scene::Body dojoBall(std::string species, std::string ball, std::string question) {
  return [=](Scene& scene) {
    if (scene.flag("EVENT_GOT_MITTOCK") || scene.flag("EVENT_GOT_CLOGGAN")) return scene.say("_DojoOnePrizeText");
    if (!scene.flag("EVENT_DOJO_MASTER_BEATEN")) return scene.say(Strings::get("Hands off! Beat\nthe master first."));
    scene.verb("mark_seen"_n, {species});
    scene.showScreen("DexEntryMenu", {species});
    if (!scene.ask(question)) return;
    const ScriptContext gift = scene.verb("give_kirvane"_n, {species, PRIZE_LEVEL});
    // A failed gift returns before the flags are set and the ball is hidden, so it stays for
    // another try.
    if (!gift.lastCheck()) return scene.say("_NoRoomForMonsterText");
    // This must produce one of the names tested at the top, as EVENT_GOT_MITTOCK is for MITTOCK,
    // or the other ball would stay open.
    scene.setFlag("EVENT_GOT_" + species);
    scene.setFlag("EVENT_DOJO_DEFEATED");
    scene.hide("OSTMERE_DOJO", ball);
    // Over the gift's own notice, if it went to a box. A mod may have changed what is given.
    scene.say(Strings::get("{PLAYER} got\n%s!", gift.get("pendingKirvaneName"_n)));
  };
}

// Defeat is looked up twice, in the story flag and in the trainer's own record. Either one, or the
// master's absence, lets the player walk on.
bool dojoMasterGate(Scene& scene, Cell cell) {
  if (cell != Cell{4, 3} || scene.flag("EVENT_DOJO_MASTER_BEATEN")) return false;
  const Entity master = scene.npcNamed("OSTMERE_DOJO_MASTER");
  if (master.absent() || scene.world().trainerDefeated(master)) return false;
  scene.face(scene.player(), Direction::right);
  scene.facePlayer(master);
  scene.engage(master, {.endBattleText = scene.line("_OstmereDojoMasterWonText"), .endTextIsDialogue = false});
  return true;
}

}  // namespace

void addDojo() {
  PlaceScripts("OSTMERE_DOJO")
      .talk("TEXT_DOJO_MITTOCK_BALL", dojoBall("MITTOCK", "DOJO_MITTOCK_BALL", "_DojoMittockBallText"))
      .talk("TEXT_DOJO_CLOGGAN_BALL", dojoBall("CLOGGAN", "DOJO_CLOGGAN_BALL", "_DojoClogganBallText"))
      .onInteract(hiddenReading({{4, 0}, {5, 0}}, "_DojoScrollText", Direction::up))
      .onStep(dojoMasterGate);
}

}  // namespace kirvane
