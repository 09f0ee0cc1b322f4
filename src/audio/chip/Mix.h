#pragma once
#include <array>

namespace kirvane::chip {

// One factor for each hardware channel, counted from 1: two pulses, wave, noise. 1 is as the hardware has it.
class ChannelScales {
 public:
  double get(int hardware) const { return exists(hardware) ? scales_[hardware - 1] : 1; }
  // What is negative or no number at all counts as 0.
  void set(int hardware, double scale) {
    if (exists(hardware)) scales_[hardware - 1] = scale > MOST ? MOST : scale > 0 ? scale : 0;
  }

 private:
  static constexpr double MOST = 256;  // far beyond hearing; the noise generator works harder the higher its pitch
  static bool exists(int hardware) { return hardware >= 1 && hardware <= 4; }
  std::array<double, 4> scales_{1, 1, 1, 1};
};

// How the channels are put together. Each thread that renders has its own.
struct Mix {
  ChannelScales volumes;
  ChannelScales pitches;  // 2 is an octave up
};

}  // namespace kirvane::chip
