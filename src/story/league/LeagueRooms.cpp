// The league's lobby and its four rooms. A run begins in the first, and is forgotten on the next visit to the lobby.
#include <algorithm>

#include "core/Data.h"
#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

// The block numbers have defaults for the way on; the third room in the table replaces both.
struct LeagueRoom {
  std::string map, member;
  std::string beaten, walkedIn, refusal;
  int closed = 0x24, open = 0x05;
};

// The order matters: entering the first entry is what starts a run.
const LeagueRoom LEAGUE_ROOMS[] = {
    {"ISMELDES_ROOM", "TEXT_ISMELDES_ROOM_ISMELDE", "EVENT_ISMELDE_BEATEN", "EVENT_ISMELDES_ROOM_ENTERED",
     "_IsmeldeNoWayBackText"},
    {"BRUGORS_ROOM", "TEXT_BRUGORS_ROOM_BRUGOR", "EVENT_BRUGOR_BEATEN", "EVENT_BRUGORS_ROOM_ENTERED",
     "_BrugorNoWayBackText"},
    {"OMBRINES_ROOM", "TEXT_OMBRINES_ROOM_OMBRINE", "EVENT_OMBRINE_BEATEN", "EVENT_OMBRINES_ROOM_ENTERED",
     "_OmbrineNoWayBackText", 0x3b, 0x0e},
};
constexpr int THRESHOLD_ROW = 10, WALK_IN_CELLS = 6;

constexpr auto LEAGUE_STARTED = "EVENT_LEAGUE_STARTED";
constexpr auto FOURTH_ROOM = "DRAYVENS_ROOM", DRAYVEN_BEATEN = "EVENT_DRAYVEN_BEATEN",
               FOURTH_DOOR_LOCKED = "EVENT_DRAYVENS_DOOR_LOCKED";
constexpr Cell GALLERY_STAIRS{24, 16};
// From (24, 16) this leads by (24, 18), (18, 18), (18, 23), (8, 23), (8, 14) and (6, 14) to (6,
// 11), a cell that also locks the door when stepped on.
constexpr Leg GALLERY_ROUTE[] = {{Direction::down, 2},  {Direction::left, 6}, {Direction::down, 5},
                                 {Direction::left, 10}, {Direction::up, 9},   {Direction::left, 2},
                                 {Direction::up, 3}};

// Says nothing if the trainer has no such label or the data has no text for it.
void sayAfterBattleLine(Scene& scene, const Entity& member) {
  const Data data(scene.data());
  const Table header = data.trainerHeader(scene.world().map().label(), member.def().get("index"_n).integer());
  if (const Value label = header.get("after"_n); !label.absent() && !data.text().get(label).absent())
    scene.say(label.text());
}

// A beaten member goes straight to the line. Otherwise engage runs first, and its false result
// ends the talk in silence.
void faceMember(Scene& scene, const Entity& member) {
  if (scene.world().trainerDefeated(member) || scene.engage(member)) sayAfterBattleLine(scene, member);
}

void setWayOn(Scene& scene, const LeagueRoom& room) {
  scene.world().replaceBlock(2, 0, scene.flag(room.beaten) ? room.open : room.closed);
}

// Runs on entry and after a victory. The second call is what opens the way on, as setWayOn reads
// the beaten flag again.
void sealRoom(Scene& scene, const LeagueRoom& room) {
  setWayOn(scene, room);
  // The flag limits the walk to once a run, and the row test leaves alone anyone who is already
  // further in.
  if (scene.flag(room.walkedIn) || scene.player().cell().y < THRESHOLD_ROW) return;
  scene.setFlag(room.walkedIn);
  scene.walk(scene.player(), Direction::up, WALK_IN_CELLS);
}

// Turns the player back at columns 4 and 5 whether or not the member is beaten, so the way out is
// forward.
bool refuseRetreat(Scene& scene, const LeagueRoom& room, Cell cell) {
  if (cell.y < THRESHOLD_ROW || (cell.x != 4 && cell.x != 5)) return false;
  scene.say(room.refusal);
  scene.pushBack(Direction::up);
  return true;
}

// The door is two blocks wide, and both halves must change together.
void setFourthDoor(Scene& scene) {
  const bool locked = scene.flag(FOURTH_DOOR_LOCKED);
  scene.world().replaceBlock(2, 6, locked ? 0x72 : 0x31);
  scene.world().replaceBlock(3, 6, locked ? 0x73 : 0x32);
}

// Returns at once if locked, so the callers may repeat it without the sound playing again.
void lockFourthDoor(Scene& scene) {
  if (scene.flag(FOURTH_DOOR_LOCKED)) return;
  scene.setFlag(FOURTH_DOOR_LOCKED);
  scene.sound("Door_In");
  setFourthDoor(scene);
}

void walkTheGallery(Scene& scene) {
  for (const Leg& leg : GALLERY_ROUTE) scene.walk(scene.player(), leg.way, leg.cells);
  lockFourthDoor(scene);
}

// The door is drawn first from the flag. The walk follows only for an unbeaten room entered at the
// stairs.
void enterFourthRoom(Scene& scene) {
  setFourthDoor(scene);
  if (!scene.flag(DRAYVEN_BEATEN) && scene.player().cell() == GALLERY_STAIRS) walkTheGallery(scene);
}

// Once DRAYVEN_BEATEN is set, no cell here does anything. Before that, the cells in row 11 lock
// the door, the stairs start the walk, and (5, 1) or (6, 2) start the battle.
bool stepInFourthRoom(Scene& scene, Cell cell) {
  if (scene.flag(DRAYVEN_BEATEN)) return false;
  // No return here: locking the door doesn't use up the step.
  if (inCoords({{5, 11}, {6, 11}}, cell)) lockFourthDoor(scene);
  if (cell == GALLERY_STAIRS) {
    walkTheGallery(scene);
    return true;
  }
  const Entity drayven = scene.npcNamed("DRAYVENS_ROOM_DRAYVEN");
  if (!inCoords({{5, 1}, {6, 2}}, cell) || drayven.absent() || scene.world().trainerDefeated(drayven)) return false;
  scene.facePlayer(drayven);
  faceMember(scene, drayven);
  return true;
}

// Gives out GALLERY_ROUTE as data, a list of direction name and cell count, so that both forms
// stay the same route.
Table walkInRoute() {
  Table route = Table::make();
  for (const Leg& leg : GALLERY_ROUTE) route.append(Table::list({directionName(leg.way), leg.cells}));
  return route;
}

// A save from before the run had a flag of its own is known by any of the others.
void forgetLastRun(Scene& scene) {
  // Cleared on each visit to the lobby, even if no run was begun.
  scene.clearFlag("EVENT_VICTORY_ROAD_1F_SWITCH");
  std::vector<std::string> flags{LEAGUE_STARTED, "EVENT_DRAYVENS_ROOM_TRAINER_0_BEATEN", DRAYVEN_BEATEN,
                                 FOURTH_DOOR_LOCKED, "EVENT_CHAMPION_BEATEN_THIS_RUN"};
  std::vector<std::string> rooms{FOURTH_ROOM};
  for (const LeagueRoom& room : LEAGUE_ROOMS) {
    flags.insert(flags.end(), {room.beaten, room.walkedIn});
    rooms.push_back(room.map);
  }
  // With none of the run's flags set there is nothing to forget, and the trainer records stay
  // untouched.
  if (std::ranges::none_of(flags, [&](const std::string& flag) { return scene.flag(flag); })) return;
  for (const std::string& flag : flags) scene.clearFlag(flag);
  // The flags alone aren't enough: a member still on record as defeated would speak his
  // after-battle line instead of fighting.
  for (const std::string& room : rooms) scene.save().ensure("defeatedTrainers"_n).set(room + "_obj_1", {});
}

}  // namespace

void addLeagueRooms() {
  PlaceScripts("VALDRA_LOBBY").onEnter(forgetLastRun);
  for (const LeagueRoom& room : LEAGUE_ROOMS) {
    PlaceScripts(room.map)
        .onEnter([&room](Scene& scene) {
          // Compares addresses, which works because the hook refers to the table's own entry and
          // not to a copy.
          if (&room == LEAGUE_ROOMS) scene.setFlag(LEAGUE_STARTED);
          sealRoom(scene, room);
        })
        .onCheckpoint([&room](Scene& scene) { setWayOn(scene, room); })
        .onVictory([&room](Scene& scene) { sealRoom(scene, room); })
        .onStep([&room](Scene& scene, Cell cell) { return refuseRetreat(scene, room, cell); })
        .talk(room.member, [](Scene& scene) { faceMember(scene, scene.npc()); });
  }
  PlaceScripts(FOURTH_ROOM)
      .onEnter(enterFourthRoom)
      .onCheckpoint(setFourthDoor)
      .onStep(stepInFourthRoom)
      .set("walkInRoute"_n, walkInRoute());
}

}  // namespace kirvane
