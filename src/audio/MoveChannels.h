#pragma once
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "host/sound/Sound.h"

namespace kirvane {

// Which move's sound holds each of the first generation's four effect channels. The lower its header lies, the more a
// sound counts.
class MoveChannels {
 public:
  struct Effect {  // one of the cartridge's
    int address = 0;
    std::optional<int> engine;
    std::vector<int> channels;
  };
  struct Range {  // of sound ids, both ends included
    int first, last;
  };
  using Sources = std::vector<std::shared_ptr<SoundSource>>;
  static std::optional<int> soundId(int address);

  // The sounds that have to make way for this one; none when it is this one that has to.
  std::optional<Sources> claim(const Effect& effect);
  // The cartridge applies a move's modifiers only while the ids on channels 5 and 8, taken together, are those of a
  // battle sound. So a sound that lingers on one of them keeps the modifiers off for so many frames.
  int plainFrames(const Effect& effect, Range battleSounds) const;
  void hold(const Effect& effect, const std::shared_ptr<SoundSource>& source);
  void clear() { holders_.clear(); }

 private:
  struct Holder {
    std::shared_ptr<SoundSource> source;
    int address;
    std::optional<int> engine;
  };
  const Holder* rival(const Effect& effect, int channel) const;
  std::map<int, Holder> holders_;
};

}  // namespace kirvane
