/*
 * Recognises the quit chord on controllers or keyboard, and turns a long enough hold into a single
 * signal.
 */
#include "app/EmergencyQuit.h"

#include <algorithm>

#include "host/Event.h"

namespace kirvane {

static bool holdsChord(const Joystick& device) {
  if (device.isGamepad()) return device.isDown("start") && (device.isDown("back") || device.isDown("guide"));
  return (device.isDown(7) || device.isDown(9)) && (device.isDown(8) || device.isDown(10));
}

bool EmergencyQuit::chordHeld() {
  return std::ranges::any_of(Joystick::connected(), holdsChord) || (isKeyDown("escape") && isKeyDown("return")) ||
         (isKeyDown("lalt") && isKeyDown("f4"));
}

bool EmergencyQuit::due(bool held, double seconds) {
  // Compared before adding, so only the frame that crosses HOLD reports: with steps of 2 seconds
  // that is the third, at 6.
  const bool wasDue = heldFor_ >= HOLD;
  heldFor_ = held ? heldFor_ + seconds : 0;
  return !wasDue && heldFor_ >= HOLD;
}

}  // namespace kirvane
