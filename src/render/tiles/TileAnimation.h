#pragma once
#include <functional>
#include <string>

#include "base/Value.h"

namespace kirvane {

// What moves on all maps at once: the clock of water and flowers, and the gates that switch patched tiles on and off.
class TileAnimation {
 public:
  static constexpr int ANIM_PERIOD = 20;  // of the clock's steps to one picture, unless a declaration has its own
  static constexpr int WATER_TILE = 0x14;

  // By the time that has passed on screen, so that water moves under a menu and fast-forward doesn't hurry it.
  static void tick(double seconds);
  static int64_t animFrame();  // in sixtieths of a second

  static void setSpinning(bool active);  // while arrows on the floor carry the player
  static bool spinBlurActive();

  static void registerGate(const std::string& name, std::function<bool()> open);  // adds or replaces
  static bool gateOpen(const std::string& name);                                  // one that nobody registered is
  // The mods' gates go and the built-in one returns. Assets::releaseSession brings it about.
  static void endSession();

  // The declarations that a tileset without `animatedTiles` has, by its `animation` and its id.
  static Table defaultAnimatedTiles(const Table& tileset);
  static Table water();  // the one of the water tile
};

}  // namespace kirvane
