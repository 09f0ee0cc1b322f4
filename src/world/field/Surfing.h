#pragma once
#include "map/FieldActions.h"

namespace kirvane {

class OverworldController;

// Onto the water with SURF, and off it from the menu. Walking lands the player who steers ashore.
class Surfing {
 public:
  explicit Surfing(OverworldController& world) : world_(world) {}

  FieldActions::SurfVerdict verdict() const;
  void mount(Cell water, const Function& onDone);
  void dismount(const Function& onDone);
  bool facesLand() const;
  void setAfloat(bool afloat);

 private:
  bool mayFloatAhead() const;

  OverworldController& world_;
};

}  // namespace kirvane
