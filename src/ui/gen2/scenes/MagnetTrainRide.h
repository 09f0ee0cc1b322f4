#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/scenes/MagnetTrain.h"

namespace kirvane::gen2 {

// Shows MagnetTrain. Options: toMerrick, onDone. It leaves the stack by itself before it calls that.
class MagnetTrainRide : public Page {
 public:
  MagnetTrainRide(Game& game, const Table& options);
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;

 private:
  void drawSurround(double width, double height, const Fit&) override;
  ShadePalette colorsOfSlot(int slot) const;
  void drawScenery(bool groundOnly) const;
  void drawPlayer() const;

  MagnetTrain ride_;
  std::optional<MagnetTrain::Tilemap> map_;
  Value daytime_;
  Image tiles_;  // whose lightest shade lets the player show through
};

}  // namespace kirvane::gen2
