#pragma once
#include "kirvane/Save.h"

namespace kirvane {

class OverworldController;
class Sequence;

// Leaving for a town: on the wings of FLY, or spinning away by TELEPORT, DIG or the rope.
class Travel {
 public:
  explicit Travel(OverworldController& world) : world_(world) {}

  void flyTo(const std::string& mapId);
  void beginTeleportOut();
  void arrive(Sequence& then, bool byWing);  // the last of a journey: the player comes down where they stand

 private:
  std::optional<Spot> landingIn(const std::string& mapId) const;
  Spot healingTown() const;
  void journey(const Spot& landing, bool byWing);

  OverworldController& world_;
};

}  // namespace kirvane
