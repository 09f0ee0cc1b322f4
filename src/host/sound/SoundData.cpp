/*
 * Makes sound data in memory, either silent or decoded from an audio file, and writes it out as a
 * WAV file. Decoding goes piece by piece through AudioFile, so that its length can be checked on
 * the way.
 */
#include "host/sound/SoundData.h"

#include <stdexcept>

#include "host/sound/AudioFile.h"

namespace kirvane {

SoundData::SoundData(int frames, int channels, int rate) : channels_(channels), rate_(rate) {
  if (frames < 0 || channels < 1 || channels > 2 || rate < 1) throw std::invalid_argument("no such sound data");
  // The new samples are zero, which is silence.
  samples_.resize(static_cast<size_t>(frames) * channels);
}

Result<SoundData> SoundData::decode(std::string_view bytes) {
  // The most is 12 minutes in stereo: a small file may hold hours of silence.
  static constexpr int PIECE = 1 << 16, MOST_SAMPLES = 1 << 26;
  auto file = AudioFile::open(bytes);
  if (!file) return file.failure();
  // The first piece brings the channels and the rate for the whole; from the later ones only the
  // samples are taken.
  SoundData whole = file->read(PIECE);
  for (SoundData piece = file->read(PIECE); piece.frames() > 0; piece = file->read(PIECE)) {
    whole.samples_.insert(whole.samples_.end(), piece.samples_.begin(), piece.samples_.end());
    // Checked after each piece, so memory goes at most one piece beyond the limit.
    if (whole.samples_.size() > MOST_SAMPLES) return Failure{"the sound is too long to be kept whole"};
  }
  return whole;
}

std::string SoundData::wav() const {
  constexpr int HEADER = 44, FORMAT = 16, INTEGERS = 1, SAMPLE_BYTES = 2;
  const size_t size = samples().size_bytes();
  std::string file;
  file.reserve(HEADER + size);
  const auto put = [&](size_t value, int bytes) {
    // The lowest byte comes first, as WAV wants it: 44100, which is AC44 in hex, is written as 44
    // AC.
    for (int at = 0; at < bytes; at++) file += static_cast<char>(value >> 8 * at);
  };
  file += "RIFF";
  // The length in a RIFF header leaves out its own first 8 bytes.
  put(HEADER - 8 + size, 4);
  file += "WAVEfmt ";
  put(FORMAT, 4);
  put(INTEGERS, 2);
  put(channels_, 2);
  put(rate_, 4);
  put(rate_ * channels_ * SAMPLE_BYTES, 4);
  put(channels_ * SAMPLE_BYTES, 2);
  put(SAMPLE_BYTES * 8, 2);
  file += "data";
  put(size, 4);
  for (int16_t one : samples_) put(static_cast<uint16_t>(one), SAMPLE_BYTES);
  return file;
}

}  // namespace kirvane
