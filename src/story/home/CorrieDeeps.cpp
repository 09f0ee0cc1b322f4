// The bottom of the mountain: two fossils, and a collector who will share once he has lost.
#include "story/PlaceScripts.h"
#include "story/corsel/Duo.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr auto DEEPS = "CORRIE_DEEPS";
constexpr int COLLECTOR = 1;

struct Fossil {
  const char *item, *object, *flag, *question;
};
// The order matters: walkToTheOtherFossil is told whether the first entry was taken, and
// takeFossil finds that out by comparing addresses. Its arguments must therefore be elements of
// this array, not copies.
constexpr Fossil FOSSILS[] = {
    {"SHELL_FOSSIL", "CORRIE_SHELL_FOSSIL", "EVENT_SHELL_FOSSIL_TAKEN", "_CorrieShellFossilText"},
    {"FROND_FOSSIL", "CORRIE_FROND_FOSSIL", "EVENT_FROND_FOSSIL_TAKEN", "_CorrieFrondFossilText"}};

bool hasChosenAFossil(const Scene& scene) {
  return std::ranges::any_of(FOSSILS, [&](const Fossil& fossil) { return scene.flag(fossil.flag); });
}

// False when he has been beaten before.
bool fightTheCollector(Scene& scene) {
  const Entity collector = scene.world().npcByIndex(COLLECTOR);
  if (collector.absent() || scene.world().trainerDefeated(collector)) return false;
  scene.facePlayer(collector);
  scene.engage(collector);
  return true;
}

// The talk in which he is fought ends with the battle; the hint or the later text comes on a
// following talk.
void collectorTalks(Scene& scene) {
  if (fightTheCollector(scene)) return;
  scene.say(hasChosenAFossil(scene) ? "_CorrieCollectorHintText" : "_CorrieDeepsFossilTrainerAfterText");
}

// The cells tell which fossil the player stands beside: (12, 7), (11, 6) and (12, 5) all touch
// (12, 6). From any cell not listed, the fossil taken decides the walk.
Walk walkToTheOtherFossil(Cell player, bool firstIsTaken) {
  if (inCoords({{12, 7}, {11, 6}, {12, 5}}, player)) return {right, up};
  if (inCoords({{13, 7}, {14, 6}, {14, 5}}, player)) return {up};
  return firstIsTaken ? Walk{right, up} : Walk{up};
}

void takeFossil(Scene& scene, const Fossil& fossil, const Fossil& other) {
  // Checked in this order, a fossil already chosen ends the talk in silence, and an unbeaten
  // collector is fought in place of the question. After that battle the player has to try the
  // fossil again.
  if (hasChosenAFossil(scene) || fightTheCollector(scene) || !scene.ask(fossil.question)) return;
  // A full bag ends it before anything is hidden or flagged, so the choice stays open.
  if (!scene.give(fossil.item)) return scene.say("_GiftNoRoomText");
  const Walk walk = walkToTheOtherFossil(scene.player().cell(), &fossil == FOSSILS);
  scene.sayWithJingle("_CorrieFossilTakenText", "Get_Keepsake");
  scene.hide(DEEPS, fossil.object);
  scene.setFlag(fossil.flag);
  // The collector walks over and the other fossil disappears, but its flag stays unset: one flag
  // records which of the two the player has.
  scene.runAsTalk(rows({{"walk_npc", COLLECTOR, directions(walk)},
                        {"text_opts", Table::make({{"auto"_n, true}})},
                        {"text_sound", "Get_Keepsake"},
                        {"show_text", "_CorrieCollectorClaimsText"},
                        {"hide_object", DEEPS, other.object}}));
}

bool stepInTheDeeps(Scene& scene, Cell cell) {
  return cell == Cell{13, 8} && fightTheCollector(scene);
}

}  // namespace

void addCorrieDeeps() {
  // On each step the collector has precedence, and the duo are asked only if he did not fight.
  PlaceScripts(DEEPS)
      .onEnter(duoMakesWay)
      .onStep([](Scene& scene, Cell cell) { return stepInTheDeeps(scene, cell) || duoAmbushes(scene, cell); })
      .talk("TEXT_CORRIE_DEEPS_FOSSIL_TRAINER", collectorTalks)
      .talk("TEXT_CORRIE_SHELL_FOSSIL", [](Scene& scene) { takeFossil(scene, FOSSILS[0], FOSSILS[1]); })
      .talk("TEXT_CORRIE_FROND_FOSSIL", [](Scene& scene) { takeFossil(scene, FOSSILS[1], FOSSILS[0]); });
}

}  // namespace kirvane
