#pragma once
#include <variant>

#include "audio/chip/Program.h"

namespace kirvane::chip {

struct Vibrato {
  int delay = 0;  // frames
  int depth = 0;
  int rate = 0;  // the pitch changes every so many frames and one
};

struct Slide {
  int target = 0;  // a frequency register
  double frames = 1;
};

struct Sweep {
  int pace = 0;  // a step every so many 128ths of a second
  bool subtract = false;
  int shift = 0;

  static Sweep unpack(int byte) { return {byte >> 4 & 7, (byte & 8) != 0, byte & 7}; }
};

struct Rest {};

struct Tone {
  int frequency = 0;  // the register, of 11 bits
  std::variant<std::monostate, Sweep, Slide, Vibrato> modulation;
  // Of the pulse channels.
  Envelope envelope;
  int duties = 0;  // those of four frames in turn, the first in the top two bits
  // Of the wave channel.
  const Wave* wave = nullptr;
  double waveLevel = 1;
};

struct NoiseRow {
  Envelope envelope;
  int parameter = 0;
};

struct DrumHit {
  const Drum* drum = nullptr;
};

struct Sides {
  bool left = true;
  bool right = true;
};

// What a channel does next, and for how long.
struct ChannelEvent {
  std::variant<Rest, Tone, NoiseRow, DrumHit> sound;
  int64_t samples = 0;
  Sides sides;  // first generation; the second pans the whole channel
};

}  // namespace kirvane::chip
