#pragma once
#include "online/wire/Forms.h"

namespace kirvane::online {

class AuthoritativeClient;

// Which of their own monsters the player has walk behind them, for others to see. Mods choose it, by the party's own
// record; the server is told no more than its identity, again on each route until it has answered there, and at most
// once a second.
class FollowerIntent {
 public:
  explicit FollowerIntent(AuthoritativeClient& client) : client_(client) {}

  void syncModFollowerSelection();           // asks the mods, in each step
  void flushFollowerIntent(double elapsed);  // sends what is due; raises Error
  void resetFollowerIntentRoute();           // nothing has been answered yet

  // Raises Error when nothing was asked. Only a refusal for sending too often leaves the choice to be sent again.
  void answered(bool isRateLimited);

 private:
  struct Choice {
    std::optional<MonsterId> kirvaneId;  // none walks alone
    std::string species;                 // an evolved one is chosen anew
    bool operator==(const Choice&) const = default;
  };
  struct Sent {
    int revision = 0;
    std::string route;
    bool operator==(const Sent&) const = default;
  };
  Choice modsChoice() const;

  AuthoritativeClient& client_;
  std::optional<Choice> choice_;
  int revision_ = 0;
  bool modsChoose_ = false;
  std::optional<Sent> inFlight_, acknowledged_;
  double cooldown_ = 0;
};

}  // namespace kirvane::online
