/*
 * Turns the description of an ambush into a list of command rows and gives it to the scene's
 * runner. The facing and the theme are applied directly, ahead of the script.
 */
#include "story/Ambush.h"

namespace kirvane {

namespace {

constexpr const char* RIVAL_THEME = "Music_MeetTulm";

Table themeCue(const Ambush& ambush, const Value& start = {}) {
  return Table::make({{"start"_n, start}, {"tempo"_n, ambush.tempo ? Value(*ambush.tempo) : Value()}});
}

Table ambushRows(const Ambush& ambush) {
  Table script = Table::make();
  const auto add = [&](Row row) { script.append(Table::list(row)); };
  add({"show_object", ambush.map, ambush.object});
  if (!ambush.hail.empty()) add({"show_text", ambush.hail});
  add({"move_npc_to", ambush.index, ambush.goesTo.x, ambush.goesTo.y});
  add({"face_object", ambush.index, directionName(ambush.faces)});
  add({"show_text", ambush.challenge});
  if (!ambush.endBattleText.empty()) add({"save_end_battle_text", ambush.endBattleText});
  add({"rival_battle", ambush.oppClass, ambush.baseParty});
  // A lost battle skips the flag, the closing lines, the theme and the walk, and goes straight to
  // hiding him. The flag therefore stays unset.
  add({"jump_if_false", "gone"});
  add({"set_flag", ambush.wonFlag});
  for (const std::string& line : ambush.afterwards) add({"show_text", line});
  add({"play_music", RIVAL_THEME, themeCue(ambush, "rival")});
  // A target cell takes precedence over the written path in exit, which is then not read.
  if (ambush.leavesTo)
    add({"move_npc_to", ambush.index, ambush.leavesTo->x, ambush.leavesTo->y});
  else
    add({"walk_npc", ambush.index, directions(ambush.exit)});
  add({"play_default_music"});
  // Both outcomes meet here, so the object is hidden after a win as well.
  add({"label", "gone"});
  add({"hide_object", ambush.map, ambush.object});
  return script;
}

}  // namespace

bool runAmbush(Scene& scene, const Ambush& ambush, Direction playerFacing) {
  // Tested before anything is touched, so a refused call neither turns the player nor starts the
  // music.
  if (scene.runnerBusy()) return false;
  scene.face(scene.player(), playerFacing);
  scene.verb("play_music"_n, {RIVAL_THEME, themeCue(ambush)});
  scene.run(ambushRows(ambush));
  return true;
}

}  // namespace kirvane
