#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "battle/picture/AnimEffect.h"

// A move's animation once it is compiled: sprites for each stretch of frames, and what happens at which frame.

namespace kirvane {

// Through which shades a sprite is drawn, by the value of the console's register.
enum class Obp : uint8_t {
  f0,    // the animations' own
  f0x,   // the same while a thrown ball flickers
  e4,    // every shade as it is
  e4x,   // and while that flickers
  obp1,  // the second object palette
};

// One tile. Its place is the console's: 8 further right and 16 further down than its top left pixel.
struct AnimSprite {
  static constexpr int SIDE = 8, MARGIN_X = 8, MARGIN_Y = 16;
  uint8_t x = 0, y = 0;
  int tile = 0, sheet = 0;
  bool xFlip = false, yFlip = false;
  Obp obp = Obp::f0;

  int left() const { return x - MARGIN_X; }
  int top() const { return y - MARGIN_Y; }
  bool operator==(const AnimSprite&) const = default;
};
using AnimSprites = std::vector<AnimSprite>;

struct AnimStep {
  int frames = 1;
  AnimSprites sprites;
};

// An effect, or the sound of a move.
struct AnimEvent {
  int frame = 0;
  AnimEffect effect = AnimEffect::none;
  std::string sound;
  bool operator==(const AnimEvent&) const = default;
};

struct Animation {
  std::vector<AnimStep> steps;
  std::vector<AnimEvent> events;  // by rising frame
};

struct AnimOptions {
  Value shakes;                     // of a ball, as the queue's row holds them
  std::string ball;                 // the item that is thrown
  std::optional<bool> ballFlicker;  // where this is known, `ball` is not looked at
};

}  // namespace kirvane
