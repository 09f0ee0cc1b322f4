// The haunted tower: the rival, the ward, the ghost before the last stairs, and the caretaker behind three grunts.
#include "battle/BattleState.h"
#include "core/StateStack.h"
#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

using enum Direction;

// Drives the tower's scenes from steps, talks and victories, with event flags to keep each from
// repeating. The rival and the ghost wait on certain cells, the ward heals once until the player
// leaves it, and the top floor sends each beaten grunt away before the caretaker can be led home.
// Longer scenes are command tables given to the scene's runner, so the step handlers for the rival
// and the ward and the victory handler first check that it is not busy. The rescue sets the flag
// by which the town's houses change their lines.
constexpr auto TOWER_RIVAL_FLOOR = "GLOAMWICK_TOWER_2F", BELFRY = "GLOAMWICK_TOWER_7F";

// He leaves on the side where the player is not.
Table towerRivalRows(int playerColumn) {
  // Both walks end four columns right and four rows down. With the player in column 15, on his
  // right, he goes down first; otherwise he starts to the right, since the player may be below
  // him.
  const Walk exit = playerColumn == 15 ? walkOf({{down, 2}, {right, 4}, {down, 2}})
                                       : walkOf({{right}, {down, 2}, {right}, {down, 2}, {right, 2}});
  // A lost battle jumps to the end before the flag is set, so he is still there to be fought
  // again.
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_TOWER_TULM_BEATEN"},
      {"jump_if_true", "beaten"},
      {"show_text", "_TowerTulmText"},
      {"rival_battle", "OPP_TULM2", 4},
      {"jump_if_false", "end"},
      {"set_flag", "EVENT_TOWER_TULM_BEATEN"},
      {"show_text", "_TowerTulmBeatenText"},
      {"play_music", "Music_MeetTulm", Table::make({{"start"_n, "rival"}})},
      {"walk_npc", 1, directions(exit)},
      {"hide_object", TOWER_RIVAL_FLOOR, "TOWER_TULM"},
      {"jump", "end"},

      {"label", "beaten"},
      {"show_text", "_TowerTulmCatalogueText"},
  });
}

bool towerRivalNotices(Scene& scene, Cell cell) {
  const Entity rival = scene.world().npcByIndex(1);
  if (scene.flag("EVENT_TOWER_TULM_BEATEN") || !inCoords({{15, 5}, {14, 6}}, cell)) return false;
  // Starting a second script over a running one is avoided, and the cell can trigger him again at
  // a later step.
  if (scene.runnerBusy() || rival.absent()) return false;
  scene.face(scene.player(), cell.x == 15 ? left : up);
  scene.music("Music_MeetTulm");
  // The column is that of the step just taken, so the exit suits where the player stands now.
  scene.run(towerRivalRows(cell.x), rival);
  return true;
}

// It heals once for each visit, and no wild monster comes onto it.
bool towerWard(Scene& scene, Cell cell) {
  // Marks that the player is already on the ward. Walking among its four cells keeps it set, and
  // the first step outside clears it and makes the next visit heal again.
  constexpr auto STANDING = "EVENT_ON_TOWER_WARD";
  if (!inCoords({{10, 8}, {11, 8}, {10, 9}, {11, 9}}, cell)) {
    scene.clearFlag(STANDING);
    return false;
  }
  if (scene.flag(STANDING)) return true;
  // Returns before the flag is set, so a busy runner does not use up the visit's healing.
  if (scene.runnerBusy()) return false;
  scene.setFlag(STANDING);
  scene.run(rows({
      {"heal_party"},
      {"fade", "out", "white"},
      {"wait", 3},
      {"wait", 3},
      {"fade", "in", "white"},
      {"show_text", "_TowerWardText"},
  }));
  return true;
}

bool towerGhost(Scene& scene, Cell cell) {
  constexpr auto CALMED = "EVENT_TOWER_GHOST_CALMED", MOTHER = "WOOLMA";
  constexpr int LEVEL = 30;
  if (scene.flag(CALMED) || cell != Cell{10, 16}) return false;
  scene.say("_TowerGhostWarnsText");

  const Held<BattleState> battle = BattleState::newWild(scene.game(), MOTHER, LEVEL);
  // The battle is made ready before it is pushed: no catching, and the ghost shown unveiled only
  // if the player has the lens.
  battle->variant().noCatch(true);
  scene.has("SPIRIT_LENS") ? battle->makeUnveiledGhost() : battle->makeGhost();
  const Values ending = scene.await([&](const Function& done) {
    // The finish handler must be in place before the battle goes on the stack, or the await would
    // have nothing to wake it.
    battle->course().onFinish(done);
    scene.game().stack().push(battle);  // she comes without a wipe
  });

  const std::string result = ending[0].text();
  // Escaping by the doll calms her as a win does, though the battle's result is then not WIN.
  if (result == BattleResult::WIN || battle->course().voskDollEscape()) {
    scene.setFlag(CALMED);
    scene.run(rows({
        {"show_text", "_TowerGhostWasMotherText"},
        {"play_cry", MOTHER, true},
        {"wait", 30},
        {"show_text", "_TowerGhostCalmedText"},
    }));
  } else if (result == BattleResult::RUN) {
    // Moves the player off the ghost's cell, from column 10 to 11. The flag stays unset, so
    // stepping back brings her again.
    scene.world().scriptMove(scene.player(), right, 1, {}, true);
  }
  scene.world().afterBattle(result, battle.face());
  return true;
}

// The index serves both npcByIndex and walk_npc, and the flags count from 0 where the index counts
// from 1, so grunt 1 goes with TRAINER_0.
struct BelfryGrunt {
  int index;
  std::string object, flag, afterwards;
  std::vector<std::pair<Cell, Walk>> detours;  // by where the player stands

  // Only an exact cell match takes a detour; from anywhere else he walks straight down. For grunt
  // 1 with the player at {9, 12}, the walk is right, five down, left, which ends where the
  // straight one would.
  Walk exitPast(Cell player) const {
    for (const auto& [cell, walk] : detours)
      if (cell == player) return walk;
    return walkOf({{down, 5}});
  }
};

const BelfryGrunt BELFRY_GRUNTS[] = {
    {1,
     "TOWER_GRUNT_1",
     "EVENT_GLOAMWICK_TOWER_7F_TRAINER_0_BEATEN",
     "_TowerGrunt1AfterText",
     {{{9, 12}, walkOf({{right}, {down, 5}, {left}})}, {{10, 11}, walkOf({{down}, {right}, {down, 4}})}}},
    {2,
     "TOWER_GRUNT_2",
     "EVENT_GLOAMWICK_TOWER_7F_TRAINER_1_BEATEN",
     "_TowerGrunt2AfterText",
     {{{12, 10}, walkOf({{left}, {down, 6}})}, {{11, 9}, walkOf({{down, 3}, {left}, {down, 2}})}}},
    {3,
     "TOWER_GRUNT_3",
     "EVENT_GLOAMWICK_TOWER_7F_TRAINER_2_BEATEN",
     "_TowerGrunt3AfterText",
     {{{9, 8}, walkOf({{right}, {down, 6}})}}},
};

void clearBelfry(Scene& scene) {
  for (const BelfryGrunt& grunt : BELFRY_GRUNTS)
    if (scene.flag(grunt.flag)) scene.hide(BELFRY, grunt.object);
}

// The overworld lays his line of defeat over the first box of this.
void sendBeatenGruntAway(Scene& scene) {
  if (scene.runnerBusy()) return;
  for (const BelfryGrunt& grunt : BELFRY_GRUNTS) {
    const Entity npc = scene.world().npcByIndex(grunt.index);
    // Grunts beaten earlier are hidden and so absent, which leaves the one just beaten. The return
    // below keeps it to one grunt for each victory.
    if (npc.absent() || !scene.flag(grunt.flag)) continue;
    return scene.run(rows({
                         {"show_text", grunt.afterwards},
                         {"walk_npc", grunt.index, directions(grunt.exitPast(scene.player().cell()))},
                         {"hide_object", BELFRY, grunt.object},
                     }),
                     npc);
  }
}

// The flags and objects are all changed before the warp, so the house already has its caretaker
// when the player arrives. In the city, guard 8 gives way to guard 9 in the same scene.
Table caretakerRescue() {
  return rows({
      {"face_player"},
      {"show_text", "_TowerCaretakerText"},
      {"set_flag", "EVENT_CARETAKER_RESCUED"},
      {"set_flag", "EVENT_CARETAKER_HOME"},
      {"show_object", "CARETAKERS_HOUSE", "CARETAKER_AT_HOME"},
      {"hide_object", BELFRY, "TOWER_CARETAKER"},
      {"hide_object", "OSTMERE_CITY", "OSTMERE_GUARD_8"},
      {"show_object", "OSTMERE_CITY", "OSTMERE_GUARD_9"},
      {"warp", "CARETAKERS_HOUSE", 3, 7, "up"},
  });
}

}  // namespace

// The rival's rows are built at each talk because his exit depends on the player's column then;
// the caretaker's never vary and are built once here.
void addHauntedTower() {
  PlaceScripts(TOWER_RIVAL_FLOOR)
      .talk("TEXT_TOWER_TULM", [](Scene& scene) { scene.runAsTalk(towerRivalRows(scene.player().cell().x)); })
      .onEnter([](Scene& scene) {
        if (scene.flag("EVENT_TOWER_TULM_BEATEN")) scene.hide(TOWER_RIVAL_FLOOR, "TOWER_TULM");
      })
      .onStep(towerRivalNotices);
  PlaceScripts("GLOAMWICK_TOWER_5F").onStep(towerWard);
  PlaceScripts("GLOAMWICK_TOWER_6F").onStep(towerGhost);
  PlaceScripts(BELFRY)
      .onEnter(clearBelfry)
      .onVictory(sendBeatenGruntAway)
      .talk("TEXT_TOWER_CARETAKER", caretakerRescue());
}

}  // namespace kirvane
