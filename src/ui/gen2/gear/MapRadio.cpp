/*
 * Keeps the radio going until A or B, then switches it off before telling onDone; the name box
 * needs a station with an id.
 */
#include "ui/gen2/gear/MapRadio.h"

#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

void MapRadio::update(double) {
  if (!pressedAOrB()) return radio_.update();
  radio_.switchOff();
  tell("onDone"_n);
}

void MapRadio::draw() {
  radio_.draw();
  if (radio_.station().id.empty()) return;
  Chrome::box(0, 9, 16, 3);
  Chrome::printCentered(cutToColumns(radio_.station().name, 14), 8, 10);
}

}  // namespace kirvane::gen2
