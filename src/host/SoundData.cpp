/*
 * Makes sample buffers, and decodes a sound file into one by appending pieces until an empty one
 * marks the end.
 */
#include "host/SoundData.h"

#include "host/AudioFile.h"

namespace kirvane {

SoundData::SoundData(int frames, int channels, int rate) : channels_(channels), rate_(rate) {
  if (frames < 0 || channels < 1 || channels > 2 || rate < 1) throw std::invalid_argument("no such sound data");
  // Widened before multiplying, as a large count of stereo frames would overflow an int.
  samples_.resize(static_cast<size_t>(frames) * channels);
}

Result<SoundData> SoundData::decode(std::string_view bytes) {
  // The most is 12 minutes in stereo: a small file may hold hours of silence.
  static constexpr int PIECE = 1 << 16, MOST_SAMPLES = 1 << 26;
  auto file = AudioFile::open(bytes);
  if (!file) return file.failure();
  // The first piece brings channels and rate along; later ones add only their samples.
  SoundData whole = file->read(PIECE);
  for (SoundData piece = file->read(PIECE); piece.frames() > 0; piece = file->read(PIECE)) {
    whole.samples_.insert(whole.samples_.end(), piece.samples_.begin(), piece.samples_.end());
    // Tested after each piece, so an overlong sound is given up soon after the limit.
    if (whole.samples_.size() > MOST_SAMPLES) return Failure{"the sound is too long to be kept whole"};
  }
  return whole;
}

}  // namespace kirvane
