#pragma once
#include "story/PlaceScripts.h"

namespace kirvane {

// The car of a lift. Its floors are the maps that have a warp into it, named by the ends of their ids ("_1F", "_B4F");
// a ride only changes where the car's own warps lead.
struct Elevator {
  std::string map, panel;  // the panel is a sign's text constant
  struct KeyGate {
    std::string item, text;  // what the panel wants, and what it says to those without
  };
  std::optional<KeyGate> keyGate;
  std::optional<int> preFrames;  // before the car moves
};

void elevator(const Elevator& car);

}  // namespace kirvane
