// The last battle, and the hall of fame behind it.
#include <algorithm>

#include "base/Tables.h"
#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

// Cleared by forgetLastRun in the lobby, so the battle can be fought again, while
// EVENT_CHAMPION_TULM_BEATEN is not among the flags cleared there.
constexpr auto CHAMPION_BEATEN_THIS_RUN = "EVENT_CHAMPION_BEATEN_THIS_RUN";
constexpr int CHAMPIONS_DOOR_ROW = 7;
constexpr auto RECORDING_MACHINE = "recordingMachine";  // the key of its talk, which no cartridge knows

// Used both for talking to the rival and for walking in. A lost battle jumps to the end before
// either flag is set, so the scene can start again. After a win the professor is shown, walks up,
// speaks, and is hidden again before the player follows. pendingHallOfFame must be set before the
// warp, because enterHallOfFame looks for it on arrival.
Table championScene() {
  constexpr int RIVAL = 1, PROFESSOR = 2;
  return rows({
      {"face_player"},
      {"check_flag", CHAMPION_BEATEN_THIS_RUN},
      {"jump_if_true", "end"},
      {"set_option", "animations", true},
      {"show_text", "_ChampionsRoomTulmText"},
      {"play_music", "Music_FinalBattle"},
      {"rival_battle", "OPP_TULM3", 1},
      {"jump_if_false", "end"},
      {"set_flag", CHAMPION_BEATEN_THIS_RUN},
      {"set_flag", "EVENT_CHAMPION_TULM_BEATEN"},
      {"show_text", "_ChampionTulmBeatenText"},

      {"fade_music", 10},
      {"wait", 100},
      {"play_music", "Music_SorvaleCity", Table::make({{"keep"_n, true}, {"tempo"_n, 232}})},
      {"show_text", "_ChampionsRoomTobrinText"},
      {"show_object", "CHAMPIONS_ROOM", "CHAMPIONS_ROOM_TOBRIN"},
      {"move_npc", PROFESSOR, "up", 5},
      {"face_object", RIVAL, "left"},
      {"face_object", PROFESSOR, "down"},
      {"load_player_starter_name"},
      {"show_text", "_TobrinCongratulatesText"},
      {"face_object", PROFESSOR, "right"},
      {"show_text", "_TobrinScoldsTulmText"},
      {"face_object", PROFESSOR, "down"},
      {"show_text", "_TobrinLeadsToHallText"},
      {"move_npc", PROFESSOR, "up", 2},
      {"hide_object", "CHAMPIONS_ROOM", "CHAMPIONS_ROOM_TOBRIN"},
      {"move_player", "left", 1},
      {"move_player", "up", 3},
      {"set_field", "pendingHallOfFame", true},
      {"warp", "HALL_OF_FAME", 4, 7, "up"},
  });
}

void enterChampionsRoom(Scene& scene) {
  // A player above the door row didn't just come in, so he isn't walked about again.
  if (scene.flag(CHAMPION_BEATEN_THIS_RUN) || scene.player().cell().y < CHAMPIONS_DOOR_ROW) return;
  // The walk is queued before the scene: from row 7, four cells up and one right bring him to row
  // 3. The rival is named in the second call because nobody was talked to.
  scene.queue(rows({{"move_player", "up", 1}, {"move_player", "right", 1}, {"move_player", "up", 3}}));
  scene.queue(championScene(), scene.npcNamed("CHAMPIONS_ROOM_TULM"));
}

// Puts the machine at (4, 1) and (5, 1) of the map's own signs. The search for its key keeps a
// later entry from adding them twice, and the index is rebuilt after the change.
void addMachineSigns(Map map) {
  Table signs = map.def().ensure("signs"_n);
  const auto isMachine = [](const Table& sign) { return sign.get("text"_n).is(RECORDING_MACHINE); };
  if (std::ranges::none_of(recordsOf(signs), isMachine))
    for (const int x : {4, 5}) signs.append(Table::make({{"text"_n, RECORDING_MACHINE}, {"x"_n, x}, {"y"_n, 1}}));
  map.index();
}

void enterHallOfFame(Scene& scene) {
  Save save = scene.save();
  // Older saves hid him here.
  if (Table toggles = save.objectToggles().table("HALL_OF_FAME"_n); !toggles.absent())
    toggles.set("HALL_OF_FAME_TOBRIN"_n, {});
  // Done before the pending test, so the machine also answers on a visit that follows no battle.
  addMachineSigns(scene.world().map());
  if (!save.get("pendingHallOfFame"_n).is(true)) return;
  // Cleared before the scene is queued, so entering again doesn't record the same win twice.
  save.set("pendingHallOfFame"_n, false);
  scene.queue(rows({
      {"move_player", "up", 5},
      {"face_object", 1, "left"},
      {"face_player_dir", "right"},
      {"show_text", "_HallOfFameTobrinText"},
      {"record_hall_of_fame"},
  }));
}

// No leaves everything as it was. Yes heals the party and notes the town as the outdoor place
// before the warp into the attic.
Table rideHome() {
  return rows({
      {"ask", "Return to\nWISKET TOWN?"},
      {"jump_if_false", "end"},
      {"heal_party"},
      {"remember_outdoor", "WISKET_TOWN", 5, 6},
      {"warp", "OXAS_ATTIC", 3, 6, "down"},
  });
}

}  // namespace

void addChampion() {
  PlaceScripts("CHAMPIONS_ROOM").talk("TEXT_CHAMPIONS_ROOM_TULM", championScene()).onEnter(enterChampionsRoom);
  PlaceScripts("HALL_OF_FAME").talk(RECORDING_MACHINE, rideHome()).onEnter(enterHallOfFame);
}

}  // namespace kirvane
