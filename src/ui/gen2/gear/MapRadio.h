#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/gear/Radio.h"

namespace kirvane::gen2 {

// The radio in a house, which plays one station until A or B. Options: channel, onDone.
class MapRadio : public Panel {
 public:
  MapRadio(Game& game, const Table& options) : Panel(game, options), radio_(game, save()) {}
  void enter(const Values&) override { radio_.tune(get("channel"_n).integer()); }
  void update(double) override;
  void draw() override;

 private:
  Radio radio_;
};

}  // namespace kirvane::gen2
