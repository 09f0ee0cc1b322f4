#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Geometry.h"
#include "host/Joystick.h"

namespace kirvane {

// What the controllers hold that moves a pointer, each for itself: a worn stick on the table stops no other, and what
// one lets go another may still hold.
class PadSteering {
 public:
  void tilt(const Joystick& pad, const std::string& axis, double value);
  void press(const Joystick& pad, const std::string& button) { pads_[pad.id()].cross.insert(button); }
  void release(const Joystick& pad, const std::string& button) { pads_[pad.id()].cross.erase(button); }
  // Gives what the hat holds now and did not before, as buttons: "dpup" and so on.
  std::vector<std::string> turnHat(const Joystick& pad, int hat, const std::string& direction);
  void forget(const Joystick& pad) { pads_.erase(pad.id()); }  // what it held is never released
  void releaseCrosses();                                       // until they are pressed again
  void clear() { pads_.clear(); }

  // The strongest tilt that any of them has; 0 inside the dead zone.
  double axis(const std::string& name) const;
  Point travel(double seconds) const;  // how far they move a pointer in that time

 private:
  struct Pad {
    std::map<std::string, double> axes;
    std::set<std::string> cross;
    std::map<int, std::set<std::string>> hats;
  };
  bool holds(const std::string& button) const;
  std::map<int, Pad> pads_;
};

}  // namespace kirvane
