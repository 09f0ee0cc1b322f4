/*
 * Keeps the axes, d-pad buttons and hats of each controller under its id, and combines them into
 * one movement. Events write to a single pad's entry, while `axis`, `holds` and `travel` look
 * across all pads, so letting go on one leaves the others' hold intact.
 */
#include "input/PadSteering.h"

#include <algorithm>
#include <cmath>

#include "input/GamepadMap.h"

namespace kirvane {

namespace {

constexpr double DEAD_ZONE = 0.28;

}  // namespace

void PadSteering::tilt(const Joystick& pad, const std::string& axis, double value) {
  // Values are cut and not rescaled: 0.28 becomes 0, but 0.3 stays 0.3.
  pads_[pad.id()].axes[axis] = std::abs(value) > DEAD_ZONE ? value : 0;
}

std::vector<std::string> PadSteering::turnHat(const Joystick& pad, int hat, const std::string& direction) {
  std::set<std::string>& held = pads_[pad.id()].hats[hat];
  // The new direction replaces the old one entirely; going from right to right and up reports only
  // "dpup".
  const std::set<std::string> before = std::exchange(held, {});
  std::vector<std::string> pressed;
  for (const Button way : GamepadMap::buttonsOfHat(direction)) {
    const std::string button = std::string("dp") + buttonName(way);
    held.insert(button);
    if (!before.contains(button)) pressed.push_back(button);
  }
  return pressed;
}

// Stick tilts stay as they are.
void PadSteering::releaseCrosses() {
  for (auto& [id, pad] : pads_) {
    pad.cross.clear();
    pad.hats.clear();
  }
}

double PadSteering::axis(const std::string& name) const {
  double strongest = 0;
  for (const auto& [id, pad] : pads_)
    if (const auto found = pad.axes.find(name);
        found != pad.axes.end() && std::abs(found->second) > std::abs(strongest))
      strongest = found->second;
  return strongest;
}

Point PadSteering::travel(double seconds) const {
  constexpr double STICK_SPEED = 560, CROSS_SPEED = 420;
  const Point stick{axis("leftx"), axis("lefty")};
  // A held button counts as a full tilt, and opposite ones cancel out.
  const double right = stick.x + holds("dpright") - holds("dpleft"), down = stick.y + holds("dpdown") - holds("dpup");
  const double speed = stick != Point{} ? STICK_SPEED : CROSS_SPEED;
  // Keeps diagonals from being faster: right and down on the d-pad give 420 / 1.41, about 297 each
  // way. The 1.0 lets a half tilted stick stay slow, at 280.
  const double reach = speed * seconds / std::max(1.0, std::hypot(right, down));
  return {right * reach, down * reach};
}

bool PadSteering::holds(const std::string& button) const {
  return std::ranges::any_of(pads_, [&](const auto& entry) {
    const Pad& pad = entry.second;
    return pad.cross.contains(button) ||
           std::ranges::any_of(pad.hats, [&](const auto& hat) { return hat.second.contains(button); });
  });
}

}  // namespace kirvane
