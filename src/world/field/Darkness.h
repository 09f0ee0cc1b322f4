#pragma once
#include "base/Value.h"

namespace kirvane {

class OverworldController;

// Dark maps, and the FLASH that lights one: the save's `flashLit`, until the player is on another map.
class Darkness {
 public:
  explicit Darkness(OverworldController& world) : world_(world) {}

  void useFlash(const Function& onDone);
  void setDark(bool on);
  void arrive(bool fromAnotherMap);

 private:
  OverworldController& world_;
};

}  // namespace kirvane
