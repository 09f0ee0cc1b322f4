/*
 * Counts updates through a lead-in, 200 frames of bumping and a chime, then starts the map's music
 * again, leaves the stack and calls back.
 */
#include "world/ElevatorShake.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Game.h"

namespace kirvane {

ElevatorShake::ElevatorShake(Game& game, Overworld& world, const Table& options) : Widget(game) {
  constexpr int LEAD_IN = 12;
  copy(options, {"onDone"_n});
  set("overworld"_n, world.face());
  // With 12, the first twelve updates do nothing and the thirteenth is frame 0.
  frame_ = -std::max(0, options.get("preFrames"_n).integer(LEAD_IN));
}

void ElevatorShake::update(double) {
  constexpr int CYCLE_FRAMES = 2, RIDE_FRAMES = 100 * CYCLE_FRAMES;
  const Table data = game().data();
  const int frame = frame_++;
  if (frame < 0) return;
  if (frame == 0) Music::stop();
  if (frame < RIDE_FRAMES) {
    if (frame % CYCLE_FRAMES == 0) Sound::play(data, "Wall_Bump");
    // Frames 0 and 1 give 1, frames 2 and 3 give -1.
    return overworld().set("shake"_n, frame / CYCLE_FRAMES % 2 ? -1 : 1);
  }
  if (frame == RIDE_FRAMES) {
    overworld().set("shake"_n, {});
    chime_ = Sound::play(data, "Lift_Chime");
  }
  if (chime_.isPlaying()) return;
  Music::playMap(data, Map(overworld().get("map"_n)).id());
  leave();
  call(get("onDone"_n));
}

void ElevatorShake::exit() {
  // Clears the shake also when the ride is cut short.
  overworld().set("shake"_n, {});
  chime_ = {};
}

}  // namespace kirvane
