/*
 * Renders a channel's events as samples. The caller takes turns between advance, which fetches
 * events and gives a limit, and render, which must stay within that limit because it fetches none
 * itself. Each pass of renderStretch covers samples for which pitch, volume and duty stay put. A
 * struck drum keeps its own position in ringing_ and takes precedence over the current event.
 */
#include "audio/chip/Voice.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "audio/chip/Modulation.h"

namespace kirvane::chip {
namespace {

constexpr double FULL_VOLUME = 15;
constexpr std::array<std::array<float, 8>, 4> DUTY_SHAPES = {
    {{0, 0, 0, 0, 0, 0, 0, 1}, {1, 0, 0, 0, 0, 0, 0, 1}, {1, 0, 0, 0, 0, 1, 1, 1}, {0, 1, 1, 1, 1, 1, 1, 0}}};

// Plays a shape round and round, and gives the phase at which it left off.
template <size_t STEPS>
double cycle(const std::array<float, STEPS>& shape, double level, double hertz, double phase, std::span<float> levels) {
  // Whole turns are dropped, so that one subtraction in the loop is enough to bring the phase back
  // under 1.
  const double stride = std::fmod(hertz / SAMPLE_RATE, 1);
  const auto scale = static_cast<float>(level);
  for (float& out : levels) {
    out = shape[static_cast<int>(phase * STEPS)] * scale;
    phase += stride;
    if (phase >= 1) phase -= 1;
  }
  return phase;
}

std::span<float> atMost(int64_t count, std::span<float> levels) {
  return levels.first(std::min<size_t>(count, levels.size()));
}

size_t silence(std::span<float> levels) {
  std::ranges::fill(levels, 0.f);
  return levels.size();
}

}  // namespace

int64_t Voice::advance() {
  // A loop, because an event without samples must be passed over at once.
  while (!ended_ && sample_ >= event_.samples) {
    const std::optional<ChannelEvent> next = reader_->nextEvent();
    ended_ = !next;
    begin(next.value_or(ChannelEvent{}));
  }
  return ended_ ? std::numeric_limits<int64_t>::max() : event_.samples - sample_;
}

void Voice::begin(const ChannelEvent& event) {
  event_ = event;
  sample_ = 0;
  phase_ = 0;
  // Leaves before the resets, so that a drum struck earlier rings on; any other event cuts it off.
  if (std::holds_alternative<Rest>(event.sound)) return;
  noise_ = {};
  ringing_.reset();
  if (const auto* hit = std::get_if<DrumHit>(&event.sound)) ringing_ = Ringing{hit->drum};
}

void Voice::render(const Mix& mix, std::span<float> levels) {
  const Scales scales{mix.volumes.get(reader_->hardware()), mix.pitches.get(reader_->hardware())};
  while (!levels.empty()) {
    const size_t count = renderStretch(scales, levels);
    sample_ += static_cast<int64_t>(count);
    levels = levels.subspan(count);
  }
}

size_t Voice::renderStretch(Scales scales, std::span<float> levels) {
  if (ringing_) return renderDrum(scales, levels);
  const std::span<float> steady = atMost(nextChange(sample_) - sample_, levels);
  // What is neither a tone nor a noise row is a rest or a hit whose drum has run out, so the whole
  // span can be silenced at once.
  if (const auto* tone = std::get_if<Tone>(&event_.sound))
    renderTone(*tone, scales, steady);
  else if (const auto* row = std::get_if<NoiseRow>(&event_.sound))
    renderNoise(row->parameter, volumeAt(row->envelope, sample_), scales, steady);
  else
    return silence(levels);
  return steady.size();
}

size_t Voice::renderDrum(Scales scales, std::span<float> levels) {
  auto& [drum, sample, sounding] = *ringing_;
  const auto segment = std::ranges::find_if(*drum, [&](const DrumSegment& one) { return one.endSample > sample; });
  if (segment == drum->end()) {
    ringing_.reset();
    return silence(levels);
  }
  const int64_t within = sample - segment->startSample;
  if (within < 0) {
    levels = atMost(-within, levels);
    silence(levels);
  } else {
    // The shift register starts over only when another segment begins, not at each stretch within
    // one.
    if (std::exchange(sounding, &*segment) != &*segment) noise_ = {};
    // Envelopes count from the segment's start, so nextChange is asked about within and not about
    // sample.
    levels = atMost(std::min(nextChange(within) - within, segment->endSample - sample), levels);
    renderNoise(segment->parameter, volumeAt(segment->envelope, within), scales, levels);
  }
  sample += std::ssize(levels);
  return levels.size();
}

void Voice::renderTone(const Tone& tone, Scales scales, std::span<float> levels) {
  const std::optional<double> frequency = frequencyAt(tone, sample_);
  const bool wave = reader_->hardware() == WAVE_CHANNEL;
  if (!frequency || (wave && !tone.wave)) {
    silence(levels);
    return;
  }
  const double hertz = hertzOf(*frequency) * scales.pitch;
  const double gain = scales.volume / FULL_VOLUME;
  // The phase is handed from stretch to stretch, so that the waveform goes on where it stopped. At
  // pitch scale 1, a register of 1024 gives 128 Hz on a pulse channel and 64 Hz on the wave
  // channel.
  phase_ =
      wave ? cycle(*tone.wave, tone.waveLevel * gain, hertz / 2, phase_, levels)
           : cycle(DUTY_SHAPES[dutyAt(tone, sample_)], volumeAt(tone.envelope, sample_) * gain, hertz, phase_, levels);
}

void Voice::renderNoise(int parameter, int volume, Scales scales, std::span<float> levels) {
  const double steps = NoiseGenerator::stepsPerSample(parameter) * scales.pitch;
  const auto high = static_cast<float>(volume / FULL_VOLUME * scales.volume);
  for (float& out : levels) out = noise_.advance(steps, NoiseGenerator::isShort(parameter)) ? high : 0;
}

}  // namespace kirvane::chip
