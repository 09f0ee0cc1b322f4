#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Result.h"

namespace kirvane {

// Sound in memory: samples of 16 bits, frame after frame, with the left one first where there are two channels. Any
// thread can make and fill it, and hand it on.
class SoundData {
 public:
  static constexpr int RATE = 44100;
  SoundData() = default;
  explicit SoundData(int frames, int channels = 2, int rate = RATE);  // silence; raises unless it has 1 or 2 channels

  int frames() const { return static_cast<int>(samples_.size()) / channels_; }
  int channels() const { return channels_; }
  int rate() const { return rate_; }  // frames a second
  double seconds() const { return static_cast<double>(frames()) / rate_; }

  std::span<const int16_t> samples() const { return samples_; }
  std::span<int16_t> samples() { return samples_; }
  // The sample for a level from -1 to 1; louder ones are cut off there.
  static int16_t sample(double level) {
    return static_cast<int16_t>(level >= 1 ? 32767 : level <= -1 ? -32767 : level * 32767);
  }

  // Of a WAV, Ogg, FLAC or MP3 file.
  static Result<SoundData> decode(std::string_view file);
  std::string wav() const;  // the bytes of such a file

 private:
  int channels_ = 2, rate_ = RATE;
  std::vector<int16_t> samples_;
};

}  // namespace kirvane
