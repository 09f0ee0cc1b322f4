#pragma once
#include "audio/chip/ChannelReader.h"

namespace kirvane::chip {

// The commands of the second generation's sound engine. Its notes last whole frames, and it pans each channel alone.
class Gen2Reader : public ChannelReader {
 public:
  using ChannelReader::ChannelReader;
  std::optional<Sides> sides(bool stereo) const override { return sidesOf(stereo ? stereoPanning_ : monoPanning_); }

 private:
  static constexpr int BOTH_SIDES = 0xFF;

  Produced run(int command) override;
  void runSetting(int command);
  ChannelEvent musicNote(int command);
  void readNoteType();
  void readSlide();
  void readPanning(bool forced);
  void toggleDrums();
  void jumpIf();
  int64_t takeTicks(int length);
  int frequency(int pitch, int octave) const;

  int noteLength_ = 1;
  int carry_ = 0;   // what the last note's frames left over, in ticks
  int octave_ = 4;  // 0 is the highest
  int transposition_ = 0;
  int pitchOffset_ = 0;
  std::optional<int> drumkit_;  // without one, the noise channel's notes are rests
  int condition_ = 0;

  int monoPanning_ = BOTH_SIDES;  // only a forced one counts
  int stereoPanning_ = BOTH_SIDES;
};

}  // namespace kirvane::chip
