/*
 * Turns two axes into one direction. They arrive separately, so both are remembered; after 0.6 to
 * the right, 0.4 still holds right.
 */
#include "input/Stick.h"

#include <cmath>

namespace kirvane {

void Stick::tilt(std::string_view axis, double value) {
  if (axis == "leftx") x = value;
  if (axis == "lefty") y = value;
  const double across = std::abs(x), along = std::abs(y);
  if (across < OFF && along < OFF)
    held.reset();
  else if (across > ON || along > ON)
    held = across >= along ? (x > 0 ? Button::right : Button::left) : (y > 0 ? Button::down : Button::up);
}

}  // namespace kirvane
