#pragma once
#include "base/Value.h"

namespace kirvane {

class GameOwner;
class TouchControls;
namespace online {
class Chat;
}

// Tells mods of fingers and the mouse, through "input.pointer". Each press that they have heard of is followed by a
// "released" or a "cancelled"; until then its record is in the game's `modPointers`. What a device doesn't know of a
// movement or a pressure is absent. They never hear of a finger that has landed on the pad, or of what the chat window
// or the game itself takes.
class Pointers {
 public:
  Pointers(GameOwner& game, TouchControls& pad, online::Chat& chat) : game_(game), pad_(pad), chat_(chat) {}

  void touchpressed(const Value& id, double x, double y, const Value& dx, const Value& dy, const Value& pressure);
  void touchmoved(const Value& id, double x, double y, const Value& dx, const Value& dy, const Value& pressure);
  void touchreleased(const Value& id, double x, double y, const Value& dx, const Value& dy, const Value& pressure);
  // The twin that the host makes of a touch is dropped.
  void mousepressed(double x, double y, const Value& button, bool fromTouch);
  void mousemoved(double x, double y, double dx, double dy, bool fromTouch);
  void mousereleased(double x, double y, const Value& button, bool fromTouch);
  void cancelPointers();

  // True when a mod has consumed it.
  bool pointerEvent(const std::string& phase, const Value& source, const Value& id, double x, double y, double dx,
                    double dy, const Value& pressure, const Value& button);

 private:
  Table recordOf(const Value& id) const;
  void remember(const Value& id, const Table& record);
  void forget(const Value& id);

  GameOwner& game_;
  TouchControls& pad_;
  online::Chat& chat_;
};

}  // namespace kirvane
