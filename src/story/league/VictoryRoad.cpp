// The way up to the league: the guards who ask for badges, and the cave whose barriers open to boulders.
#include "story/Talks.h"
#include "story/isles/Falls.h"

namespace kirvane {

namespace {

// Keeps the cave's barriers in step with story flags. Each row of BARRIERS ties a plate cell to a
// flag and a map block: boulderRests sets the flag when a boulder stops on the plate, and
// setBarriers draws the blocks again from the flags on entry and at checkpoints. Entering
// BADGE_ROAD clears the upper floors' flags and brings the hole's boulder back, while entering the
// second floor clears the first floor's switch. The badge guards are command tables built once at
// registration, and share no flags with the barriers.
struct Barrier {
  std::string floor;
  Cell plate;
  std::string flag;
  // bx and by only go to replaceBlock, while plate is compared with the boulder's cell. A row that
  // gives no block numbers gets these two.
  int bx, by, open = 0x1D, closed = 0x25;
};

constexpr auto FIRST_FLOOR = "VICTORY_ROAD_1F", SECOND_FLOOR = "VICTORY_ROAD_2F", THIRD_FLOOR = "VICTORY_ROAD_3F";
constexpr auto FIRST_SWITCH = "EVENT_VICTORY_ROAD_1F_SWITCH", BOULDER_FELL = "EVENT_VICTORY_ROAD_BOULDER_FELL";
constexpr auto FALLEN_BOULDER = "VICTORY_ROAD_2F_FALLEN_BOULDER";
constexpr Cell THIRD_FLOORS_HOLE{23, 15};

const Barrier BARRIERS[] = {
    {FIRST_FLOOR, {17, 13}, FIRST_SWITCH, 4, 6},
    {SECOND_FLOOR, {1, 16}, "EVENT_VICTORY_ROAD_2F_SWITCH_1", 3, 4, 0x15, 0x37},
    {SECOND_FLOOR, {9, 16}, "EVENT_VICTORY_ROAD_2F_SWITCH_2", 11, 7},
    {THIRD_FLOOR, {3, 5}, "EVENT_VICTORY_ROAD_3F_SWITCH", 3, 5},
};

// Writes the closed block as well as the open one, so a flag cleared elsewhere shuts its barrier
// at the next call.
void setBarriers(Scene& scene) {
  const std::string floor = scene.world().map().id();
  for (const Barrier& barrier : BARRIERS) {
    if (barrier.floor != floor) continue;
    scene.world().replaceBlock(barrier.bx, barrier.by, scene.flag(barrier.flag) ? barrier.open : barrier.closed);
  }
}

void enterCaveFloor(Scene& scene) {
  // Climbing to the second floor undoes the first floor's switch, so the barrier down there is
  // closed again when the player goes back.
  if (scene.world().map().id() == SECOND_FLOOR) scene.clearFlag(FIRST_SWITCH);
  setBarriers(scene);
}

void boulderRests(Scene& scene, Entity boulder) {
  const std::string floor = scene.world().map().id();
  for (const Barrier& barrier : BARRIERS) {
    // A plate whose flag is set is skipped, so a second boulder on it changes nothing.
    if (barrier.floor != floor || barrier.plate != boulder.cell() || scene.flag(barrier.flag)) continue;
    scene.setFlag(barrier.flag);
    scene.world().replaceBlock(barrier.bx, barrier.by, barrier.open);
  }
  // Once a boulder has fallen, no other is taken by the hole until resetUpperFloors clears the
  // flag.
  if (floor != THIRD_FLOOR || boulder.cell() != THIRD_FLOORS_HOLE || scene.flag(BOULDER_FELL)) return;
  scene.setFlag(BOULDER_FELL);
  scene.hide(THIRD_FLOOR, boulder.name());
  scene.show(SECOND_FLOOR, FALLEN_BOULDER);
}

// The flag and both boulder objects must be reset together: with BOULDER_FELL still set, the
// boulder would be back upstairs but could not fall again.
void resetUpperFloors(Scene& scene) {
  for (const Barrier& barrier : BARRIERS)
    if (barrier.floor != FIRST_FLOOR) scene.clearFlag(barrier.flag);
  scene.clearFlag(BOULDER_FELL);
  scene.show(THIRD_FLOOR, "VICTORY_ROAD_3F_HOLE_BOULDER");
  scene.hide(SECOND_FLOOR, FALLEN_BOULDER);
}

// The guards only talk. It is the dataset's `badgeGates` that stop the player.
Table firstBadgeGuard() {
  return rows({
      {"check_flag", "EVENT_ROWDEN_BEATEN"},
      {"jump_if_true", "pass"},
      {"show_text", "_LeagueGateGuardText"},
      {"show_text", "_LeagueGateRulesText"},
      {"jump", "end"},

      {"label", "pass"},
      {"show_text", "_LeagueGateGoAheadText"},
  });
}

Table badgeGuard(const std::string& badge, const std::string& passedFlag) {
  // Captures by reference, which holds because it is called only while the rows are being built,
  // before badge goes out of scope.
  const auto itsName = [&] { return Table::make({{"RAM"_n, badge}}); };
  return rows({
      {"check_item", badge},
      {"jump_if_true", "held"},
      {"show_text", "_BadgeGuardMissesText", itsName()},
      {"jump", "end"},

      {"label", "held"},
      {"show_text", "_BadgeGuardRecognisesText", itsName()},
      {"set_flag", passedFlag},
  });
}

}  // namespace

void addVictoryRoad() {
  PlaceScripts("LEAGUE_GATE").talk("TEXT_LEAGUE_GATE_GUARD", firstBadgeGuard());
  PlaceScripts("BADGE_ROAD")
      .talk("TEXT_BADGE_ROAD_GUARD_1", badgeGuard("CLAYBADGE", "EVENT_CLAYBADGE_SHOWN"))
      .talk("TEXT_BADGE_ROAD_GUARD_2", badgeGuard("VOLCANOBADGE", "EVENT_VOLCANOBADGE_SHOWN"))
      .talk("TEXT_BADGE_ROAD_SWIMMER_1", badgeGuard("MINDBADGE", "EVENT_MINDBADGE_SHOWN"))
      .talk("TEXT_BADGE_ROAD_SWIMMER_2", badgeGuard("SOULBADGE", "EVENT_SOULBADGE_SHOWN"))
      .talk("TEXT_BADGE_ROAD_GUARD_3", badgeGuard("FERNBADGE", "EVENT_FERNBADGE_SHOWN"))
      .talk("TEXT_BADGE_ROAD_GUARD_4", badgeGuard("THUNDERBADGE", "EVENT_THUNDERBADGE_SHOWN"))
      .talk("TEXT_BADGE_ROAD_GUARD_5", badgeGuard("TIDEBADGE", "EVENT_TIDEBADGE_SHOWN"))
      .onEnter(resetUpperFloors);
  for (const char* floor : {FIRST_FLOOR, SECOND_FLOOR, THIRD_FLOOR})
    PlaceScripts(floor).onEnter(enterCaveFloor).onCheckpoint(setBarriers).onBoulderMoved(boulderRests);
  PlaceScripts(SECOND_FLOOR)
      .talk("TEXT_VICTORY_ROAD_PYREGRET",
            staticEncounter("PYREGRET", 50, "EVENT_PYREGRET_BEATEN", "_VictoryRoadPyregretText"));
  // The player falls through the same cell as the boulder, so both uses share one constant.
  PlaceScripts(THIRD_FLOOR).onStep(fallsThrough({{THIRD_FLOORS_HOLE, SECOND_FLOOR, {22, 16}}}));
}

}  // namespace kirvane
