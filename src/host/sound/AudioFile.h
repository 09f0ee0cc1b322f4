#pragma once
#include <memory>
#include <string_view>

#include "host/sound/SoundData.h"

namespace kirvane {

// Decodes the bytes of an audio file piece by piece. They must outlive it.
class AudioFile {
 public:
  static Result<AudioFile> open(std::string_view bytes);
  int rate() const;
  double seconds() const;  // as the file has it
  // The next frames, fewer at the end and none after it. Of more than two channels only the first two are kept.
  SoundData read(int frames);
  void rewind();

 private:
  struct Decoder;
  explicit AudioFile(std::shared_ptr<Decoder> decoder) : decoder_(std::move(decoder)) {}
  std::shared_ptr<Decoder> decoder_;
};

}  // namespace kirvane
