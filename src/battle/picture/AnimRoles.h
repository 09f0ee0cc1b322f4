#pragma once
#include <string_view>

namespace kirvane {

// What an animation does besides its rows, because of whose it is.
enum class AnimRole {
  none,
  // After each frame block, by how many are left.
  flash,
  blizzard,
  every4,
  every8,
  explode,
  rockslide,

  notes,   // the user cries, and each note leaves a trail
  cry,     // the user cries
  hiding,  // takes its user out of sight for a turn
  toss,    // the best balls flicker in it
};

AnimRole roleOfAnimation(std::string_view id);
bool flickersWhenThrown(std::string_view ball);  // where the ball's record does not say

}  // namespace kirvane
