#pragma once
#include "story/PlaceScripts.h"

namespace kirvane {

// The rival lies in wait. He shows himself, walks up and fights; after a win he walks off, and either way he is gone.
struct Ambush {
  std::string map, object;
  int index = 1;
  std::string hail;  // what he calls before he walks, if anything
  Cell goesTo;
  Direction faces = Direction::down;
  std::string challenge;
  std::string oppClass;
  int baseParty = 1;
  std::string endBattleText;  // for the battle's screen, if anything
  std::string wonFlag;
  std::vector<std::string> afterwards;
  Walk exit;
  std::optional<Cell> leavesTo;  // by the shortest way, in place of `exit`
  std::optional<int> tempo;      // of his theme
};

// Turns the player and starts it on the runner. False when that is busy: the step is then not taken.
bool runAmbush(Scene& scene, const Ambush& ambush, Direction playerFacing);

}  // namespace kirvane
