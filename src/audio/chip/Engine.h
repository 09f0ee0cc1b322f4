#pragma once
#include "audio/chip/Voice.h"
#include "host/sound/SoundData.h"

namespace kirvane::chip {

// One song, effect or cry while it plays: its channels, added up and put through the handheld's output stage. It holds
// only plain data, so one thread may build it and another render it. Both may raise BadProgram.
class Engine {
 public:
  Engine(Banks banks, const Library& library, const Program& program, const PlayOptions& options);

  // The next frames, in stereo. They go on in silence past the end, and join those before without a click.
  SoundData render(const Mix& mix, int frames);
  // All of it, the same on both sides, up to the sample on which the end is found.
  SoundData renderWhole(const Mix& mix, int mostFrames);
  bool finished() const;  // a drum that still rings does not count

 private:
  // A capacitor that takes off the offset, and a little smoothing.
  class OutputStage {
   public:
    void pass(std::span<const float> levels, int16_t* everyOther);

   private:
    double charge_ = 0, smoothed_ = 0;
  };
  int advance(int mostFrames);
  void renderBlock(const Mix& mix, bool panned, std::span<int16_t> samples);

  std::unique_ptr<Ensemble> ensemble_;  // the readers point at it
  std::vector<Voice> voices_;
  OutputStage left_, right_;
};

}  // namespace kirvane::chip
