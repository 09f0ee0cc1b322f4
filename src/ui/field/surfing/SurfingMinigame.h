#pragma once
#include "ui/field/surfing/SurfRide.h"
#include "ui/widgets/Page.h"

namespace kirvane {

// The beach house's ride. A hops, the pad spins the board in the air, and only an upright landing counts. A best score
// goes to the save's `surfingHighScore`. B gives up a ride, which then counts as far as it went. It leaves the stack,
// then calls `onDone`.
class SurfingMinigame : public Page {
 public:
  SurfingMinigame(Game& game, const Value& onDone);
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  enum class Phase { title, ride, result };
  void stepRide();
  void drawSky() const;
  void drawSea() const;
  void drawRider() const;
  void drawResult() const;

  Phase phase_ = Phase::title;
  int stepsInPhase_ = 0;
  bool isBest_ = false;
  SurfRide ride_;
};

}  // namespace kirvane
