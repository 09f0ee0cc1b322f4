#pragma once
#include "audio/chip/ChannelReader.h"

namespace kirvane::chip {

// The commands of the first generation's sound engines, which are also those of the programs that mods assemble.
class Gen1Reader : public ChannelReader {
 public:
  using ChannelReader::ChannelReader;

 private:
  Produced run(int command) override;
  Produced runEffectRow(int command);
  void runSetting(int command);
  ChannelEvent musicNote(int command);
  void readSlide();
  int64_t ticksOf(int command) const;
  int frequency(int note, int octave) const;

  int speed_ = 12;
  int octave_ = 4;
  bool perfectPitch_ = false;
};

}  // namespace kirvane::chip
