/*
 * Draws a large blinking face and its call bubble; the lids follow from the step number alone, so
 * no blink state is kept.
 */
#include "ui/opening/MascotFace.h"

#include "core/Assets.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

MascotFace MascotFace::load() {
  const auto picture = [](const std::string& name) {
    return Assets::optionalImage("assets/generated/title/" + name + ".png");
  };
  MascotFace made;
  made.face_ = picture("bramblit");
  made.halfShut_ = picture("eyes_half");
  made.shut_ = picture("eyes_closed");
  made.bubble_ = picture("bram_bubble");
  return made;
}

void MascotFace::draw(Point at, int step) const {
  constexpr int BETWEEN_BLINKS = 150, LID_STEPS = 4;
  show(face_, at);
  // Counts down to the end of the cycle: steps 138 to 149 of each 150 show half-shut, shut and
  // half-shut lids, four steps apiece.
  const int lids = (BETWEEN_BLINKS - 1 - step % BETWEEN_BLINKS) / LID_STEPS;
  if (lids < 3) show(lids == 1 ? shut_ : halfShut_, {at.x + 24, at.y + 16});
}

void MascotFace::drawCall(Point at) const {
  show(bubble_, at);
}

}  // namespace kirvane
