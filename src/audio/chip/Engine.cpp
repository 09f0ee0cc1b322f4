/*
 * Builds a voice for each channel over one shared ensemble and renders them block by block.
 * advance() finds how many frames can pass before a voice needs its next command, renderVoices()
 * fills each voice's levels, and addUp() sums them by side and sends them through the output
 * stage. The stages keep their charge between calls, so blocks must be rendered in playing order.
 */
#include "audio/chip/Engine.h"

#include <algorithm>
#include <cmath>

#include "audio/chip/Gen1Reader.h"
#include "audio/chip/Gen2Reader.h"

namespace kirvane::chip {
namespace {

PlayOptions optionsOf(ChannelStart channel, int generation, PlayOptions options) {
  // A cry length of 0x20 gives 0xA0 ticks a frame in the first generation and 0x20 in the second.
  if (options.cryLength) options.frameTicks = *options.cryLength + (generation == 2 ? 0 : 0x80);
  // This has to follow the cry length, which it undoes for channels 4 and 8.
  if (channel.number % 4 == 0) options.frameTicks = FRAME_TICKS;  // noise keeps its pace
  options.frameTicks = std::clamp(options.frameTicks, 0, 0xFFFF);
  // A negative offset wraps, -1 to 0xFFFF, and still lowers a register by one once the sum is
  // masked to 11 bits.
  options.frequencyOffset &= 0xFFFF;
  return options;
}

void addTo(std::span<float> sum, std::span<const float> levels) {
  for (size_t at = 0; at < levels.size(); at++) sum[at] += levels[at];
}

}  // namespace

Engine::Engine(Banks banks, const Library& library, const Program& program, const PlayOptions& options) {
  // This must come before the ensemble and the instruments are given the banks, or they would lack
  // bank zero.
  if (program.own) banks.mountAsBankZero(program.own->blob);
  ensemble_ = std::make_unique<Ensemble>(banks, Instruments(banks, library, program));
  ensemble_->tempo = program.tempo.value_or(ensemble_->tempo);
  ensemble_->tempoLocked = program.tempo.has_value();

  const int bank = program.own ? 0 : program.header.bank;
  for (ChannelStart channel : program.own ? program.own->channels : banks.header(program.header)) {
    // The loop variable is a copy, so the program stays as it was. Of several entries with one
    // number the last wins, and a number that the program lacks adds no voice.
    for (ChannelStart instead : program.startChannels)
      if (instead.number == channel.number) channel = instead;
    const PlayOptions own = optionsOf(channel, program.generation, options);
    if (program.generation == 2)
      voices_.emplace_back(std::make_unique<Gen2Reader>(*ensemble_, bank, channel, own));
    else
      voices_.emplace_back(std::make_unique<Gen1Reader>(*ensemble_, bank, channel, own));
  }
  levels_.resize(voices_.size());
}

Takes Engine::render(const Mix& mix, int frames) {
  Takes takes{SoundData(frames), SoundData(frames)};
  for (int done = 0; done < frames;) {
    const int count = advance(frames - done);
    renderVoices(mix, count);
    // Left and right samples alternate, so frame 10 begins at sample 20.
    addUp(mono_, takes.mono.samples().subspan(done * 2, count * 2), [](const Voice& one) { return one.sides(false); });
    addUp(stereo_, takes.stereo.samples().subspan(done * 2, count * 2),
          [](const Voice& one) { return one.sides(true); });
    done += count;
  }
  return takes;
}

SoundData Engine::renderWhole(const Mix& mix, int mostFrames) {
  std::vector<int16_t> samples;
  int done = 0;
  while (done < mostFrames && !finished()) {
    int count = advance(mostFrames - done);
    // advance() may just have found the end; one closing frame is then enough, and a drum that
    // still rings is cut off.
    if (finished()) count = 1;
    samples.resize((done + count) * 2);
    renderVoices(mix, count);
    addUp(mono_, std::span(samples).subspan(done * 2), [](const Voice&) { return Sides{}; });
    done += count;
  }
  SoundData data(done);
  std::ranges::copy(samples, data.samples().begin());
  return data;
}

bool Engine::finished() const {
  return std::ranges::all_of(voices_, &Voice::ended);
}

// No channel runs ahead of another's next command: tempo and panning are shared, and reach the others from then on.
int Engine::advance(int mostFrames) {
  // The levels and the sums hold BLOCK frames, so no step may be longer.
  int64_t frames = std::min(mostFrames, BLOCK);
  for (Voice& voice : voices_) frames = std::min(frames, voice.advance());
  return static_cast<int>(frames);
}

void Engine::renderVoices(const Mix& mix, int frames) {
  for (size_t at = 0; at < voices_.size(); at++) voices_[at].render(mix, std::span(levels_[at]).first(frames));
}

template <class SidesOf>
void Engine::addUp(Output& output, std::span<int16_t> samples, SidesOf sidesOf) {
  const size_t frames = samples.size() / 2;
  std::array<float, BLOCK> left{}, right{};
  for (size_t at = 0; at < voices_.size(); at++) {
    const std::span<const float> levels = std::span(levels_[at]).first(frames);
    const Sides sides = sidesOf(voices_[at]);
    if (sides.left) addTo(left, levels);
    if (sides.right) addTo(right, levels);
  }
  output.left.pass({left.data(), frames}, &samples[0]);
  output.right.pass({right.data(), frames}, &samples[1]);
}

void Engine::OutputStage::pass(std::span<const float> levels, int16_t* everyOther) {
  // The exponent makes the charge fade equally fast in time whatever the sample rate.
  static const double CHARGE_KEPT = std::pow(0.999958, 4194304. / SAMPLE_RATE);
  constexpr double SMOOTHING = 0.8, SCALE = 0.5, INAUDIBLE = 1e-20;
  for (size_t at = 0; at < levels.size(); at++) {
    // With no charge, a steady level of 1 first passes as 1, then as CHARGE_KEPT, then as its
    // square, and so dies away.
    const double passed = levels[at] - charge_;
    charge_ = levels[at] - passed * CHARGE_KEPT;
    smoothed_ += SMOOTHING * (passed - smoothed_);
    // Each side fills every second slot, and the right one starts a slot later.
    everyOther[at * 2] = SoundData::sample(smoothed_ * SCALE);
  }
  // A long rest would otherwise sink into numbers so small that processors crawl through them.
  if (std::abs(charge_) < INAUDIBLE && std::abs(smoothed_) < INAUDIBLE) charge_ = smoothed_ = 0;
}

}  // namespace kirvane::chip
