// The cape city's street: the rival before the bridge, the thief behind the robbed house, and the cave's guard.
#include "base/Random.h"
#include "story/Ambush.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr int MERROW_RIVAL = 1, MERROW_THIEF = 2, RIVALS_BRIDGE_PARTY = 7;

// Two flags keep winning apart from handing over. If the run stops once the first is set, the next
// talk skips the battle and resumes at the gift; with the second set as well, only the vanishing
// is left. The rows run on from one label into the next, so a full run passes through all of them.
Table thief() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_THIEFS_MACHINE_RETURNED"},
      {"jump_if_true", "vanish"},
      {"check_flag", "EVENT_MERROW_THIEF_BEATEN"},
      {"jump_if_true", "hand over"},
      {"show_text", "_MerrowThiefText"},
      {"save_end_battle_text", "_MerrowThiefGivesUpText"},
      {"start_battle", "trainer", "OPP_CORVAX", 5},
      {"jump_if_false", "end"},

      {"label", "hand over"},
      {"show_text", "_MerrowThiefReturnsText"},
      {"set_flag", "EVENT_MERROW_THIEF_BEATEN"},
      {"give_item", "TM_DIG", 1, false},
      {"set_flag", "EVENT_THIEFS_MACHINE_RETURNED"},
      {"show_text", "_MerrowThiefReceivedText"},
      {"show_text", "_MerrowThiefLeavesText"},

      {"label", "vanish"},
      {"fade", "out"},
      {"show_object", "MERROW_CITY", "MERROW_GUARD_1"},
      {"hide_object", "MERROW_CITY", "MERROW_GUARD_2"},
      {"hide_object", "MERROW_CITY", "MERROW_THIEF"},
      {"fade", "in"},
  });
}

// This talk and the bridge ambush use the same party and set the same flag, so a win in one rules
// out the other. A battle that reports false jumps to the end before the flag, leaving him to be
// met again. If he still stands here after his defeat, he just repeats his last line.
Table rivalInTheStreet() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_MERROW_TULM_BEATEN"},
      {"jump_if_true", "beaten"},
      {"show_text", "_MerrowTulmText"},
      {"rival_battle", "OPP_TULM1", RIVALS_BRIDGE_PARTY},
      {"jump_if_false", "end"},
      {"set_flag", "EVENT_MERROW_TULM_BEATEN"},
      {"show_text", "_MerrowTulmBeatenText"},
      {"show_text", "_MerrowTulmInventorText"},
      {"walk_npc", MERROW_RIVAL, directions(walkOf({{right}, {down, 6}}))},
      {"hide_object", "MERROW_CITY", "MERROW_TULM"},
      {"jump", "end"},

      {"label", "beaten"},
      {"show_text", "_MerrowTulmInventorText"},
  });
}

// Rows 7 and 9 lie on either side of row 8, toward which the player is turned: down from 7, up
// from 9. The step passes freely while another script is running or when the thief is absent.
bool thiefStopsPlayer(Scene& scene, Cell cell) {
  if (scene.flag("EVENT_MERROW_THIEF_BEATEN") || !inCoords({{30, 7}, {30, 9}}, cell)) return false;
  const Entity culprit = scene.world().npcByIndex(MERROW_THIEF);
  if (scene.runnerBusy() || culprit.absent()) return false;
  scene.face(scene.player(), cell.y == 7 ? down : up);
  scene.run(thief(), culprit);
  return true;
}

// He stops one cell above the player and must later walk round. With the player at (20, 6) he
// stands at (20, 5), steps right to column 21 and goes down six, to (21, 11); from column 21 he
// leaves through column 20 instead.
bool rivalComesOverTheBridge(Scene& scene, Cell cell) {
  if (scene.flag("EVENT_MERROW_TULM_BEATEN") || !inCoords({{20, 6}, {21, 6}}, cell)) return false;
  return runAmbush(scene,
                   {.map = "MERROW_CITY",
                    .object = "MERROW_TULM",
                    .index = MERROW_RIVAL,
                    .goesTo = cell.toward(up),
                    .faces = down,
                    .challenge = "_MerrowTulmText",
                    .oppClass = "OPP_TULM1",
                    .baseParty = RIVALS_BRIDGE_PARTY,
                    .wonFlag = "EVENT_MERROW_TULM_BEATEN",
                    .afterwards = {"_MerrowTulmBeatenText", "_MerrowTulmInventorText"},
                    .exit = walkOf({{cell.x == 20 ? right : left}, {down, 6}})},
                   up);
}

void caveGuardLeaves(Scene& scene) {
  if (scene.flag("EVENT_CHAMPION_TULM_BEATEN")) scene.hide("MERROW_CITY", "MERROW_CAVE_GUARD");
}

// The third edition's pet is of another species, and its lines have other labels.
struct ChanceLine {
  int leastDraw;  // of 256
  const char *label, *thirdEditionsLabel;
};

// Takes the first line whose least draw is reached, so the list must run from high to low and end
// with 0, or a low draw would find no line to read. With 180, 120, 60 and 0 a draw of 130 gives
// the second line; the first comes up 76 times in 256, the others 60 times each.
Scene::Body lineByChance(std::vector<ChanceLine> lines) {
  return [lines](Scene& scene) {
    const int drawn = gameRandom().below(256);
    const auto line = std::ranges::find_if(lines, [&](const ChanceLine& one) { return drawn >= one.leastDraw; });
    scene.facePlayer(scene.npc());
    scene.say(scene.firstLine({line->label, line->thirdEditionsLabel}));
  };
}

}  // namespace

void addMerrowCity() {
  // One body serves both of the tamer's pets, since each line carries a label for either species.
  const Function pet = Scene::talk(lineByChance({{180, "_MerrowTamersJellipText", "_MerrowTamersFuseletText"},
                                                 {120, "_MerrowJellipDriftsText", "_MerrowFuseletRollsText"},
                                                 {60, "_MerrowJellipSulksText", "_MerrowFuseletSulksText"},
                                                 {0, "_MerrowJellipBubblesText", "_MerrowFuseletTicksText"}}));
  PlaceScripts("MERROW_CITY")
      .talk("TEXT_MERROW_TULM", rivalInTheStreet())
      .talk("TEXT_MERROW_THIEF", thief())
      .talk("TEXT_MERROW_TAMER", lineByChance({{180, "_MerrowTamerJellipSitText", "_MerrowTamerFuseletSitText"},
                                               {100, "_MerrowTamerJellipPawText", "_MerrowTamerFuseletPawText"},
                                               {0, "_MerrowTamerJellipBadText", "_MerrowTamerFuseletBadText"}}))
      .talk("TEXT_MERROW_TAMERS_JELLIP", pet)
      .talk("TEXT_MERROW_TAMERS_FUSELET", pet)
      .onEnter(caveGuardLeaves)
      .onStep([](Scene& scene, Cell cell) {
        // The thief is tried first, and the rival's check is skipped when the thief has stopped
        // the step.
        return thiefStopsPlayer(scene, cell) || rivalComesOverTheBridge(scene, cell);
      });
}

}  // namespace kirvane
