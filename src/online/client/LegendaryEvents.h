#pragma once
#include <set>

#include "online/protocol/Snapshot.h"

namespace kirvane {
class OverworldController;
}

namespace kirvane::online {

class AuthoritativeClient;

// The legendary monsters that the server lets appear. They stand on the map as its own do offline, and those are away.
class LegendaryEvents {
 public:
  explicit LegendaryEvents(AuthoritativeClient& client) : client_(client) {}
  void syncLegendaryEvents(OverworldController& world, const Snapshot& snapshot);
  void leave(OverworldController& world);  // none of them stays

 private:
  void announce(const Snapshot::LegendaryEvent& event);

  AuthoritativeClient& client_;
  std::map<std::string, std::string> runtimeByEvent_;  // the ids of their objects
  std::set<std::string> notified_;                     // for as long as the session lasts
};

}  // namespace kirvane::online
