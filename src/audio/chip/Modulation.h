#pragma once
#include "audio/chip/ChannelEvent.h"

// How volume and pitch move within one event. All of it follows from how many samples of the event have passed.
namespace kirvane::chip {

int volumeAt(Envelope envelope, int64_t sample);
// The frequency register, with the fraction that a slide leaves; none when a sweep has run out of range.
std::optional<double> frequencyAt(const Tone& tone, int64_t sample);
int dutyAt(const Tone& tone, int64_t sample);
// The first sample after this one at which any of the three may be different.
int64_t nextChange(int64_t sample);

}  // namespace kirvane::chip
