#pragma once
#include <set>

#include "online/protocol/Snapshot.h"

namespace kirvane {
class OverworldController;
}

namespace kirvane::online {

// The legendary monsters that the server lets appear. They stand on the map as its own do offline, and those are away.
class LegendaryEvents {
 public:
  void syncLegendaryEvents(OverworldController& world, const Snapshot& snapshot);
  void leave(OverworldController& world);  // none of them stays

 private:
  void announce(OverworldController& world, const Snapshot::LegendaryEvent& event);

  std::map<std::string, std::string> runtimeByEvent_;  // the ids of their objects
  std::set<std::string> notified_;                     // for as long as the session lasts
};

}  // namespace kirvane::online
