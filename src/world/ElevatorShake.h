#pragma once
#include "audio/StartedSound.h"
#include "map/Overworld.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// A ride in a lift. It shows nothing itself: it makes the map beneath it bounce, and leaves after the chime.
// Its options: preFrames = 12 before the car moves, and onDone().
class ElevatorShake : public Widget {
 public:
  ElevatorShake(Game& game, Overworld& world, const Table& options = {});
  void update(double) override;
  void exit() override;

 private:
  Table overworld() const { return Table(get("overworld"_n)); }

  int frame_;  // below 0 during the lead-in
  StartedSound chime_;
};

}  // namespace kirvane
