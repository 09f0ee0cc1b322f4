#pragma once
#include <span>

#include "audio/chip/ChannelReader.h"
#include "audio/chip/Mix.h"
#include "audio/chip/NoiseGenerator.h"

namespace kirvane::chip {

// Sounds the events of one channel, at levels from 0 to 1.
class Voice {
 public:
  explicit Voice(std::unique_ptr<ChannelReader> reader) : reader_(std::move(reader)) {}

  // Takes the next event when this one is over, and tells how many samples can be rendered before asking again.
  int64_t advance();
  void render(const Mix& mix, std::span<float> levels);

  bool ended() const { return ended_; }
  Sides sides(bool stereo) const { return reader_->sides(stereo).value_or(event_.sides); }

 private:
  // A drum goes on through rests, whatever the length of its note.
  struct Ringing {
    const Drum* drum;
    int64_t sample = 0;
    const DrumSegment* sounding = nullptr;
  };
  struct Scales {
    double volume, pitch;
  };
  void begin(const ChannelEvent& event);
  // Each renders as much as stays the same, and tells how much that was.
  size_t renderStretch(Scales scales, std::span<float> levels);
  size_t renderDrum(Scales scales, std::span<float> levels);
  void renderTone(const Tone& tone, Scales scales, std::span<float> levels);
  void renderNoise(int parameter, int volume, Scales scales, std::span<float> levels);

  std::unique_ptr<ChannelReader> reader_;
  ChannelEvent event_;
  int64_t sample_ = 0;  // of the event
  bool ended_ = false;
  double phase_ = 0;
  NoiseGenerator noise_;
  std::optional<Ringing> ringing_;
};

}  // namespace kirvane::chip
