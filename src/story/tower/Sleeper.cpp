#include "story/tower/Sleeper.h"

#include "story/Talks.h"

namespace kirvane {

void addSleeper(const Sleeper& sleeper) {
  constexpr int LEVEL = 30;
  const std::string object = sleeper.map + "_SLEEPER", beaten = "EVENT_" + object + "_BEATEN";
  const Table waking = rows({
      {"show_text", sleeper.wakes},
      {"hide_object", sleeper.map, object},  // first, so that the road is clear even after a blackout
      {"static_battle", "DOZMUND", LEVEL, beaten},
      {"check_battle_result", "win", "run"},
      {"jump_if_false", "end"},
      {"show_text", sleeper.leaves},
  });
  PlaceScripts(sleeper.map)
      .talk("TEXT_" + object, plainLine(sleeper.sleeps, Turn::none))
      // The flute refuses one that is beaten, so it would lie there for good.
      .onEnter([map = sleeper.map, object, beaten](Scene& scene) {
        if (scene.flag(beaten)) scene.hide(map, object);
      })
      .set("dozmundWake"_n, Table::make({{"objName"_n, object}, {"beatFlag"_n, beaten}, {"script"_n, waking}}));
}

}  // namespace kirvane
