/*
 * Computes the sprites of the six emitter effects, which have no frame blocks in the data.
 * emittedSteps picks a generator by effect, and each returns a complete list of steps, with a
 * length in frames and the sprites to show meanwhile. Nothing is random and no state outlives a
 * call, so the same effect and side give the same steps. Spirals and pillars are placed by the
 * attacker's side; droplets, leaves and petals cover the field alike for both.
 */
#include "battle/picture/AnimEmitters.h"

#include <array>

namespace kirvane {
namespace {

using AnimSteps = std::vector<AnimStep>;

// Templates: emittedAt fills in the place, and the tile number counts within the named sheet.
constexpr AnimSprite EMITTED_BALL{.tile = 73, .sheet = 0, .obp = Obp::e4};
constexpr AnimSprite EMITTED_DROPLET{.tile = 64, .sheet = 0, .obp = Obp::e4};
constexpr AnimSprite EMITTED_LEAF{.tile = 6, .sheet = 1, .obp = Obp::f0};
constexpr AnimSprite EMITTED_PETAL{.tile = 64, .sheet = 1, .obp = Obp::e4};
// Measured in AnimSprite's y, so it stands for a top edge at pixel 96.
constexpr int FIELD_END = 112;  // what falls this far is behind the text box

// Takes the sprite by value, so a template stays as it is and flips, tile and palette carry over.
// Coordinates wrap at 256: an x of -3 becomes 253, which is beyond the right edge.
AnimSprite emittedAt(AnimSprite sprite, int x, int y) {
  sprite.x = static_cast<uint8_t>(x);
  sprite.y = static_cast<uint8_t>(y);
  return sprite;
}

AnimSteps spiralSteps(bool byPlayer) {
  struct Spot {
    int y, x;
  };
  constexpr Spot SPIRAL[] = {{0x38, 0x28}, {0x40, 0x18}, {0x50, 0x10}, {0x60, 0x18}, {0x68, 0x28}, {0x60, 0x38},
                             {0x50, 0x40}, {0x40, 0x38}, {0x40, 0x28}, {0x46, 0x1E}, {0x50, 0x18}, {0x5B, 0x1E},
                             {0x60, 0x28}, {0x5B, 0x32}, {0x50, 0x38}, {0x46, 0x32}, {0x48, 0x28}, {0x50, 0x20},
                             {0x58, 0x28}, {0x50, 0x30}, {0x50, 0x28}};
  constexpr size_t BALLS = 3;
  constexpr int FRAMES = 5;
  // The spots are written for the player's side; for the enemy they move 80 right and 40 up.
  const Spot anchor = byPlayer ? Spot{0, 0} : Spot{-40, 80};
  AnimSteps steps;
  // A window of three neighbouring spots moves on by one each step, so the balls follow each other
  // along the path. The 21 spots give 19 steps of 5 frames, 95 in all.
  for (size_t first = 0; first + BALLS <= std::size(SPIRAL); first++) {
    AnimStep& step = steps.emplace_back(AnimStep{FRAMES});
    for (size_t at = first; at < first + BALLS; at++)
      step.sprites.push_back(emittedAt(EMITTED_BALL, SPIRAL[at].x + anchor.x, SPIRAL[at].y + anchor.y));
  }
  return steps;
}

// A column of balls rises, and each vanishes when it is past the topmost one's place.
void addPillar(AnimSteps& steps, int balls, int x, int base) {
  constexpr int RISE = 4, APART = AnimSprite::SIDE;
  // Balls are 8 apart and rise 4 a tick, so one is lost every second tick. With 5 balls the last
  // stands 8 below the base at tick 8 and is gone at tick 9, which leaves the pillar's final step
  // empty.
  for (int tick = 0; tick < 2 * balls; tick++) {
    AnimStep& step = steps.emplace_back();
    for (int ball = 1; ball <= balls; ball++)
      if (const int below = APART * ball - RISE * tick; below >= APART)
        step.sprites.push_back(emittedAt(EMITTED_BALL, x, base + below));
  }
}

AnimSteps pillarSteps(bool byPlayer) {
  AnimSteps steps;
  addPillar(steps, 5, byPlayer ? 40 : 128, byPlayer ? 48 : 0);
  return steps;
}

// The six pillars come one after another, not together: each adds 8 steps of one frame, 48 in all.
// The enemy's columns are the player's moved 80 to the right.
AnimSteps manyPillarsSteps(bool byPlayer) {
  constexpr std::array OF_PLAYER{0x10, 0x40, 0x28, 0x18, 0x38, 0x30}, OF_ENEMY{0x60, 0x90, 0x78, 0x68, 0x88, 0x80};
  AnimSteps steps;
  for (const int x : byPlayer ? OF_PLAYER : OF_ENEMY) addPillar(steps, 4, x, byPlayer ? 0x50 : 0x28);
  return steps;
}

// The cursor runs on from frame to frame, so that no two neighbouring frames look alike.
AnimSteps dropletSteps() {
  constexpr int FRAMES = 64, STRIDE = 27, LAST_COLUMN = 144, ROW_WIDTH = 168, ROW_HEIGHT = 16;
  // Must stay a byte, as the arithmetic relies on its wrapping: 240 + 27 gives 11, the first
  // column.
  uint8_t cursor = 0xF0;
  AnimSteps steps(FRAMES);
  for (int frame = 0; frame < FRAMES; frame++) {
    // Even frames start at 16 and odd ones at 24, which gives six rows either way. The row
    // advances only when the cursor has passed the last column.
    for (int y = frame % 2 ? 24 : 16; y < FIELD_END;) {
      cursor += STRIDE;
      steps[frame].sprites.push_back(emittedAt(EMITTED_DROPLET, cursor, y));
      if (cursor < LAST_COLUMN) continue;
      // The first row has its drops at 11, 38, 65, 92, 119 and 146. Then 146 - 168 wraps to 234,
      // and the next row begins at 5.
      cursor -= ROW_WIDTH;
      y += ROW_HEIGHT;
    }
  }
  return steps;
}

// Each swings ever faster to one side, and then to the other.
AnimSteps fallingSteps(const AnimSprite& look, int count) {
  constexpr uint8_t COLUMNS[] = {0x38, 0x40, 0x50, 0x60, 0x70, 0x88, 0x90, 0x56, 0x67, 0x4A,
                                 0x77, 0x84, 0x98, 0x32, 0x22, 0x5C, 0x6C, 0x7D, 0x8E, 0x99};
  // The high bit sends an object left at first, and the rest is where it starts in SWAYS. Both
  // tables hold 20 entries, so count must not exceed 20.
  constexpr uint8_t MOVEMENTS[] = {0x00, 0x84, 0x06, 0x81, 0x02, 0x88, 0x01, 0x83, 0x05, 0x89,
                                   0x09, 0x80, 0x07, 0x87, 0x03, 0x82, 0x04, 0x85, 0x08, 0x86};
  constexpr int SWAYS[] = {0, 1, 3, 5, 7, 9, 11, 13, 15};
  constexpr int LEFTWARD = 0x80, TICKS = 52, FRAMES = 3, FALL = 2, OFF_SCREEN = 160;

  AnimSteps steps(TICKS, AnimStep{FRAMES});
  for (int object = 0; object < count; object++) {
    AnimSprite sprite = emittedAt(look, COLUMNS[object], object == 0 ? 0 : AnimSprite::SIDE * (object + 1));
    sprite.xFlip = MOVEMENTS[object] & LEFTWARD;
    size_t sway = MOVEMENTS[object] & ~LEFTWARD;
    for (AnimStep& step : steps) {
      // The index moves before it is used: 0x84 starts leftward at index 5, a sway of 9. A start
      // of 9 is already past the end, so that object turns at once.
      if (++sway >= std::size(SWAYS)) {
        sway = 0;
        sprite.xFlip = !sprite.xFlip;
      }
      const int y = sprite.y + FALL;
      // Once off the field an object is put back at 160 on each tick, below the 144 lines of the
      // screen. Otherwise its y would go on growing and wrap round to the top.
      sprite =
          emittedAt(sprite, sprite.x + (sprite.xFlip ? -SWAYS[sway] : SWAYS[sway]), y >= FIELD_END ? OFF_SCREEN : y);
      step.sprites.push_back(sprite);
    }
  }
  return steps;
}

}  // namespace

std::vector<AnimStep> emittedSteps(AnimEffect effect, bool attackerIsPlayer) {
  switch (effect) {
    case AnimEffect::spiralBallsInward:
      return spiralSteps(attackerIsPlayer);
    case AnimEffect::shootBallsUpward:
      return pillarSteps(attackerIsPlayer);
    case AnimEffect::shootManyBallsUpward:
      return manyPillarsSteps(attackerIsPlayer);
    case AnimEffect::waterDropletsEverywhere:
      return dropletSteps();
    case AnimEffect::leavesFalling:
      return fallingSteps(EMITTED_LEAF, 3);
    case AnimEffect::petalsFalling:
      return fallingSteps(EMITTED_PETAL, 20);
    default:
      return {};
  }
}

}  // namespace kirvane
