#pragma once
#include "audio/chip/ChannelEvent.h"
#include "audio/chip/Instruments.h"

namespace kirvane::chip {

// What the channels of one program share.
struct Ensemble {
  Banks banks;
  Instruments instruments;
  int tempo = 0x100;
  bool tempoLocked = false;
  int pan = 0xFF;  // first generation: a bit for each hardware channel, the left side in the upper half
};

// Reads one channel's program and turns it into events. This is what the two generations have in common; each has its
// own commands.
class ChannelReader {
 public:
  ChannelReader(Ensemble& ensemble, int bank, ChannelStart start, const PlayOptions& options);
  virtual ~ChannelReader() = default;

  // The next event, which may last no sample at all; none once the channel has ended. Raises BadProgram.
  std::optional<ChannelEvent> nextEvent();
  int hardware() const { return hardware_; }
  // Where the channel sounds, when that is not each event's own matter.
  virtual std::optional<Sides> sides(bool /*stereo*/) const { return {}; }

 protected:
  using Produced = std::optional<ChannelEvent>;
  virtual Produced run(int command) = 0;

  int byte() { return ensemble_.banks.byte({bank_, address_++}); }
  int word();
  int bigEndianWord();
  bool readsEffectRows() const { return effect_ && !executeMusic_; }
  Sides sidesOf(int panning) const;

  // Commands that read their operands alike in both sets.
  void jump(int address) { address_ = address; }
  void call();
  void loop();
  void leave();
  void end() { ended_ = true; }
  void readVoice();
  void readVibrato();
  void readDuty() { duties_ = (byte() & 3) * 0b01010101; }
  void readDutyPattern() { duties_ = byte(); }
  void readSweep() { sweep_ = Sweep::unpack(byte()); }
  void readTempo();
  void slideTo(int frequency, int shorterBy) { pendingSlide_ = PendingSlide{frequency, shorterBy}; }

  ChannelEvent note(int64_t ticks, int frequency) { return tone(ticks, frequency, envelope_); }
  ChannelEvent effectRow(int64_t ticks, int offset);
  ChannelEvent drumHit(int64_t ticks, const Drum& drum) { return timed(ticks, DrumHit{&drum}); }
  ChannelEvent rest(int64_t ticks) { return {Rest{}, advance(ticks)}; }

  // The register of a note, from 0 for C up to two octaves above, raised by so many octaves more.
  static int frequencyOf(int note, int octavesUp);
  static constexpr int FREQUENCY_MASK = 0x7FF;

  Ensemble& ensemble_;
  const PlayOptions options_;
  const int hardware_;
  const bool effect_;
  bool executeMusic_ = false;
  int64_t timeTicks_ = 0;

 private:
  struct PendingSlide {
    int target;
    int shorterBy;  // frames by which it arrives before its note ends
  };
  ChannelEvent tone(int64_t ticks, int frequency, Envelope envelope);
  ChannelEvent timed(int64_t ticks, decltype(ChannelEvent::sound) sound);
  int64_t advance(int64_t ticks);

  int bank_;
  int address_;
  bool ended_ = false;
  int timelessCommands_ = 0;  // since time last passed
  std::vector<int> callStack_;
  std::map<int, int> loopCounts_;  // by where the loop command lies

  Envelope envelope_;
  int duties_ = 0b10101010;
  int waveInstrument_ = 0;
  double waveLevel_ = 1;
  std::optional<Vibrato> vibrato_;
  std::optional<PendingSlide> pendingSlide_;
  std::optional<Sweep> sweep_;
};

}  // namespace kirvane::chip
