/*
 * Counts down the map's visual effects and turns the counters into what the picture reads. update
 * moves fade, quake and poison by one, and updateEmote does the bubble apart from them;
 * playHealMachine paces itself by waits on its sequence.
 */
#include "world/gen2/MapEffects.h"

#include "audio/Music.h"
#include "core/Game.h"
#include "world/gen2/Sounds.h"

namespace kirvane::gen2 {

void MapEffects::update() {
  // The two comparisons give +1, -1 or 0, so the fade moves one frame towards its goal and rests
  // there.
  fade_ += (fade_ < fadeGoal_) - (fade_ > fadeGoal_);
  for (int* frames : {&quakeFrames_, &poisonFrames_})
    if (*frames > 0) --*frames;
}

void MapEffects::updateEmote() {
  if (emote_.frames > 0) emote_.frames--;
}

void MapEffects::clear() {
  fade_ = fadeGoal_ = quakeFrames_ = poisonFrames_ = 0;
  emote_ = {};
  healing_.reset();
}

void MapEffects::fadeOut(Tint tint) {
  tint_ = tint;
  fadeGoal_ = FADE_FRAMES;
}

void MapEffects::fadeIn(Tint tint) {
  tint_ = tint;
  fade_ = FADE_FRAMES;
  fadeGoal_ = 0;
}

bool MapEffects::liftFade() {
  return std::exchange(fadeGoal_, 0) != 0;
}

// In as many stages as the console has shades.
double MapEffects::fadeLevel() const {
  // The integer division makes the steps: at frame 5 of 12, 5 * 4 / 12 is 1, so the level is 0.25.
  constexpr int STAGES = 4;
  return 1.0 * (fade_ * STAGES / FADE_FRAMES) / STAGES;
}

// The two highest bits of the byte tell how hard.
void MapEffects::earthquake(int displacement, int frames) {
  // The two bits give 0 to 3, and so 1, 2, 4 or 8 pixels; 0x80 gives 4.
  quakePixels_ = 1 << (displacement >> 6 & 3);
  quakeFrames_ = frames;
}

int MapEffects::shake() const {
  // Bit 1 of the countdown flips the sign every two frames: 7 and 6 are positive, 5 and 4
  // negative.
  return quakeFrames_ <= 0 ? 0 : quakeFrames_ & 2 ? quakePixels_ : -quakePixels_;
}

void MapEffects::playHealMachine(Sequence& then, int machine) {
  constexpr int BALL_FRAMES = 30, FLASHES = 8, FLASH_FRAMES = 10;
  Healing healing{machine};
  for (const Monster& monster : world_.save().party()) {
    if (monster.isEgg()) continue;
    healing.balls++;
    healing_ = healing;
    world_.sounds().play("Sfx_HealerBall");
    world_.wait(then, BALL_FRAMES);
  }
  const Table data = world_.game().data();
  if (machine != Healing::hall) Music::playOnce(data, Music::special(data, "heal"));
  // Eight flips are an even number, so the balls end lit as they began.
  for (int flash = 0; flash < FLASHES; flash++) {
    healing.lit = !healing.lit;
    healing_ = healing;
    world_.wait(then, FLASH_FRAMES);
  }
  world_.waitUntil(then, [] { return !Music::oneShotPlaying(); });
  healing_.reset();
}

}  // namespace kirvane::gen2
