/*
 * Turns a list of holes into a step hook: a listed cell plays the sound, warps to its landing and
 * returns true; others return false.
 */
#include "story/isles/Falls.h"

#include <algorithm>

namespace kirvane {

std::function<bool(Scene&, Cell)> fallsThrough(std::vector<Fall> falls) {
  // The list is moved into the hook, which owns it from then on.
  return [falls = std::move(falls)](Scene& scene, Cell cell) {
    const auto fall = std::ranges::find(falls, cell, &Fall::hole);
    if (fall == falls.end()) return false;
    scene.sound("Fall_Through");
    scene.warp(fall->floorBelow, fall->landing);
    return true;
  };
}

}  // namespace kirvane
