#pragma once
#include <memory>

#include "audio/Music.h"
#include "base/Result.h"
#include "host/sound/Sound.h"

namespace kirvane {

// What one song sounds from: the chip's stream, a file, or a file that opens it and another that follows.
struct SongSources {
  std::shared_ptr<SoundSource> sounding;
  std::shared_ptr<SoundSource> body;  // waits for the end of the other
  bool chip = false;

  // A chip song replaces the chip song before it; otherwise nothing is started or stopped.
  static Result<SongSources> open(const Table& data, const std::string& label, bool loop, const MusicCue& cue);

  template <class Change>
  void each(Change change) const {
    for (const auto& source : {sounding, body})
      if (source) change(*source);
  }
  bool stopped() const { return sounding && !sounding->playing(); }  // or paused
};

}  // namespace kirvane
