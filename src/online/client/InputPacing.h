#pragma once
#include "online/client/SentInput.h"

namespace kirvane {
class Input;
}

namespace kirvane::online {

class AuthoritativeClient;

// Tells the server what the player holds: a change in the very step in which it happens, and otherwise once a second.
// Only the server moves the player.
class InputPacing {
 public:
  explicit InputPacing(AuthoritativeClient& client) : client_(client) {}

  void beginStep();  // nothing is held unless the overworld says so
  void captureOverworldInput(const Input& input);
  void flushInput(double seconds);  // raises Error
  void ping(double seconds);        // of real time, in which the answer is awaited, however slowly the game runs

  void restart() { pace_ = {}; }  // on another server
  void rearm();                   // what is still held counts as newly pressed

  const SentInput& sent() const { return pace_.sent; }
  const std::optional<Direction>& direction() const { return pace_.direction; }
  bool brake() const { return pace_.brake; }

 private:
  void sendCurrentInput(bool isChanged);

  struct Pace {
    std::optional<Direction> direction;
    bool brake = false, action = false, isRearmed = false;
    SentInput sent;
    Tick clientTick = 0;
    double sinceSchedule = 0, sinceInput = 0, sincePing = 0;
  };
  AuthoritativeClient& client_;
  Pace pace_;
};

}  // namespace kirvane::online
