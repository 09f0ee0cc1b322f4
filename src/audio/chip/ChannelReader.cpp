/*
 * Steps through one channel's bytes until a command yields an event. The derived reader's run()
 * decodes each command and comes back here for operands, jumps and notes, while envelope, duty,
 * wave, vibrato and sweep stay set for later notes. Tempo and panning lie in the ensemble that the
 * channels share, so an event's length and sides depend on when it is read.
 */
#include "audio/chip/ChannelReader.h"

#include <algorithm>

namespace kirvane::chip {
namespace {

// A program that makes no time pass for so long never will.
constexpr int MOST_COMMANDS = 100'000;

constexpr std::array<int, 24> PITCHES = {0xF82C, 0xF89D, 0xF907, 0xF96B, 0xF9CA, 0xFA23, 0xFA77, 0xFAC7,
                                         0xFB12, 0xFB58, 0xFB9B, 0xFBDA, 0xFC16, 0xFC4E, 0xFC83, 0xFCB5,
                                         0xFCE5, 0xFD11, 0xFD3B, 0xFD63, 0xFD89, 0xFDAC, 0xFDCD, 0xFDED};
constexpr std::array<double, 4> WAVE_LEVELS = {0, 1, 0.5, 0.25};

}  // namespace

// Numbers above 4 are effects, which share the four hardware channels: 5 plays on 1 and 8 on 4.
ChannelReader::ChannelReader(Ensemble& ensemble, int bank, ChannelStart start, const PlayOptions& options)
    : ensemble_(ensemble),
      options_(options),
      hardware_((start.number - 1) % 4 + 1),
      effect_(start.number > 4),
      bank_(bank),
      address_(start.address) {}

std::optional<ChannelEvent> ChannelReader::nextEvent() {
  // Only an event that lasts some samples resets the counter, so rows of no length count towards
  // the limit as well.
  while (!ended_ && timelessCommands_++ < MOST_COMMANDS) {
    Produced event = run(byte());
    if (event && event->samples > 0) timelessCommands_ = 0;
    if (event) return event;
  }
  end();
  return {};
}

int ChannelReader::word() {
  // Each byte() moves the address on, and the operands of | have no fixed order, so the first read
  // needs a statement of its own.
  const int low = byte();
  return byte() << 8 | low;
}

int ChannelReader::bigEndianWord() {
  const int high = byte();
  return high << 8 | byte();
}

Sides ChannelReader::sidesOf(int panning) const {
  // For channel 3 the right side is bit 0x04 and the left one 0x40.
  const int right = 1 << (hardware_ - 1);
  return {(panning & right << 4) != 0, (panning & right) != 0};
}

void ChannelReader::call() {
  const int target = word();
  // The operand has been read by now, so this is the address of the command after the call.
  callStack_.push_back(address_);
  jump(target);
}

void ChannelReader::leave() {
  if (callStack_.empty()) return end();
  jump(callStack_.back());
  callStack_.pop_back();
}

void ChannelReader::loop() {
  const int count = byte();
  const int target = word();
  if (count == 0) return options_.allowLoops ? jump(target) : end();
  // The address past the operands tells this loop from others. A count of 3 jumps back twice, so
  // the body plays three times; then the entry goes, and a later arrival counts afresh.
  const auto remaining = loopCounts_.try_emplace(address_, count).first;
  if (--remaining->second > 0) return jump(target);
  loopCounts_.erase(remaining);
}

void ChannelReader::readVoice() {
  const int voice = byte();
  if (hardware_ != WAVE_CHANNEL) {
    envelope_ = Envelope::unpack(voice);
    return;
  }
  // A voice of 0x23 means level 0.5 and wave 3.
  waveLevel_ = WAVE_LEVELS[voice >> 4 & 3];
  waveInstrument_ = voice & 0x0F;
}

void ChannelReader::readVibrato() {
  const int delay = byte();
  const int shape = byte();
  vibrato_.reset();
  if (shape >> 4 != 0) vibrato_ = Vibrato{delay, shape >> 4, shape & 0x0F};
}

void ChannelReader::readTempo() {
  const int tempo = bigEndianWord();
  // The operand is read even under a locked tempo, or its bytes would run as commands.
  if (!ensemble_.tempoLocked) ensemble_.tempo = tempo;
}

// The table holds negative numbers, and the shift keeps their sign.
int ChannelReader::frequencyOf(int note, int octavesUp) {
  const int stored = note >= 0 && note < std::ssize(PITCHES) ? PITCHES[note] : 0;
  // Note 0 is stored as 0xF82C, or -2004, which masks to 44; one octave up it is -1002, which
  // masks to 1046.
  return (stored - 0x10000) >> std::max(octavesUp, 0) & FREQUENCY_MASK;
}

ChannelEvent ChannelReader::effectRow(int64_t ticks, int offset) {
  const Envelope envelope = Envelope::unpack(byte());
  if (hardware_ == NOISE_CHANNEL) return timed(ticks, NoiseRow{envelope, (byte() + offset) & 0xFF});
  return tone(ticks, (word() + offset) & FREQUENCY_MASK, envelope);
}

ChannelEvent ChannelReader::tone(int64_t ticks, int frequency, Envelope envelope) {
  Tone made{frequency, {}, envelope, duties_, ensemble_.instruments.wave(waveInstrument_), waveLevel_};
  // Taken even when a sweep wins over it, so that a slide never waits for a later tone.
  const std::optional<PendingSlide> slide = std::exchange(pendingSlide_, std::nullopt);
  if (sweep_ && effect_ && hardware_ == 1)
    made.modulation = *sweep_;
  else if (slide)
    made.modulation = Slide{slide->target, std::max(1., static_cast<double>(ticks) / FRAME_TICKS - slide->shorterBy)};
  else if (vibrato_)
    made.modulation = *vibrato_;
  return timed(ticks, made);
}

ChannelEvent ChannelReader::timed(int64_t ticks, decltype(ChannelEvent::sound) sound) {
  return {sound, advance(ticks), sidesOf(ensemble_.pan)};
}

// Lengths come from the running total, so that fractions of a sample never add up and the channels stay together.
int64_t ChannelReader::advance(int64_t ticks) {
  timeTicks_ += ticks;
  return snap(timeTicks_) - snap(timeTicks_ - ticks);
}

}  // namespace kirvane::chip
