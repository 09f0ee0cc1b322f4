#pragma once
#include "audio/chip/Voice.h"
#include "host/sound/SoundData.h"

namespace kirvane::chip {

// The same frames for either choice of the player: second-generation songs pan most channels only in stereo. Both are
// rendered, since a song has seconds of them waiting when the choice changes.
struct Takes {
  SoundData mono, stereo;
};

// One song, effect or cry while it plays: its channels, added up and put through the handheld's output stage. It holds
// only plain data, so one thread may build it and another render it. Both may raise BadProgram.
class Engine {
 public:
  Engine(Banks banks, const Library& library, const Program& program, const PlayOptions& options);

  // The next frames. They go on in silence past the end, and join those before without a click.
  Takes render(const Mix& mix, int frames);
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
  struct Output {
    OutputStage left, right;
  };
  static constexpr int BLOCK = 512;  // frames

  int advance(int mostFrames);
  void renderVoices(const Mix& mix, int frames);
  // Adds up what they rendered. `sidesOf` tells where a voice is heard.
  template <class SidesOf>
  void addUp(Output& output, std::span<int16_t> samples, SidesOf sidesOf);

  std::unique_ptr<Ensemble> ensemble_;  // the readers point at it
  std::vector<Voice> voices_;
  std::vector<std::array<float, BLOCK>> levels_;  // of each voice
  Output mono_, stereo_;
};

}  // namespace kirvane::chip
