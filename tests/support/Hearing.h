#pragma once
#include "host/sound/SoundData.h"

// Makes sounds for tests, and measures them.
namespace kirvane::hearing {

enum Side { LEFT, RIGHT };

constexpr double FADE = 0.005;  // seconds; the mixer lets what was stopped die away in less

SoundData sine(double hertz, double seconds, double level = 0.25, int channels = 2);
SoundData part(const SoundData& sound, double from, double to);  // in seconds
double loudness(const SoundData& sound, Side side = LEFT);       // the root of the mean square; full scale is 1
double peak(const SoundData& sound);
double pitch(const SoundData& sound);  // in hertz, of a single tone; 0 for none

}  // namespace kirvane::hearing
