/*
 * Decides on each entry to the dock whether the ship lies there, leaves now or has gone. One flag
 * drives it: while it is clear the ship is moored, and an entry on the gangway row after the
 * HM_CUT gift sets it and queues the departure. Later entries send the player back to the city,
 * unless a mod's hook lets them stay.
 */
#include "core/Flags.h"
#include "hooks/Runtime.h"
#include "story/PlaceScripts.h"
#include "world/field/Departure.h"

namespace kirvane {

namespace {

constexpr const char* SHIP_HAS_SAILED = "EVENT_SHIP_HAS_SAILED";
constexpr int GANGWAY_ROW = 2;

// The warp lands on row 31 and two steps up end on row 29, the cell that enterDock's own warp
// uses. The sailor's check on row 30 ignores a player who faces up.
Table departure() {
  return rows({
      {"face_player_dir", "down"},
      {"wait", 120},
      {"play_sound", "Ship_Horn"},
      {"ss_corvelle_departs"},
      {"play_sound", "Ship_Horn"},
      {"wait", 120},
      {"move_player", "up", 2},
      {"warp", "DUNHAVEN_CITY", 18, 31, "up"},
      {"move_player", "up", 2},
  });
}

bool modsAllowTheStay(const Scene& scene) {
  constexpr Name HOOK = "map.occupancy_allowed"_n;
  if (!Runtime::wantsHook(HOOK)) return false;
  const Cell cell = scene.player().cell();
  const Table payload = Table::make({{"mapId"_n, scene.world().map().id()},
                                     {"reason"_n, "ss_corvelle_departed"},
                                     {"gameVersion"_n, scene.save().version()},
                                     {"x"_n, cell.x},
                                     {"y"_n, cell.y}});
  return Runtime::call(HOOK, [](const Values&) { return Values{false}; }, {scene.game().face(), payload})[0].isTrue();
}

void moorShip(Scene& scene) {
  Departure::setMoored(scene.world().map(), !scene.flag(SHIP_HAS_SAILED));
}

void enterDock(Scene& scene) {
  const bool sailed = scene.flag(SHIP_HAS_SAILED);
  // Must come before the flag is set below, or the ship would be gone before its departure plays.
  moorShip(scene);
  if (sailed && !modsAllowTheStay(scene)) {
    scene.say("_DockShipHasSailedText");
    scene.warp("DUNHAVEN_CITY", {18, 29}, Direction::up);
  } else if (!sailed && scene.flag("EVENT_GOT_HM_CUT") && scene.player().cell().y == GANGWAY_ROW) {
    Flags::set(scene.save(), SHIP_HAS_SAILED);
    scene.verb("stop_music"_n);
    scene.music("Music_Surfing");
    scene.queue(departure());
  }
}

}  // namespace

void addDunhavenDock() {
  PlaceScripts("DUNHAVEN_DOCK").onEnter(enterDock).onCheckpoint(moorShip);
}

}  // namespace kirvane
