/*
 * Counts a movie's frames, passing each finished one to `sound`; after `onDone` is told, further
 * updates do nothing.
 */
#include "ui/gen2/opening/Movie.h"

#include "audio/Sound.h"

namespace kirvane::gen2 {

void Movie::update(double) {
  if (over_) return;
  const bool skipped = pressedAOrB() || pressed(Button::start);
  over_ = skipped || frame_ + 1 == length_;
  if (over_)
    tell("onDone"_n, {skipped});
  else
    sound(frame_++);
}

void Movie::cry(const std::string& species) const {
  Sound::playCry(game().data(), species);
}

}  // namespace kirvane::gen2
