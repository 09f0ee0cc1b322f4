#pragma once
#include "save/Save.h"

namespace kirvane {

class OverworldController;

// Leaving for a town: on the wings of FLY, or spinning away by TELEPORT, DIG or the rope.
class Travel {
 public:
  explicit Travel(OverworldController& world) : world_(world) {}

  void flyTo(const std::string& mapId);
  void beginTeleportOut();

 private:
  std::optional<Spot> landingIn(const std::string& mapId) const;
  Spot healingTown() const;
  void journey(const Spot& landing, bool byWing);

  OverworldController& world_;
};

}  // namespace kirvane
