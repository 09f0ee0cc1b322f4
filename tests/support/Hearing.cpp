/*
 * Makes test tones and measures samples directly, without playing them. Samples of the channels
 * lie interleaved, so a frame's first sample is at the frame's number times the channels; the
 * measures differ in whether they read one channel or all of them.
 */
#include "support/Hearing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kirvane::hearing {

SoundData sine(double hertz, double seconds, double level, int channels) {
  SoundData sound(static_cast<int>(seconds * SoundData::RATE), channels);
  int at = 0;
  // The counter runs over samples and is divided by the channels: in stereo, samples 0 and 1 both
  // belong to frame 0 and get the same value.
  for (int16_t& sample : sound.samples())
    sample = SoundData::sample(level * std::sin(2 * std::numbers::pi * hertz * (at++ / channels) / SoundData::RATE));
  return sound;
}

SoundData part(const SoundData& sound, double from, double to) {
  // Times past the end are clamped: from 0.5 to 2 of a sound of one second gives its last half.
  // `from` must not lie after `to`.
  const auto frame = [&](double seconds) {
    return std::clamp<int>(std::lround(seconds * sound.rate()), 0, sound.frames());
  };
  SoundData cut(frame(to) - frame(from), sound.channels(), sound.rate());
  std::copy_n(sound.samples().begin() + frame(from) * sound.channels(), cut.samples().size(), cut.samples().begin());
  return cut;
}

double loudness(const SoundData& sound, Side side) {
  const int16_t* samples = sound.samples().data();
  // RIGHT needs a sound with two channels. An empty sound gives 0, as the division is by at least
  // 1.
  double sum = 0;
  for (size_t at = side, end = sound.samples().size(), step = sound.channels(); at < end; at += step)
    sum += samples[at] * samples[at];
  return std::sqrt(sum / std::max(sound.frames(), 1)) / 32767;
}

double peak(const SoundData& sound) {
  const int16_t* samples = sound.samples().data();
  int highest = 0;
  for (size_t at = 0, end = sound.samples().size(); at < end; at++)
    if (std::abs(samples[at]) > highest) highest = std::abs(samples[at]);
  return highest / 32767.;
}

// Counts rises through zero in the first channel. Rises at frames 100, 200 and 300 are two periods
// in 200 frames, so a rate of 44100 gives 441 hertz. The count starts at -1, because the first
// rise only opens a period.
double pitch(const SoundData& sound) {
  int first = 0, last = 0, periods = -1;
  bool below = false;
  for (int frame = 0; frame < sound.frames(); frame++) {
    const int sample = sound.samples()[frame * sound.channels()];
    if (sample > 0 && below) (++periods == 0 ? first : last) = frame;
    // A sample of exactly 0 keeps the earlier sign, so a rise that passes through 0 is still
    // counted, and once.
    if (sample != 0) below = sample < 0;
  }
  return periods < 1 ? 0 : static_cast<double>(periods) * sound.rate() / (last - first);
}

}  // namespace kirvane::hearing
