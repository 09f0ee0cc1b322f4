/*
 * Computes volume, frequency and duty afresh from a position within an event, with no state kept
 * between calls. A caller may therefore ask for samples in any order, and use nextChange to learn
 * how long the answers hold.
 */
#include "audio/chip/Modulation.h"

#include <algorithm>

namespace kirvane::chip {
namespace {

constexpr int ENVELOPE_RATE = 64, SWEEP_RATE = 128;  // a second
constexpr int HIGHEST = 0x7FF;

std::optional<double> swept(int frequency, Sweep sweep, int64_t sample) {
  if (sweep.shift == 0) return frequency;
  const auto after = [&](int now) { return sweep.subtract ? now - (now >> sweep.shift) : now + (now >> sweep.shift); };
  // A pace of 0 takes no step, yet the look ahead still applies: 1500 rising with shift 1 would
  // reach 2250, above 2047, and is silent from the start.
  int64_t steps = sweep.pace == 0 ? 0 : sample * SWEEP_RATE / (SAMPLE_RATE * sweep.pace);
  // The hardware looks one step ahead, and falls silent as soon as that one is too high.
  for (; steps > 0 && after(frequency) <= HIGHEST && after(frequency) != frequency; steps--)
    frequency = after(frequency);
  if (after(frequency) > HIGHEST) return {};
  return frequency;
}

// Only the low byte moves.
int shaken(int frequency, Vibrato vibrato, int64_t frame) {
  const int64_t toggles = frame < vibrato.delay ? 0 : (frame - vibrato.delay + 1) / (vibrato.rate + 1);
  if (toggles == 0) return frequency;
  // Depth 5 goes 3 up on odd toggles and 2 down on even ones.
  const int by = toggles % 2 ? (vibrato.depth + 1) / 2 : -(vibrato.depth / 2);
  return (frequency & 0x700) | std::clamp((frequency & 0xFF) + by, 0, 0xFF);
}

}  // namespace

int volumeAt(Envelope envelope, int64_t sample) {
  if (envelope.fade == 0) return envelope.volume;
  // A negative fade makes this negative, so the subtraction below raises the volume.
  const int64_t stepsDown = sample * ENVELOPE_RATE / (SAMPLE_RATE * envelope.fade);
  return static_cast<int>(std::clamp<int64_t>(envelope.volume - stepsDown, 0, 15));
}

std::optional<double> frequencyAt(const Tone& tone, int64_t sample) {
  const int64_t frame = sample / FRAME_SAMPLES;
  if (const auto* sweep = std::get_if<Sweep>(&tone.modulation)) return swept(tone.frequency, *sweep, sample);
  if (const auto* vibrato = std::get_if<Vibrato>(&tone.modulation)) return shaken(tone.frequency, *vibrato, frame);
  if (const auto* slide = std::get_if<Slide>(&tone.modulation))
    return tone.frequency + (slide->target - tone.frequency) * std::min(1., static_cast<double>(frame) / slide->frames);
  return tone.frequency;
}

int dutyAt(const Tone& tone, int64_t sample) {
  // The top two bits serve frame 0, the next two frame 1, and the fifth frame starts again at the
  // top.
  return tone.duties >> (6 - 2 * (sample / FRAME_SAMPLES % 4)) & 3;
}

// Each step of an envelope is one of a sweep too.
int64_t nextChange(int64_t sample) {
  const int64_t nextStep = sample * SWEEP_RATE / SAMPLE_RATE + 1;
  const int64_t nextFrame = sample / FRAME_SAMPLES + 1;
  // Step 1 falls at sample 344.5 and is rounded up to 345, the first sample at which swept counts
  // it.
  return std::min((nextStep * SAMPLE_RATE + SWEEP_RATE - 1) / SWEEP_RATE, nextFrame * FRAME_SAMPLES);
}

}  // namespace kirvane::chip
